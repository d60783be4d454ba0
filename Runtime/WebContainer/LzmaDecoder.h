#pragma once
#include "Runtime/Core/Memory.h"
#include <cstdint>
#include <memory>
#include <span>

enum LzmaResult { kLzmaOk = 0, kLzmaDamaged = 1, kLzmaOutOfMemory = 2, kLzmaUnsupported = 4 };

/// Decodes a file in the LZMA-alone format piece by piece. Its header is a properties byte, the dictionary size (u32)
/// and the decoded size (u64), both little-endian; only the low half of the decoded size is used.
class LzmaDecoder {
public:
    static constexpr size_t kHeaderSize = 13;

    LzmaDecoder();
    ~LzmaDecoder();

    LzmaResult Open(const uint8_t* header);
    bool IsOpen() const { return m_Stream != nullptr; }
    uint32_t GetDecodedSize() const { return m_DecodedSize; }
    /// Removes the bytes that it used from the front of the input. written is 0 if it needs more input.
    LzmaResult Decode(std::span<const uint8_t>& input, std::span<uint8_t> output, size_t& written);
    void Close();

private:
    struct Stream;
    std::unique_ptr<Stream> m_Stream;
    uint32_t m_DecodedSize = 0;
};
