#pragma once
#include "Runtime/Transfer/CacheBase.h"
#include <cstring>

/// Writes into blocks that come into being as they are needed.
class BlockStreamWriter {
public:
    BlockStreamWriter() = default;
    BlockStreamWriter(const BlockStreamWriter&) = delete;
    ~BlockStreamWriter() { Unlock(); }
    void BeginWriting(CacheWriterBase& cache); // at its start
    bool FinishWriting();                      // what was written up to the position is all there is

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
    void SetPosition(uint64_t position); // to fill in what wasn't known before
    uint64_t GetPosition() const { return m_Block * m_BlockSize + uint64_t(m_Cursor - m_BlockBegin); }

private:
    void WriteAcrossBlocks(const void* from, size_t size);
    void Lock(uint64_t block);
    void Unlock();

    uint8_t *m_Cursor = nullptr, *m_BlockBegin = nullptr, *m_BlockEnd = nullptr; // of the locked block
    uint64_t m_Block = 0;
    size_t m_BlockSize = 0;
    CacheWriterBase* m_Cache = nullptr;
};
