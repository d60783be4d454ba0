#pragma once
#include <cassert>
#include <cstdint>
#include <span>

// Values of up to 32 bits, one after another without gaps, least significant bit first.

constexpr uint32_t LargestValueOf(int bits) {
    assert(bits >= 0 && bits <= 32);
    return uint32_t((uint64_t(1) << bits) - 1);
}

class BitWriter {
public:
    explicit BitWriter(std::span<uint8_t> zeroedBytes) : m_Bytes(zeroedBytes) {}

    void Write(uint32_t value, int bits) {
        uint64_t pending = uint64_t(value & LargestValueOf(bits)) << m_Position % 8;
        for (size_t byte = m_Position / 8; pending; pending >>= 8) m_Bytes[byte++] |= uint8_t(pending);
        m_Position += size_t(bits);
    }

private:
    std::span<uint8_t> m_Bytes;
    size_t m_Position = 0;
};

/// Beyond the end it reads zeros.
class BitReader {
public:
    explicit BitReader(std::span<const uint8_t> bytes, size_t firstBit = 0) : m_Bytes(bytes), m_Position(firstBit) {}

    uint32_t Read(int bits) {
        const size_t first = m_Position / 8, shift = m_Position % 8;
        m_Position += size_t(bits);
        uint64_t window = 0;
        for (size_t byte = first; byte * 8 < m_Position && byte < m_Bytes.size(); ++byte)
            window |= uint64_t(m_Bytes[byte]) << (byte - first) * 8;
        return uint32_t(window >> shift) & LargestValueOf(bits);
    }

private:
    std::span<const uint8_t> m_Bytes;
    size_t m_Position;
};
