#pragma once
#include "Platform/Net/PeerAddress.h"
#include <algorithm>
#include <array>
#include <bit>
#include <span>
#include <string_view>
#include <vector>

namespace NetKit {
/// A message, written and read bit by bit, each byte from its most significant bit. Numbers travel big-endian.
/// A read for which too few bits are left answers false, and changes neither its target nor the position.
class BitStream {
public:
    BitStream() = default;
    explicit BitStream(std::span<const uint8_t> bytes) { WriteBytes(bytes); }

    std::span<const uint8_t> GetBytes() const { return {Data(), (m_BitCount + 7) / 8}; }
    size_t GetBitCount() const { return m_BitCount; }
    size_t GetUnreadBits() const { return m_BitCount - m_ReadPosition; }
    void Skip(size_t bits) { m_ReadPosition += std::min(bits, GetUnreadBits()); }

    void WriteBit(bool bit) { WritePiece(bit, 1); }
    bool ReadBit(bool& bit);
    /// Writes up to 32 of the lowest bits of a number, beginning with the lowest byte.
    void WriteBits(uint32_t value, int count);
    bool ReadBits(uint32_t& value, int count);

    void WriteBytes(std::span<const uint8_t> bytes);
    bool ReadBytes(std::span<uint8_t> bytes);
    void AlignWrite() { WritePiece(0, int(-m_BitCount % 8)); } // pads with 0 bits to the next whole byte
    void AlignRead() { Skip(-m_ReadPosition % 8); }

    template <class T>
        requires(std::is_arithmetic_v<T> || std::is_enum_v<T>)
    void Write(T value) {
        static_assert(!std::is_same_v<T, bool>, "a flag is one bit");
        auto bytes = std::bit_cast<std::array<uint8_t, sizeof(T)>>(value);
        std::ranges::reverse(bytes);
        WriteBytes(bytes);
    }
    template <class T> bool Read(T& value) {
        std::array<uint8_t, sizeof(T)> bytes;
        if (!ReadBytes(bytes)) return false;
        std::ranges::reverse(bytes);
        value = std::bit_cast<T>(bytes);
        return true;
    }
    template <class T> T ReadOrZero() {
        T value = {};
        Read(value);
        return value;
    }

    /// Writes the IP and the port. The IP's bits are inverted, so that address translators don't rewrite it.
    void WriteAddress(PeerAddress address);
    bool ReadAddress(PeerAddress& address);

    /// Writes 16 bits of length and the text's bytes. A text beyond the limit is cut off; reading a longer one fails.
    void WriteText(std::string_view text, uint16_t mostBytes);
    bool ReadText(std::string& text, uint16_t mostBytes);

private:
    const uint8_t* Data() const { return m_Heap.empty() ? m_Inline.data() : m_Heap.data(); }
    uint8_t* Reserve(size_t moreBits); // returns the buffer, in which all bits beyond the end are 0
    void WritePiece(uint8_t lowBits, int count);
    uint8_t ReadPiece(int count);

    std::array<uint8_t, 256> m_Inline = {}; // most messages allocate nothing
    std::vector<uint8_t> m_Heap;
    size_t m_BitCount = 0, m_ReadPosition = 0;
};

inline std::span<const uint8_t> AsBytes(std::string_view text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::span<uint8_t> AsWritableBytes(std::string& text) {
    return {reinterpret_cast<uint8_t*>(text.data()), text.size()};
}
} // namespace NetKit
