#pragma once
#include "Runtime/WebContainer/FileStream.h"
#include "Runtime/WebContainer/LzmaDecoder.h"

/// Decodes an LZMA-compressed body as it arrives.
class CompressedFileStream : public FileStream {
public:
    void Write(const uint8_t* data, size_t length) final; // the first call needs the whole LZMA header
    void Finish() final;
    void Abort() final;
    FileStorageKind GetStorageKind() const override { return kCompressedInMemory; }
    uint64_t GetTotalSize() const final { return m_Decoder.GetDecodedSize(); }
    uint64_t GetProcessedSize() const final { return m_ProcessedSize; }

private:
    bool OpenDecoder(const uint8_t* data, size_t length);
    void ReleaseDecoder();

    LzmaDecoder m_Decoder;
    std::atomic<uint64_t> m_ProcessedSize = 0;
    Vector<uint8_t, MemLabel::File> m_DecodeBuffer;
};
