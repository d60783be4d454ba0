#pragma once
#include "Runtime/WebContainer/FileStream.h"

/// Takes an uncompressed body.
class UncompressedFileStream : public FileStream {
public:
    explicit UncompressedFileStream(uint64_t expectedSize) : m_ExpectedSize(expectedSize) {}

    void Write(const uint8_t* data, size_t length) final;
    void Finish() final { CompleteFiles(); }
    void Abort() final { DropFiles(); }
    FileStorageKind GetStorageKind() const override { return kUncompressedInMemory; }
    uint64_t GetTotalSize() const final { return m_ExpectedSize; }
    uint64_t GetProcessedSize() const final { return m_WrittenSize; }

private:
    const uint64_t m_ExpectedSize;
    std::atomic<uint64_t> m_WrittenSize = 0; // counts excess bytes too, which are dropped
};
