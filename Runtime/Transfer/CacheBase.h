#pragma once
#include <cassert>
#include <cstddef>
#include <cstdint>

/// Gives access to a file or to memory, block by block. Blocks start at multiples of the block size, itself a multiple
/// of 4. One thread at a time.
class CacheReaderBase {
public:
    virtual ~CacheReaderBase() = default;
    virtual void DirectRead(void* to, uint64_t position, size_t size) = 0; // bypasses the blocks
    /// Gives the bytes of a block, valid until it is unlocked. The last block may be short, one behind the end is
    /// empty.
    virtual void LockCacheBlock(uint64_t block, const uint8_t*& begin, const uint8_t*& end) = 0;
    virtual void UnlockCacheBlock(uint64_t block) = 0;
    virtual const char* GetCachePathName() const = 0;
    virtual const uint8_t* GetAddressOfMemory();        // of the whole file, if it is contiguous in memory
    size_t GetCacheSize() const { return m_CacheSize; } // of one block, in bytes
    uint64_t GetFileSize() const { return m_FileSize; }

protected:
    CacheReaderBase(size_t cacheSize, uint64_t fileSize) : m_CacheSize(cacheSize), m_FileSize(fileSize) {
        assert(cacheSize && cacheSize % 4 == 0);
    }
    const size_t m_CacheSize;
    const uint64_t m_FileSize;
};

/// Copies bytes that may lie in several blocks. Past the end it gives zeros.
void ReadFileCache(CacheReaderBase& cache, void* to, uint64_t position, size_t size);

/// Block-wise access for writing. Locking a block that doesn't exist yet creates it.
class CacheWriterBase {
public:
    virtual ~CacheWriterBase() = default;
    virtual bool SetFileSize(uint64_t size) = 0; // sets the final size; false if that fails
    virtual void LockCacheBlock(uint64_t block, uint8_t*& begin, uint8_t*& end) = 0;
    virtual void UnlockCacheBlock(uint64_t block) = 0;
    virtual size_t GetCacheSize() const = 0;
    virtual const char* GetCachePathName() const = 0;
    virtual uint64_t GetFileSize() const = 0;
    virtual uint8_t* GetAddressOfMemory();
};
