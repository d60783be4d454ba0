#pragma once
#include "Runtime/Core/Memory/Align.h"
#include "Runtime/Core/Memory/PoolSpace.h"
#include "Runtime/Core/Memory/SizeClasses.h"
#include "Runtime/Core/Memory/ThreadMemory.h"

/// Blocks of up to 64 KB for one allocator. Those of one size lie side by side in slabs, without anything between them,
/// so that objects made together are read together. Most requests are served from the thread's own lists; these trade
/// whole batches with the slabs.
class SmallBlocks {
public:
    SmallBlocks();
    ~SmallBlocks();

    /// Null when the block isn't small, or there is no memory.
    void* Allocate(size_t size, size_t align) {
        if (void* block = AllocateAtHand(size, align)) [[likely]]
            return block;
        return Refill(size, align) ? AllocateAtHand(size, align) : nullptr;
    }

    /// Frees the block, whichever allocator's it is; false when it isn't a small block.
    static bool Deallocate(void* memory) {
        return DeallocateAtHand(memory) || (MakeRoom(memory) && DeallocateAtHand(memory));
    }

    // The same as far as the thread's own lists go. These call nothing, so that the usual request costs next to
    // nothing.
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

    bool Contains(const void* memory) const; // a place for a block, though it may be free
    static size_t GetSize(const void* block) {
        return SizeClasses::GetSize((GetKind(block) - 1) % SizeClasses::kCount);
    }

    /// The allocator counts its larger blocks here too, so that there is one sum and one peak.
    void AddUsage(ptrdiff_t size);
    size_t GetAllocated() const;
    size_t GetPeak() const; // with the free blocks that threads had at hand
    size_t GetReserved() const;

    static void ReturnIdleSlabs(size_t keep = 0); // to the system

private:
    /// A kind is a size class of one allocator; 0 is none.
    static int GetKind(const void* memory) {
        return PoolSpace::Contains(memory) ? s_Kinds[PoolSpace::GetOffset(memory) / PoolSpace::kSpanSize] : 0;
    }
    static int FindSizeClass(size_t size, size_t align) { // -1 for none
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
