#pragma once
#include "Runtime/Core/Memory/Align.h"
#include "Runtime/Core/Memory/PoolSpace.h"
#include "Runtime/Core/Memory/SizeClasses.h"
#include "Runtime/Core/Memory/ThreadMemory.h"

/// Blocks of up to 32 KB for one allocator. Those of one size lie side by side in slabs, without anything between them,
/// so that objects made together are read together. Most requests are served from the thread's own lists; these trade
/// whole batches with the slabs.
class SmallBlocks {
public:
    SmallBlocks();
    ~SmallBlocks();

    /// Null when the block isn't small, or there is no memory.
    void* Allocate(size_t size, size_t align) {
        if (size > SizeClasses::kLargest) return nullptr;
        if (align > 16) {
            size = AlignUp(size, align);
            if (size > SizeClasses::kLargest) return nullptr;
        }
        const int kind = m_FirstKind + SizeClasses::Find(size);
        ThreadMemory& thread = ThreadMemory::Get();
        ThreadMemory::FreeList& list = thread.lists[kind];
        if (!list.first && !Refill(list, kind)) return nullptr;
        ThreadMemory::FreeBlock* block = list.first;
        list.first = block->next;
        ++list.room;
        return block;
    }

    /// Frees the block, whichever allocator's it is; false when it isn't a small block.
    static bool Deallocate(void* memory) {
        const int kind = GetKind(memory);
        if (!kind) return false;
        ThreadMemory::FreeList& list = ThreadMemory::Get().lists[kind];
        if (!list.room) MakeRoom(list, kind);
        auto* block = static_cast<ThreadMemory::FreeBlock*>(memory);
        block->next = list.first;
        list.first = block;
        --list.room;
        return true;
    }

    bool Contains(const void* memory) const; // a place for a block, though it may be free
    static size_t GetSize(const void* block) { return SizeClasses::GetSize((GetKind(block) - 1) % SizeClasses::kCount); }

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
    static bool Refill(ThreadMemory::FreeList& list, int kind);
    static void MakeRoom(ThreadMemory::FreeList& list, int kind);

    static uint16_t s_Kinds[PoolSpace::kSpans];
    const int m_FirstKind;
};
