#include "Runtime/Serialize/Stream/MemoryCacherReadBlocks.h"
#include <algorithm>

void MemoryCacherReadBlocks::LockCacheBlock(uint64_t index, const uint8_t*& begin, const uint8_t*& end) {
    const uint64_t position = index * m_BlockSize;
    begin = end = nullptr;
    if (position >= m_Length) return;
    begin = m_Blocks[index];
    end = begin + std::min<uint64_t>(m_BlockSize, m_Length - position);
}

const uint8_t* MemoryCacherReadBlocks::GetAddressOfMemory() {
    return m_Length <= m_BlockSize ? m_Blocks[0] : CacheReaderBase::GetAddressOfMemory();
}
