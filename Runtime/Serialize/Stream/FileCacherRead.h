#pragma once
#include "Runtime/Core/Files/File.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Transfer/CacheBase.h"

/// Reads a file through a few blocks that stay in memory, so that neighbouring objects share them. When there are more
/// than `cacheCount`, the least recently used one that isn't locked is evicted.
class FileCacherRead final : public CacheReaderBase {
public:
    FileCacherRead(std::string_view path, size_t cacheSize, size_t cacheCount);
    ~FileCacherRead() override;
    void DirectRead(void* to, uint64_t position, size_t size) override;
    void LockCacheBlock(uint64_t index, const uint8_t*& begin, const uint8_t*& end) override;
    void UnlockCacheBlock(uint64_t index) override;
    const char* GetCachePathName() const override { return m_Path.c_str(); }

private:
    struct Block {
        uint64_t index;
        uint8_t* data;
        int lockCount;
        uint64_t lastUse;
    };
    Block* FindBlock(uint64_t index);
    uint8_t* EvictBlock(); // returns its memory for reuse; null if all are locked
    void ReadBytes(uint8_t* to, uint64_t position, size_t size);

    Vector<Block, MemLabel::File> m_Blocks;
    const size_t m_CacheCount;
    uint64_t m_UseCounter = 0;
    const std::string m_Path;
    File m_File;
    bool m_HasReportedFailure = false;
};
