#pragma once
#include <cstdint>

/// A pseudo-random generator: xorshift with 128 bits of state. The same seed gives the same numbers.
class Rand {
public:
    explicit constexpr Rand(uint32_t seed) {
        for (uint32_t& word : m_State) {
            word = seed;
            seed = seed * 1812433253 + 1;
        }
    }
    constexpr uint32_t Next() {
        uint32_t t = m_State[0] ^ (m_State[0] << 11), last = m_State[3];
        m_State[0] = m_State[1];
        m_State[1] = m_State[2];
        m_State[2] = last;
        return m_State[3] = last ^ (last >> 19) ^ t ^ (t >> 8);
    }
    /// From 0 to 1, both included: 23 bits times a little more than 2^-23.
    static constexpr float ToFraction(uint32_t draw) { return float(draw & 0x7FFFFF) * 0x1.000002p-23f; }
    constexpr float NextFraction() { return ToFraction(Next()); }

private:
    uint32_t m_State[4] = {};
};
