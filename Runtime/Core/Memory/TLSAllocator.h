#pragma once
#include "Runtime/Core/Memory/StackAllocator.h"

/// Temporary memory: hands each request to the calling thread's own stack. A thread without one gets null, and the
/// manager serves it elsewhere.
class TLSAllocator final : public BaseAllocator {
public:
    explicit TLSAllocator(const char* name);

    void* Allocate(size_t size, size_t align) override { return s_Stack ? s_Stack->Allocate(size, align) : nullptr; }
    void* Reallocate(void* block, size_t size, size_t align) override {
        return Contains(block) ? s_Stack->Reallocate(block, size, align) : nullptr;
    }
    void Deallocate(void* block) override { TryDeallocate(block); }
    bool TryDeallocate(void* block) override { return s_Stack && s_Stack->TryDeallocate(block); }
    bool Contains(const void* block) const override { return s_Stack && s_Stack->Contains(block); }
    bool IsSearchable() const override { return s_Stack; }
    size_t GetPtrSize(const void* block) const override { return s_Stack->GetPtrSize(block); }

    size_t GetAllocatedMemorySize() const override { return Sum(&BaseAllocator::GetAllocatedMemorySize); }
    size_t GetAllocatorSizeTotalUsed() const override { return Sum(&BaseAllocator::GetAllocatorSizeTotalUsed); }
    size_t GetReservedSizeTotal() const override { return Sum(&BaseAllocator::GetReservedSizeTotal); }

    void ThreadInitialize(BaseAllocator* stack) override; // a StackAllocator under MemLabel::Manager, now this one's
    void ThreadCleanup() override;
    void FrameMaintenance(bool isCleanup) override { // of the calling thread
        if (s_Stack) s_Stack->FrameMaintenance(isCleanup);
    }
    static StackAllocator* GetThreadStack() { return s_Stack; }

private:
    size_t Sum(size_t (BaseAllocator::*size)() const) const;

    static constinit thread_local StackAllocator* s_Stack;
    std::atomic<StackAllocator*> m_Stacks[128] = {}; // for the sums; more threads than that are not in them
};
