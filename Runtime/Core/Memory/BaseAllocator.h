#pragma once
#include "Runtime/Core/Memory/Tally.h"
#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>

class SmallBlocks;

/// An allocator that the memory manager assigns to labels. Alignments are powers of two; blocks of 2 GB and more are
/// refused. Sizes in statistics are the requested ones, without the allocator's overhead.
class BaseAllocator {
public:
    constexpr explicit BaseAllocator(const char* name) : m_Name(name) {}
    virtual ~BaseAllocator() = default;
    BaseAllocator(const BaseAllocator&) = delete;

    virtual void* Allocate(size_t size, size_t align) = 0; // null when memory is out
    /// If it returns null, the old block stays valid.
    virtual void* Reallocate(void* /*block*/, size_t /*size*/, size_t /*align*/) { return nullptr; }
    virtual void Deallocate(void* block) = 0;
    virtual bool Contains(const void* block) const = 0;
    virtual bool TryDeallocate(void* block) { // false if the block isn't from this allocator
        if (!Contains(block)) return false;
        Deallocate(block);
        return true;
    }
    virtual bool IsSearchable() const { return true; } // false hides it from searches for a block's owner
    virtual size_t GetPtrSize(const void*) const { return 0; }
    virtual void* GetAllocationHeader(void*) const { return nullptr; }

    virtual bool CheckIntegrity() { return true; }
    virtual bool ValidatePointer(const void*) const { return true; }
    virtual size_t GetAllocatedMemorySize() const { return m_Allocated; }
    virtual size_t GetAllocatorSizeTotalUsed() const { return m_Allocated + m_Overhead; }
    virtual size_t GetReservedSizeTotal() const { return m_Reserved; }
    virtual size_t GetPeakAllocatedMemorySize() const { return m_Peak; }
    /// In both histograms, bucket n counts the blocks of 2^n bytes and more, up to the next bucket's size.
    virtual void GetFreeBlockHistogram(int32_t* /*buckets*/, int /*count*/) {}
    virtual void GetUsedBlockHistogram(int32_t* /*buckets*/, int /*count*/) {}
    const char* GetName() const { return m_Name; }
    const SmallBlocks* GetSmallBlocks() const { return m_SmallBlocks; } // for the fast path; may be null

    virtual void ThreadInitialize(BaseAllocator*) {}
    virtual void ThreadCleanup() {}
    virtual void FrameMaintenance(bool /*isCleanup*/) {}

protected:
    /// Reallocates a block that can't be resized in place. If it returns null, the old block stays valid.
    void* Move(void* block, size_t oldSize, size_t size, size_t align) {
        void* moved = Allocate(size, align);
        if (!moved) return nullptr;
        memcpy(moved, block, std::min(oldSize, size));
        Deallocate(block);
        return moved;
    }

    void CountBlock(size_t size, size_t overhead) {
        const size_t allocated = m_Allocated + size;
        m_Allocated = allocated;
        if (allocated > m_Peak) m_Peak = allocated;
        m_Overhead += overhead;
        ++m_Blocks;
    }
    void UncountBlock(size_t size, size_t overhead) {
        m_Allocated -= size;
        m_Overhead -= overhead;
        --m_Blocks;
    }

    const char* const m_Name;
    const SmallBlocks* m_SmallBlocks = nullptr;
    Tally<size_t> m_Allocated, m_Reserved, m_Overhead, m_Peak; // bytes; reserved is what the system gave
    int m_Blocks = 0;
};
