#pragma once
#include "Runtime/Transfer/CacheBase.h"
#include <string>

/// Reads a file that lies in memory in blocks of one size. The caller owns the blocks, which must outlive the reader.
class MemoryCacherReadBlocks final : public CacheReaderBase {
public:
    MemoryCacherReadBlocks(const uint8_t* const* blocks, uint64_t length, size_t blockSize, std::string_view name)
        : CacheReaderBase(blockSize, length),
          m_Blocks(blocks),
          m_Name(name) {}
    void DirectRead(void* to, uint64_t position, size_t size) override { ReadFileCache(*this, to, position, size); }
    void LockCacheBlock(uint64_t index, const uint8_t*& begin, const uint8_t*& end) override;
    void UnlockCacheBlock(uint64_t) override {}
    const char* GetCachePathName() const override { return m_Name.c_str(); }
    const uint8_t* GetAddressOfMemory() override;

private:
    const uint8_t* const* m_Blocks;
    const std::string m_Name;
};
