#pragma once
#include "Platform/Sound/Memory.h"
#include <algorithm>
#include <bit>
#include <cassert>
#include <span>

namespace SoundKit {
/// A ring buffer of the latest samples. A delay of 1 is the one that was written last.
class DelayLine {
public:
    explicit DelayLine(size_t longestDelay)
        : m_Samples(MemoryType::DSPBuffer, std::bit_ceil(longestDelay + 2)),
          m_Mask(m_Samples.size() - 1) {}

    float Read(size_t delay) const { return m_Samples[(m_Next - delay) & m_Mask]; }
    float ReadBetween(float delay) const {
        const size_t whole = size_t(int(delay));
        const float newer = Read(whole);
        return newer + (Read(whole + 1) - newer) * (delay - float(int(delay)));
    }
    void Write(float sample) { m_Samples[m_Next++ & m_Mask] = sample; }
    void Clear() { std::ranges::fill(m_Samples, 0.0f); }

    /// Gives what Read(delay) would before each of samples.size() Writes.
    void Read(size_t delay, std::span<float> samples) const {
        assert(samples.size() <= delay && delay <= m_Samples.size());
        const size_t first = (m_Next - delay) & m_Mask, beforeWrap = std::min(samples.size(), m_Samples.size() - first);
        std::copy_n(m_Samples.data() + first, beforeWrap, samples.data());
        std::copy_n(m_Samples.data(), samples.size() - beforeWrap, samples.data() + beforeWrap);
    }
    void Write(std::span<const float> samples) {
        const size_t first = m_Next & m_Mask, beforeWrap = std::min(samples.size(), m_Samples.size() - first);
        std::copy_n(samples.data(), beforeWrap, m_Samples.data() + first);
        std::copy_n(samples.data() + beforeWrap, samples.size() - beforeWrap, m_Samples.data());
        m_Next += samples.size();
    }

private:
    Buffer<float> m_Samples;
    const size_t m_Mask;
    size_t m_Next = 0;
};
} // namespace SoundKit
