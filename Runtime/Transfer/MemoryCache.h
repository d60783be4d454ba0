#pragma once
#include "Runtime/Transfer/Transfer.h"

/// Bytes in memory as a file of blocks.
class MemoryCache final : public CacheReader {
public:
    explicit MemoryCache(std::span<const uint8_t> bytes, size_t blockSize = size_t(1) << 40,
                         const char* name = "memory")
        : m_Bytes(bytes),
          m_BlockSize(blockSize),
          m_Name(name) {}
    uint64_t GetFileSize() override { return m_Bytes.size(); }
    size_t GetBlockSize() override { return m_BlockSize; }
    const uint8_t* LockBlock(uint64_t block) override { return m_Bytes.data() + block * m_BlockSize; }
    const char* GetPathName() override { return m_Name; }

private:
    std::span<const uint8_t> m_Bytes;
    size_t m_BlockSize;
    const char* m_Name;
};
