#pragma once
#include <cstddef>
#include <cstdint>

/// Bytes of a file or of memory, block by block. Blocks start at multiples of the block size, itself a multiple of 4.
/// One thread at a time.
class CacheReaderBase {
public:
    virtual ~CacheReaderBase() = default;
    virtual void DirectRead(void* to, uint64_t position, size_t size) = 0; // past the blocks, for what is big
    /// The block's bytes that exist: the last block may be short, one behind the end is empty.
    virtual void LockCacheBlock(uint64_t block, const uint8_t*& begin, const uint8_t*& end) = 0;
    virtual void UnlockCacheBlock(uint64_t block) = 0;
    virtual const char* GetCachePathName() const = 0;
    virtual const uint8_t* GetAddressOfMemory();        // of everything, where that is one piece of memory
    size_t GetCacheSize() const { return m_CacheSize; } // of a block
    uint64_t GetFileSize() const { return m_FileSize; }

protected:
    CacheReaderBase(size_t cacheSize, uint64_t fileSize) : m_CacheSize(cacheSize), m_FileSize(fileSize) {}
    const size_t m_CacheSize;
    const uint64_t m_FileSize;
};

/// Copies bytes that may lie in several blocks. Past the end it gives zeros.
void ReadFileCache(CacheReaderBase& cache, void* to, uint64_t position, size_t size);

/// The same for writing. Locking a block that doesn't exist yet makes room for it.
class CacheWriterBase {
public:
    virtual ~CacheWriterBase() = default;
    virtual bool SetFileSize(uint64_t size) = 0; // the final one
    virtual void LockCacheBlock(uint64_t block, uint8_t*& begin, uint8_t*& end) = 0;
    virtual void UnlockCacheBlock(uint64_t block) = 0;
    virtual size_t GetCacheSize() const = 0;
    virtual const char* GetCachePathName() const = 0;
    virtual uint64_t GetFileSize() const = 0;
    virtual uint8_t* GetAddressOfMemory();
};
