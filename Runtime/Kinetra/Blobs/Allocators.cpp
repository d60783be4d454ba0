#include "Runtime/Kinetra/Blobs/Allocators.h"
#include "Runtime/Core/LabelAllocator.h"
#include <algorithm>
#include <bit>
#include <cassert>

namespace kinetra::memory {

static constexpr size_t kLargestAlignment = 16;

static size_t PaddingBefore(const std::byte* address, size_t alignment) {
    assert(std::has_single_bit(alignment) && alignment <= kLargestAlignment);
    return -reinterpret_cast<uintptr_t>(address) & (alignment - 1);
}

void* KinetraAllocator::Allocate(size_t size, size_t alignment) { return LabeledMalloc(size, alignment, m_Label); }
void KinetraAllocator::Deallocate(void* memory) { LabeledFree(memory, m_Label); }

void* InPlaceAllocator::Allocate(size_t size, size_t alignment) {
    const size_t padding = PaddingBefore(m_Free.data(), alignment);
    if (padding > m_Free.size() || size > m_Free.size() - padding) return nullptr;
    void* block = m_Free.data() + padding;
    m_Free = m_Free.subspan(padding + size);
    return block;
}

/// The header of a block. The usable bytes follow it.
struct alignas(kLargestAlignment) ChainedAllocator::ChainedBlock {
    ChainedBlock* next;
    size_t capacity;

    std::byte* Data() { return reinterpret_cast<std::byte*>(this + 1); }
};

ChainedAllocator& ChainedAllocator::operator=(ChainedAllocator&& other) noexcept {
    if (this == &other) return *this;
    Release();
    m_Head = std::exchange(other.m_Head, nullptr);
    m_Tail = std::exchange(other.m_Tail, nullptr);
    m_Current = std::exchange(other.m_Current, nullptr);
    m_BlockSize = other.m_BlockSize;
    return *this;
}

bool ChainedAllocator::AppendBlock(size_t capacity) {
    if (capacity > PTRDIFF_MAX) return false;
    void* memory = LabeledMalloc(sizeof(ChainedBlock) + capacity, kLargestAlignment, MemLabel::Animation);
    if (!memory) return false;
    ChainedBlock* block = ::new (memory) ChainedBlock{nullptr, capacity};
    (m_Tail ? m_Tail->next : m_Head) = block;
    m_Tail = block;
    m_Current = block->Data();
    return true;
}

void* ChainedAllocator::Allocate(size_t size, size_t alignment) {
    if (!m_Head && !AppendBlock(m_BlockSize)) return nullptr;

    // The test counts the largest possible padding, so a request that would fit exactly opens a new block.
    const size_t bytesLeft = size_t(m_Tail->Data() + m_Tail->capacity - m_Current);
    const bool fits = size <= bytesLeft && alignment - 1 <= bytesLeft - size;
    if (!fits && !AppendBlock(std::max(m_BlockSize, size))) return nullptr;

    std::byte* block = m_Current + PaddingBefore(m_Current, alignment);
    m_Current = block + size;
    return block;
}

void ChainedAllocator::Reserve(size_t size) {
    if (size) AppendBlock(m_Head ? std::max(size, m_BlockSize) : size);
}

void ChainedAllocator::Release() {
    while (m_Head) LabeledFree(std::exchange(m_Head, m_Head->next), MemLabel::Animation);
    m_Tail = nullptr;
    m_Current = nullptr;
}

} // namespace kinetra::memory
