#include "Runtime/Core/Memory/StackAllocator.h"
#include "Runtime/Core/Memory/BlockHeader.h"
#include "Runtime/Core/Memory/MemoryManager.h"

constinit thread_local TempStack* TempStack::s_Current = nullptr;

bool TempStack::MarkFreed(void* block) {
    if (!Has(block)) return false;
    assert(!GetHeader(block).isFreed);
    GetHeader(block).isFreed = true;
    m_Count -= 1;
    return true;
}

static BaseAllocator& GetOverflowAllocator() { return *GetMemoryManager().GetAllocator(MemLabel::TempOverflow); }

StackAllocator::StackAllocator(size_t size, const char* name) : BaseAllocator(name) { Resize(size); }
StackAllocator::~StackAllocator() { PoolSpace::Return(reinterpret_cast<void*>(m_Begin), m_Reserved); }

bool StackAllocator::Resize(size_t size) {
    if (!IsEmpty()) return false;
    PoolSpace::Return(reinterpret_cast<void*>(m_Begin), m_Reserved);
    size = std::min(size, BlockHeader::kTooLarge);
    m_Begin = size_t(PoolSpace::Take(size)); // if it fails, all blocks overflow
    m_Reserved = m_Begin ? size : 0;
    m_End = m_Begin + m_Reserved;
    m_Free = m_Begin;
    m_Highest = m_Begin;
    return true;
}

void* StackAllocator::AllocateOverflow(size_t size, size_t align) {
    BaseAllocator& allocator = GetOverflowAllocator();
    void* block = allocator.Allocate(size, RoundAlignment(align));
    if (!block) return nullptr;
    m_Overflow += allocator.GetPtrSize(block);
    m_OverflowPeak = std::max(m_OverflowPeak, m_Overflow);
    return block;
}

bool StackAllocator::DeallocateOverflow(void* block) {
    BaseAllocator& allocator = GetOverflowAllocator();
    if (!block || !allocator.Contains(block)) return false;
    m_Overflow -= std::min(m_Overflow, allocator.GetPtrSize(block)); // the block may be of a thread without a stack
    allocator.Deallocate(block);
    return true;
}

void* StackAllocator::Reallocate(void* block, size_t size, size_t align) {
    if (!block) return Allocate(size, align);
    const size_t old = GetPtrSize(block);
    const bool isTop = block == m_Top;
    if (Has(block) && size_t(block) % align == 0 && (size <= old || (isTop && size <= m_End - size_t(block)))) {
        GetHeader(block).size = uint32_t(size);
        if (isTop) {
            m_Free = size_t(block) + size;
            m_Highest = std::max<size_t>(m_Highest, m_Free);
        }
        return block;
    }
    return Move(block, old, size, align);
}

bool StackAllocator::Contains(const void* block) const { return Has(block) || GetOverflowAllocator().Contains(block); }

size_t StackAllocator::GetPtrSize(const void* block) const {
    return Has(block) ? GetHeader(block).size : GetOverflowAllocator().GetPtrSize(block);
}

void StackAllocator::FrameMaintenance(bool) {
    if (!IsEmpty() || m_Overflow || !m_OverflowPeak) return;
    constexpr size_t kStep = 1 << 20;
    size_t size = 1;
    while (size < m_Reserved + m_OverflowPeak) size += std::min(size, kStep);
    m_OverflowPeak = 0;
    Resize(size);
}
