#pragma once
#include "Runtime/Core/Containers/DynamicArray.h"
#include "Runtime/Core/Memory.h"
#include <memory>

/// Blocks of one size, for objects that are created and destroyed in large numbers: once the pool has grown, allocating
/// and freeing take a few instructions. Destroying the pool frees all blocks. Not thread-safe.
class MemoryPool : public Labeled<MemLabel::PoolAlloc> {
public:
    /// The pool grows by chunks of bubbleSize bytes. The thread check and the name have no effect here.
    MemoryPool(bool threadCheck, const char* name, int blockSize, int bubbleSize, MemLabel label = MemLabel::PoolAlloc);
    ~MemoryPool();
    MemoryPool(const MemoryPool&) = delete;

    void* Allocate() { return Allocate(m_BlockSize); }
    void* Allocate(int size); // null, with a report, if the size exceeds the block size or memory is out
    void Deallocate(void* block);

private:
    struct FreeBlock {
        FreeBlock* next;
    };
    bool AddBubble();

    const int m_BlockSize, m_BubbleSize;
    DynamicArray<void*> m_Bubbles;
    FreeBlock* m_Free = nullptr;
    const MemLabel m_Label;
};

/// Keeps the pool until the engine ends.
void RegisterMemoryPool(std::unique_ptr<MemoryPool> pool);
