#pragma once
#include "Platform/Sound/Memory.h"
#include <bit>

namespace SoundKit {
/// The last samples of one side. Read before Write: a delay of 1 is the newest sample.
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

private:
    Buffer<float> m_Samples;
    const size_t m_Mask;
    size_t m_Next = 0;
};
} // namespace SoundKit
