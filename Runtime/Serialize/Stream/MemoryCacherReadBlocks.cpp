#include "Runtime/Serialize/Stream/MemoryCacherReadBlocks.h"
#include <algorithm>

void MemoryCacherReadBlocks::LockCacheBlock(uint64_t index, const uint8_t*& begin, const uint8_t*& end) {
    const uint64_t position = index * m_CacheSize;
    begin = end = nullptr;
    if (position >= m_FileSize) return;
    begin = m_Blocks[index];
    end = begin + std::min<uint64_t>(m_CacheSize, m_FileSize - position);
}

const uint8_t* MemoryCacherReadBlocks::GetAddressOfMemory() {
    return m_FileSize <= m_CacheSize ? m_Blocks[0] : CacheReaderBase::GetAddressOfMemory();
}
