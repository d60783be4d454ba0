#include "Runtime/WebContainer/CompressedFileStream.h"
#include <algorithm>

static constexpr size_t kDecodeBufferSize = 262144;

bool CompressedFileStream::OpenDecoder(const uint8_t* data, size_t length) {
    if (length < LzmaDecoder::kHeaderSize) {
        Fail("Invalid Ulmar Web File (LZMA header to short, got %d, needed %d).", int(length),
             int(LzmaDecoder::kHeaderSize));
        return false;
    }
    if (LzmaResult result = m_Decoder.Open(data)) {
        Fail("Invalid Ulmar Web File (Couldn't Decode LZMA Header, Error %d, props: %02x%02x%02x%02x%02x)", result,
             data[0], data[1], data[2], data[3], data[4]);
        return false;
    }
    m_DecodeBuffer.resize(kDecodeBufferSize);
    return true;
}

void CompressedFileStream::Write(const uint8_t* data, size_t length) {
    if (!GetError().empty()) return;
    std::span<const uint8_t> input(data, length);
    if (!m_Decoder.IsOpen()) {
        if (!OpenDecoder(data, length)) return;
        input = input.subspan(LzmaDecoder::kHeaderSize);
    }
    // Input after the last decoded byte, such as an end marker, is ignored.
    while (m_ProcessedSize < GetTotalSize()) {
        size_t wanted = std::min<uint64_t>(kDecodeBufferSize, GetTotalSize() - m_ProcessedSize), decoded;
        if (m_Decoder.Decode(input, {m_DecodeBuffer.data(), wanted}, decoded) != kLzmaOk)
            return Fail("Invalid Ulmar Web File (Decompression Failure).");
        if (!decoded) return;
        StoreDecoded(m_DecodeBuffer.data(), decoded);
        if (!GetError().empty()) return;
        m_ProcessedSize += decoded;
    }
}

void CompressedFileStream::Finish() {
    CompleteFiles();
    ReleaseDecoder();
}

void CompressedFileStream::Abort() {
    DropFiles();
    ReleaseDecoder();
}

void CompressedFileStream::ReleaseDecoder() {
    m_Decoder.Close();
    m_DecodeBuffer = {};
}
