#include "Runtime/Solver2D/Base/StackAllocator.h"

namespace Solver2D {

void* StackAllocator::Allocate(size_t size) {
    assert(m_EntryCount < kMaxEntries);
    size = (size + kAlignment - 1) / kAlignment * kAlignment;
    const bool isFromHeap = m_Offset + size > kBufferSize;
    void* memory = isFromHeap ? Alloc(size) : m_Buffer + m_Offset;
    if (!isFromHeap) m_Offset += size;
    m_Entries[m_EntryCount++] = {memory, size, isFromHeap};
    m_Total += size;
    m_LargestTotal = std::max(m_LargestTotal, m_Total);
    return memory;
}

void StackAllocator::Free(void* memory) {
    assert(m_EntryCount > 0);
    const Entry& entry = m_Entries[--m_EntryCount];
    assert(entry.memory == memory);
    if (entry.isFromHeap)
        Solver2D::Free(memory);
    else
        m_Offset -= entry.size;
    m_Total -= entry.size;
}

} // namespace Solver2D
