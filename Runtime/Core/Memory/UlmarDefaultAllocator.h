#pragma once
#include "Runtime/Core/Memory/BaseAllocator.h"
#include "Runtime/Core/Memory/BlockHeader.h"
#include "Runtime/Core/Memory/LowLevelAllocator.h"
#include "Runtime/Core/Memory/PointerRegistry.h"
#include "Runtime/Core/Memory/SmallBlocks.h"
#include "Runtime/Core/Report.h"

/// Serves most labels: small blocks from slabs, larger ones from the system's heap, each with its address in a
/// registry.
template <class LowLevel> class UlmarDefaultAllocator final : public BaseAllocator {
public:
    explicit UlmarDefaultAllocator(const char* name) : BaseAllocator(name) { m_SmallBlocks = &m_Small; }

    void* Allocate(size_t size, size_t align) override {
        if (void* block = m_Small.Allocate(size, align)) [[likely]]
            return block;
        return AllocateLarge(size, align);
    }

    void Deallocate(void* block) override {
        if (block) TryDeallocate(block);
    }

    bool TryDeallocate(void* block) override { return SmallBlocks::Deallocate(block) || DeallocateLarge(block); }

    void* Reallocate(void* block, size_t size, size_t align) override {
        if (!block) return Allocate(size, align);
        const size_t old = GetPtrSize(block);
        if (m_Small.Contains(block) && SizeClasses::Find(size) == SizeClasses::Find(old) && size_t(block) % align == 0)
            return block;
        return Move(block, old, size, align);
    }

    bool Contains(const void* block) const override {
        return PoolSpace::Contains(block) ? m_Small.Contains(block) : m_Large.Contains(block);
    }
    size_t GetPtrSize(const void* block) const override {
        return PoolSpace::Contains(block) ? SmallBlocks::GetSize(block) : BlockHeader::GetSize(block);
    }
    void* GetAllocationHeader(void* block) const override { return block; }

    size_t GetAllocatedMemorySize() const override { return m_Small.GetAllocated(); }
    size_t GetAllocatorSizeTotalUsed() const override { return GetAllocatedMemorySize() + m_LargeOverhead; }
    size_t GetReservedSizeTotal() const override { return m_Small.GetReserved() + m_LargeReserved; }
    size_t GetPeakAllocatedMemorySize() const override { return m_Small.GetPeak(); }
    void FrameMaintenance(bool isCleanup) override {
        if (isCleanup) SmallBlocks::ReturnIdleSlabs();
    }

private:
    void* AllocateLarge(size_t size, size_t align) {
        if (!BlockHeader::CanDescribe(size, align)) return nullptr;
        align = std::max(align, BlockHeader::kLargeAlign);
        const size_t rawSize = BlockHeader::GetRawSize(size, align);
        void* raw = LowLevel::Malloc(rawSize);
        if (!raw) return nullptr;
        void* block = BlockHeader::Write(raw, size, align);
        if (!m_Large.Add(block)) {
            ReportError("Using memoryadresses from more that 16GB of memory");
            LowLevel::Free(raw);
            return nullptr;
        }
        m_Small.AddUsage(ptrdiff_t(size));
        m_LargeReserved += rawSize;
        m_LargeOverhead += rawSize - size;
        return block;
    }

    bool DeallocateLarge(void* block) {
        if (!m_Large.Remove(block)) return false;
        void* raw = BlockHeader::GetRaw(block);
        const size_t size = BlockHeader::GetSize(block), rawSize = LowLevel::GetSize(raw);
        m_Small.AddUsage(-ptrdiff_t(size));
        m_LargeReserved -= rawSize;
        m_LargeOverhead -= rawSize - size;
        LowLevel::Free(raw);
        return true;
    }

    SmallBlocks m_Small; // counts the bytes of the large ones too
    PointerRegistry m_Large;
    std::atomic<size_t> m_LargeReserved = 0, m_LargeOverhead = 0;
};
