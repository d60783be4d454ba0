#pragma once
#include "Runtime/Core/Memory/Align.h"
#include "Runtime/Core/Memory/PoolSpace.h"
#include "Runtime/Core/Memory/SizeClasses.h"
#include "Runtime/Core/Memory/ThreadMemory.h"

/// Blocks of up to 64 KB for one allocator. Those of one size lie side by side in slabs, without headers, so that
/// objects made together share cache lines. Most requests are served from the thread's own lists, which exchange whole
/// batches with the slabs. Any thread may call, and free blocks of other threads.
class SmallBlocks {
public:
    SmallBlocks();
    ~SmallBlocks();

    /// Returns null if the size isn't small or memory is out.
    void* Allocate(size_t size, size_t align) {
        if (void* block = AllocateAtHand(size, align)) [[likely]]
            return block;
        return Refill(size, align) ? AllocateAtHand(size, align) : nullptr;
    }

    /// Frees a small block of any allocator. Returns false if the block isn't small.
    static bool Deallocate(void* memory) {
        return DeallocateAtHand(memory) || (MakeRoom(memory) && DeallocateAtHand(memory));
    }

    // Fast paths, which inline completely: they use the thread's own lists only.
    void* AllocateAtHand(size_t size, size_t align) const {
        ThreadMemory* thread = ThreadMemory::GetCurrent();
        const int sizeClass = FindSizeClass(size, align);
        if (!thread || sizeClass < 0) return nullptr;
        ThreadMemory::FreeList& list = thread->lists[m_FirstKind + sizeClass];
        ThreadMemory::FreeBlock* block = list.first;
        if (!block) return nullptr;
        list.first = block->next;
        ++list.room;
        return block;
    }
    static bool DeallocateAtHand(void* memory) {
        ThreadMemory* thread = ThreadMemory::GetCurrent();
        const int kind = GetKind(memory);
        if (!thread || !kind) return false;
        ThreadMemory::FreeList& list = thread->lists[kind];
        if (!list.room) return false;
        auto* block = static_cast<ThreadMemory::FreeBlock*>(memory);
        block->next = list.first;
        list.first = block;
        --list.room;
        return true;
    }

    bool Contains(const void* memory) const; // true for free blocks too
    static size_t GetSize(const void* block) {
        return SizeClasses::GetSize((GetKind(block) - 1) % SizeClasses::kCount);
    }

    /// Adds larger blocks of the same allocator, so that there is one sum and one peak.
    void AddUsage(ptrdiff_t size);
    size_t GetAllocated() const;
    size_t GetPeak() const; // includes free blocks in the threads' lists
    size_t GetReserved() const;

    static void ReturnIdleSlabs(size_t keep = 0); // gives all but `keep` back to the system

private:
    /// A kind is a size class of one allocator. 0 means that the address isn't in a small block.
    static int GetKind(const void* memory) {
        return PoolSpace::Contains(memory) ? s_Kinds[PoolSpace::GetOffset(memory) / PoolSpace::kSpanSize] : 0;
    }
    static int FindSizeClass(size_t size, size_t align) { // -1 if the block isn't small
        if (size > SizeClasses::kLargest) return -1;
        if (align > 16) {
            size = AlignUp(size + !size, align);
            if (size > SizeClasses::kLargest) return -1;
        }
        return SizeClasses::Find(size);
    }
    bool Refill(size_t size, size_t align);
    static bool MakeRoom(const void* block);

    static uint16_t s_Kinds[PoolSpace::kSpans];
    const int m_FirstKind;
};
