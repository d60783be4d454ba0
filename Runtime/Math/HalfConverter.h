#pragma once
#include <bit>
#include <cstdint>

/// Makes 16-bit floats. What doesn't fit is cut off, not rounded; too large becomes infinity.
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
            m_Shift[i] = 24; // nothing is left of the fraction
            if (exponent < -24)
                m_Base[i] = 0;
            else if (exponent < -14) { // too small for a full exponent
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

    uint16_t m_Base[256]{}; // by the exponent of the float
    uint8_t m_Shift[256]{};
};

inline constexpr HalfConverter kHalfConverter;
