#pragma once
#include "Runtime/Core/Memory/Align.h"
#include "Runtime/Core/Memory/BaseAllocator.h"
#include <algorithm>

/// Temporary memory of one thread: blocks lie on top of each other, and the last is freed first. A block that is freed
/// earlier only gets a mark, and goes with those above it. What doesn't fit is served under MemLabel::TempOverflow.
class StackAllocator final : public BaseAllocator {
public:
    StackAllocator(size_t size, const char* name);
    ~StackAllocator() override;

    void* Allocate(size_t size, size_t align) override {
        const size_t start = AlignUp(m_Free, align) + std::max(align, sizeof(Header));
        if (start > m_End || size > m_End - start) [[unlikely]]
            return AllocateOverflow(size, align);
        char* block = reinterpret_cast<char*>(start);
        GetHeader(block) = {m_Top, uint32_t(size), false};
        m_Top = block;
        m_Free = start + size;
        CountBlock(size, sizeof(Header));
        return block;
    }

    bool TryDeallocate(void* block) override {
        if (block != m_Top) [[unlikely]]
            return DeallocateBelow(block);
        UncountBlock(GetHeader(m_Top).size, sizeof(Header));
        do {
            m_Free = size_t(&GetHeader(m_Top));
            m_Top = GetHeader(m_Top).previous;
        } while (m_Top && GetHeader(m_Top).isFreed);
        return true;
    }
    void Deallocate(void* block) override {
        if (block) TryDeallocate(block);
    }
    void* Reallocate(void* block, size_t size, size_t align) override;

    bool Contains(const void* block) const override;
    size_t GetPtrSize(const void* block) const override;

    /// Grows an empty stack to what the last frames would have needed.
    void FrameMaintenance(bool isCleanup) override;
    bool Resize(size_t size); // false when it is in use

private:
    struct Header {
        char* previous;
        uint32_t size;
        bool isFreed;
    };
    static Header& GetHeader(const void* block) {
        return *reinterpret_cast<Header*>(const_cast<char*>(static_cast<const char*>(block)) - sizeof(Header));
    }
    bool IsInStack(const void* block) const { return m_Top && (block == m_Top || size_t(block) - m_Begin < m_Reserved); }
    void* AllocateOverflow(size_t size, size_t align);
    bool DeallocateBelow(void* block);

    char* m_Top = nullptr;                  // the last block that is in use
    size_t m_Begin = 0, m_Free = 0, m_End = 0; // addresses
    size_t m_Overflow = 0, m_OverflowPeak = 0; // bytes
};
