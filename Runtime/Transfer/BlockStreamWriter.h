#pragma once
#include "Runtime/Transfer/CacheBase.h"
#include <cstring>

/// Writes bytes into the blocks of a cache, of which it locks one at a time.
class BlockStreamWriter {
public:
    BlockStreamWriter() = default;
    BlockStreamWriter(const BlockStreamWriter&) = delete;
    ~BlockStreamWriter() { Unlock(); }
    void BeginWriting(CacheWriterBase& cache);
    bool FinishWriting(); // ends the file at the current position; false if that fails

    void Write(const void* from, size_t size) {
        if (size_t(m_BlockEnd - m_Cursor) >= size && size) [[likely]] {
            memcpy(m_Cursor, from, size);
            m_Cursor += size;
        } else
            WriteAcrossBlocks(from, size);
    }
    void Align() {
        constexpr uint32_t zeros = 0;
        Write(&zeros, -GetPosition() & 3);
    }
    void SetPosition(uint64_t position); // for instance back, to fill in a size
    uint64_t GetPosition() const { return m_Block * m_BlockSize + uint64_t(m_Cursor - m_BlockBegin); }

private:
    void WriteAcrossBlocks(const void* from, size_t size);
    void Lock(uint64_t block);
    void Unlock();

    uint8_t *m_Cursor = nullptr, *m_BlockBegin = nullptr, *m_BlockEnd = nullptr; // in the locked block
    uint64_t m_Block = 0;
    size_t m_BlockSize = 0;
    CacheWriterBase* m_Cache = nullptr;
};
