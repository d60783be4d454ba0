/*
 * Packs and unpacks messages at any bit position. Reserve makes room for writes, first in the
 * inline buffer and then on the heap, and data off a byte boundary passes through WritePiece and
 * ReadPiece in up to 8 bits at a time. Writing moves the end, and reading moves a position of its
 * own. Reads check the unread bits before they call ReadPiece, which only asserts them.
 */
#include "Platform/Net/BitStream.h"
#include <cassert>

namespace NetKit {
uint8_t* BitStream::Reserve(size_t moreBits) {
    const size_t needed = (m_BitCount + moreBits + 7) / 8 + 1; // WritePiece always touches two bytes
    if (m_Heap.empty() && needed <= m_Inline.size()) return m_Inline.data();
    if (m_Heap.empty()) m_Heap.assign(m_Inline.begin(), m_Inline.end());
    // The new bytes are 0, which WritePiece relies on, as it only sets bits.
    if (needed > m_Heap.size()) m_Heap.resize(needed);
    return m_Heap.data();
}

void BitStream::WritePiece(uint8_t lowBits, int count) {
    assert(count >= 0 && count <= 8);
    if (count == 0) return;
    uint8_t* at = Reserve(size_t(count)) + m_BitCount / 8;
    // Lines the bits up in a window of two bytes. The 3 bits 101 at bit 6 of a byte are shifted by
    // 7 to 0x280, so 0x02 goes into the first byte and 0x80 into the second.
    const unsigned window = (lowBits & ((1u << count) - 1)) << (16 - count - int(m_BitCount % 8));
    at[0] |= uint8_t(window >> 8);
    at[1] |= uint8_t(window);
    m_BitCount += size_t(count);
}

uint8_t BitStream::ReadPiece(int count) {
    assert(count <= 8 && size_t(count) <= GetUnreadBits());
    const uint8_t* at = Data() + m_ReadPosition / 8;
    const unsigned window = unsigned(at[0]) << 8 | at[1];
    const int shift = 16 - count - int(m_ReadPosition % 8);
    m_ReadPosition += size_t(count);
    return uint8_t(window >> shift & ((1u << count) - 1));
}

bool BitStream::ReadBit(bool& bit) {
    if (GetUnreadBits() == 0) return false;
    bit = ReadPiece(1);
    return true;
}

// The 12 bits of 0xABC are written as 0xBC, then 0xA in 4 bits.
void BitStream::WriteBits(uint32_t value, int count) {
    assert(count >= 0 && count <= 32);
    for (int done = 0; done < count; done += 8) WritePiece(uint8_t(value >> done), std::min(count - done, 8));
}

bool BitStream::ReadBits(uint32_t& value, int count) {
    assert(count >= 0 && count <= 32);
    if (GetUnreadBits() < size_t(count)) return false;
    value = 0;
    for (int done = 0; done < count; done += 8) value |= uint32_t(ReadPiece(std::min(count - done, 8))) << done;
    return true;
}

void BitStream::WriteBytes(std::span<const uint8_t> bytes) {
    if (m_BitCount % 8 != 0) {
        for (uint8_t byte : bytes) WritePiece(byte, 8);
        return;
    }
    std::ranges::copy(bytes, Reserve(8 * bytes.size()) + m_BitCount / 8);
    m_BitCount += 8 * bytes.size();
}

bool BitStream::ReadBytes(std::span<uint8_t> bytes) {
    if (GetUnreadBits() / 8 < bytes.size()) return false;
    for (uint8_t& byte : bytes) byte = ReadPiece(8);
    return true;
}

void BitStream::WriteAddress(PeerAddress address) {
    WriteBits(~address.ip, 32);
    Write(address.port);
}

bool BitStream::ReadAddress(PeerAddress& address) {
    // Asks for both parts at once, so that a missing port doesn't leave the IP changed.
    if (GetUnreadBits() < 32 + 16) return false;
    ReadBits(address.ip, 32);
    address.ip = ~address.ip;
    return Read(address.port);
}

void BitStream::WriteText(std::string_view text, uint16_t mostBytes) {
    text = text.substr(0, mostBytes);
    Write(uint16_t(text.size()));
    WriteBytes(AsBytes(text));
}

bool BitStream::ReadText(std::string& text, uint16_t mostBytes) {
    const size_t start = m_ReadPosition;
    uint16_t length = 0;
    // The length is checked before the text is resized. By then it may have been read, so a
    // failure puts the position back.
    if (!Read(length) || length > mostBytes || length > GetUnreadBits() / 8) {
        m_ReadPosition = start;
        return false;
    }
    text.resize(length);
    return ReadBytes(AsWritableBytes(text));
}
} // namespace NetKit
