#pragma once
#include "Runtime/Core/Memory/BaseAllocator.h"
#include "Runtime/Core/Memory/TempStack.h"

/// Temporary memory for one thread: a stack, and MemLabel::TempOverflow for blocks that don't fit. Its statistics cover
/// the stack only: the bytes up to its top.
class StackAllocator final : public BaseAllocator, public TempStack {
public:
    StackAllocator(size_t size, const char* name);
    ~StackAllocator() override;

    void* Allocate(size_t size, size_t align) override {
        void* block = Push(size, RoundAlignment(align));
        return block ? block : AllocateOverflow(size, align);
    }
    bool TryDeallocate(void* block) override { return Pop(block) || DeallocateOverflow(block); }
    void Deallocate(void* block) override { TryDeallocate(block); }
    void* Reallocate(void* block, size_t size, size_t align) override;

    bool Contains(const void* block) const override;
    size_t GetPtrSize(const void* block) const override;
    size_t GetAllocatedMemorySize() const override { return m_Free - m_Begin; }
    size_t GetPeakAllocatedMemorySize() const override { return m_Highest - m_Begin; }

    void FrameMaintenance(bool isCleanup) override; // after an overflow, grows the empty stack to what was needed
    bool Resize(size_t size);                       // false while blocks are on the stack

private:
    void* AllocateOverflow(size_t size, size_t align);
    bool DeallocateOverflow(void* block);

    size_t m_Overflow = 0, m_OverflowPeak = 0; // bytes
};
