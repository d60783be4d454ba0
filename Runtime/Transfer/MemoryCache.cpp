#include "Runtime/Transfer/MemoryCache.h"
#include <algorithm>

void MemoryCacheReader::DirectRead(void* to, uint64_t position, size_t size) {
    const size_t present = position < m_Bytes.size() ? std::min<size_t>(size, m_Bytes.size() - position) : 0;
    if (present) memcpy(to, m_Bytes.data() + position, present);
    if (size > present) memset(static_cast<uint8_t*>(to) + present, 0, size - present);
}

void MemoryCacheReader::LockCacheBlock(uint64_t block, const uint8_t*& begin, const uint8_t*& end) {
    const uint64_t position = std::min<uint64_t>(block * m_CacheSize, m_Bytes.size());
    begin = m_Bytes.data() + position;
    end = begin + std::min<uint64_t>(m_CacheSize, m_Bytes.size() - position);
}

void MemoryCacheWriter::LockCacheBlock(uint64_t block, uint8_t*& begin, uint8_t*& end) {
    const size_t position = block * kBlockSize;
    if (m_Bytes.size() < position + kBlockSize) m_Bytes.resize(position + kBlockSize); // grows by doubling
    begin = m_Bytes.data() + position;
    end = begin + kBlockSize;
}

bool MemoryCacheWriter::SetFileSize(uint64_t size) {
    m_Bytes.resize(size);
    m_Bytes.shrink_to_fit();
    return true;
}
