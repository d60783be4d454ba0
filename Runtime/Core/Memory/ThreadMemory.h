#pragma once
#include "Runtime/Core/MemLabels.h"
#include "Runtime/Core/Memory/SizeClasses.h"
#include <atomic>
#include <cstdint>

/// A thread's own free small blocks and counts, so that most requests take no lock.
struct ThreadMemory {
    struct FreeBlock {
        FreeBlock* next;
    };
    struct FreeList {
        FreeBlock* first = nullptr;
        uint32_t room = 0; // how many more blocks the list may take
    };
    static constexpr int kHeaps = 8, kLists = 1 + kHeaps * SizeClasses::kCount;

    FreeList lists[kLists]; // indexed by the kinds of SmallBlocks
    std::atomic<long> blocks[int(MemLabel::Count)] = {};

    void CountBlock(MemLabel label, long change) { // only this thread writes
        std::atomic<long>& count = blocks[int(label)];
        count.store(count.load(std::memory_order_relaxed) + change, std::memory_order_relaxed);
    }

    static ThreadMemory& Get() { return s_Current ? *s_Current : Take(); }
    static ThreadMemory* GetCurrent() { return s_Current; } // null before the thread's first Get

    /// Calls the function for the memory of every thread, including those that have ended.
    template <class F> static void ForEach(F function) {
        for (ThreadMemory* memory = s_First; memory; memory = memory->m_Next) function(*memory);
    }

private:
    static ThreadMemory& Take();
    static constinit thread_local ThreadMemory* s_Current;
    static constinit std::atomic<ThreadMemory*> s_First;
    ThreadMemory* m_Next = nullptr;
    std::atomic<bool> m_IsTaken = true;
};
