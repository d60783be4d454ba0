#pragma once
#include "Runtime/Core/Memory/StackAllocator.h"

/// Serves temporary memory from the calling thread's own stack. On a thread without a stack it returns null, and the
/// memory manager uses another allocator.
class TLSAllocator final : public BaseAllocator {
public:
    explicit TLSAllocator(const char* name);

    void* Allocate(size_t size, size_t align) override {
        StackAllocator* stack = GetStack();
        return stack ? stack->Allocate(size, align) : nullptr;
    }
    void* Reallocate(void* block, size_t size, size_t align) override {
        return Contains(block) ? GetStack()->Reallocate(block, size, align) : nullptr;
    }
    bool TryDeallocate(void* block) override {
        StackAllocator* stack = GetStack();
        return stack && stack->TryDeallocate(block);
    }
    void Deallocate(void* block) override { TryDeallocate(block); }
    bool Contains(const void* block) const override { return GetStack() && GetStack()->Contains(block); }
    bool IsSearchable() const override { return GetStack(); }
    size_t GetPtrSize(const void* block) const override { return GetStack()->GetPtrSize(block); }

    // Sums over all threads.
    size_t GetAllocatedMemorySize() const override {
        return Sum([](const StackAllocator& stack) { return stack.GetAllocatedMemorySize(); });
    }
    size_t GetAllocatorSizeTotalUsed() const override { return GetAllocatedMemorySize(); }
    size_t GetReservedSizeTotal() const override {
        return Sum([](const StackAllocator& stack) { return stack.GetReservedSizeTotal(); });
    }
    size_t CountBlocks() const {
        return Sum([](const StackAllocator& stack) { return size_t(stack.CountBlocks()); });
    }

    void ThreadInitialize(BaseAllocator* stack) override; // takes over a StackAllocator from MemLabel::Manager
    void ThreadCleanup() override;
    void FrameMaintenance(bool isCleanup) override {
        if (StackAllocator* stack = GetStack()) stack->FrameMaintenance(isCleanup);
    }

    static StackAllocator* GetStack() { return static_cast<StackAllocator*>(TempStack::GetCurrent()); }

private:
    template <class F> size_t Sum(F get) const {
        size_t sum = 0;
        for (const StackAllocator* stack : m_Stacks)
            if (stack) sum += get(*stack);
        return sum;
    }
    std::atomic<StackAllocator*> m_Stacks[128] = {}; // for the sums, which leave out further threads
};
