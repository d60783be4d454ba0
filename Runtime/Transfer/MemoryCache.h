#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Transfer/CacheBase.h"
#include "Runtime/Transfer/StreamReadTransfer.h"
#include "Runtime/Transfer/StreamWriteTransfer.h"

using SerializedBytes = Vector<uint8_t, MemLabel::Serialization>;

/// Reads memory that the caller owns and leaves unchanged meanwhile.
class MemoryCacheReader final : public CacheReaderBase {
public:
    explicit MemoryCacheReader(std::span<const uint8_t> bytes, size_t blockSize = 256,
                               const char* name = "MemoryStream")
        : CacheReaderBase(blockSize, bytes.size()),
          m_Bytes(bytes),
          m_Name(name) {}
    void DirectRead(void* to, uint64_t position, size_t size) override;
    void LockCacheBlock(uint64_t block, const uint8_t*& begin, const uint8_t*& end) override;
    void UnlockCacheBlock(uint64_t) override {}
    const char* GetCachePathName() const override { return m_Name; }
    const uint8_t* GetAddressOfMemory() override { return m_Bytes.data(); }

private:
    std::span<const uint8_t> m_Bytes;
    const char* m_Name;
};

/// Replaces the contents of an array, which grows as needed.
class MemoryCacheWriter final : public CacheWriterBase {
public:
    explicit MemoryCacheWriter(SerializedBytes& bytes) : m_Bytes(bytes) { bytes.clear(); }
    bool SetFileSize(uint64_t size) override;
    void LockCacheBlock(uint64_t block, uint8_t*& begin, uint8_t*& end) override;
    void UnlockCacheBlock(uint64_t) override {}
    size_t GetCacheSize() const override { return kBlockSize; }
    const char* GetCachePathName() const override { return "MemoryStream"; }
    uint64_t GetFileSize() const override { return m_Bytes.size(); }

private:
    static constexpr size_t kBlockSize = 256;
    SerializedBytes& m_Bytes;
};
