#pragma once
#include "Runtime/Solver2D/Base/Heap.h"

namespace Solver2D {

/// Small objects that come and go: bodies, fixtures, shapes, contacts, joints. One free list for each size class, cut
/// from chunks that go back to the heap only with the allocator. Blocks are aligned to 16 bytes.
class BlockAllocator {
public:
    static constexpr size_t kChunkSize = 16384;
    static constexpr size_t kLargestBlock = 640; // larger requests go to the heap

    BlockAllocator();
    BlockAllocator(const BlockAllocator&) = delete;
    ~BlockAllocator();

    void* Allocate(size_t size);         // returns null for a size of 0
    void Free(void* block, size_t size); // size is the one passed to Allocate

    template <class T, class... Arguments> T* New(Arguments&&... arguments) {
        return new (Allocate(sizeof(T))) T(std::forward<Arguments>(arguments)...);
    }
    /// T must be the object's own class, not a base of it: its size selects the free list.
    template <class T> void Delete(T* object) {
        object->~T();
        Free(object, sizeof(T));
    }

private:
    static constexpr size_t kClassCount = 14;
    struct FreeBlock {
        FreeBlock* next;
    };
    void AddChunk(size_t sizeClass);

    FreeBlock* m_FreeLists[kClassCount] = {};
    HeapArray<void*> m_Chunks;
};

} // namespace Solver2D
