#pragma once
#include <bit>
#include <cstdint>

/// Converts to 16-bit floats. The mantissa is truncated, not rounded; values that are too large become infinity.
class HalfConverter {
public:
    constexpr HalfConverter() { InitTables(); }

    constexpr uint16_t Convert(float value) const {
        uint32_t bits = std::bit_cast<uint32_t>(value), exponent = bits >> 23 & 0xff;
        return uint16_t((bits >> 16 & 0x8000) | m_Base[exponent] | (bits & 0x7fffff) >> m_Shift[exponent]);
    }

private:
    constexpr void InitTables() {
        for (int i = 0; i < 256; ++i) {
            int exponent = i - 127;
            m_Shift[i] = 24; // removes the whole mantissa
            if (exponent < -24)
                m_Base[i] = 0;
            else if (exponent < -14) { // denormal in 16 bits
                m_Base[i] = uint16_t(0x400 >> (-exponent - 14));
                m_Shift[i] = uint8_t(-exponent - 1);
            } else if (exponent <= 15) {
                m_Base[i] = uint16_t((exponent + 15) << 10);
                m_Shift[i] = 13;
            } else {
                m_Base[i] = 0x7c00;
                if (exponent == 128) m_Shift[i] = 13;
            }
        }
    }

    uint16_t m_Base[256]{}; // both tables are indexed by the float's exponent
    uint8_t m_Shift[256]{};
};

inline constexpr HalfConverter kHalfConverter;
