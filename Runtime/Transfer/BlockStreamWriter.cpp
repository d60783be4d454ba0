#include "Runtime/Transfer/BlockStreamWriter.h"
#include <algorithm>

void BlockStreamWriter::BeginWriting(CacheWriterBase& cache) {
    Unlock();
    m_Cache = &cache;
    m_BlockSize = cache.GetCacheSize();
    Lock(0);
}

bool BlockStreamWriter::FinishWriting() {
    const uint64_t size = GetPosition();
    Unlock();
    return m_Cache->SetFileSize(size);
}

void BlockStreamWriter::Lock(uint64_t block) {
    m_Block = block;
    m_Cache->LockCacheBlock(block, m_BlockBegin, m_BlockEnd);
    m_Cursor = m_BlockBegin;
}

void BlockStreamWriter::Unlock() {
    if (m_BlockBegin) m_Cache->UnlockCacheBlock(m_Block);
    m_BlockBegin = m_BlockEnd = m_Cursor = nullptr;
}

void BlockStreamWriter::SetPosition(uint64_t position) {
    const uint64_t block = position / m_BlockSize;
    if (block != m_Block) {
        Unlock();
        Lock(block);
    }
    m_Cursor = m_BlockBegin + position % m_BlockSize;
}

void BlockStreamWriter::WriteAcrossBlocks(const void* from, size_t size) {
    const uint8_t* bytes = static_cast<const uint8_t*>(from);
    while (size) {
        if (m_Cursor == m_BlockEnd) SetPosition(GetPosition());
        const size_t part = std::min(size, size_t(m_BlockEnd - m_Cursor));
        memcpy(m_Cursor, bytes, part);
        m_Cursor += part, bytes += part, size -= part;
    }
}
