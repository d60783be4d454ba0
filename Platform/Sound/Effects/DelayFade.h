#pragma once
#include "Platform/Sound/Basics.h"
#include "Platform/Sound/Effects/DelayLine.h"
#include <cmath>
#include <utility>

namespace SoundKit {
/// Changes delays without a click: delay lines are read at the old and at the new delay, with a cross-fade. A change
/// during a fade waits for its end, so delays that change all the time, such as those of blended reverb zones around a
/// moving listener, move in a few steps.
///
///     fade.wanted = delay;                             // at any time
///     fade.Advance(frames);                            // once before each run
///     fade.Read(line, fade.last, fade.now, samples);   // a whole run, or Mix for each sample
template <class Delays> struct DelayFade {
    Delays wanted{}, now{}, last{};

    void Finish() { // without a fade, before a new sound
        last = now = wanted;
        m_End = 1;
    }
    void Advance(size_t frames) {
        constexpr float kFadeSeconds = 0.05f;
        m_Start = m_End;
        if (m_Start == 1 && now != wanted) {
            last = std::exchange(now, wanted);
            m_Start = 0;
        }
        m_End = std::min(m_Start + float(frames) / (kFadeSeconds * kMixRate), 1.0f);
    }
    bool IsFading() const { return m_Start < 1; }

    /// The share tells how much of the run has passed, from 0 to 1.
    float Mix(float old, float sample, float share) const {
        return std::lerp(old, sample, std::lerp(m_Start, m_End, share));
    }
    void Read(const DelayLine& line, size_t lastDelay, size_t delay, std::span<float> samples) const {
        line.Read(delay, samples);
        if (!IsFading() || delay == lastDelay) return;
        const float step = 1 / float(samples.size());
        for (size_t i = 0; i < samples.size(); ++i)
            samples[i] = Mix(line.Read(lastDelay - i), samples[i], float(i + 1) * step);
    }

private:
    float m_Start = 1, m_End = 1; // progress of the fade, 0 to 1, at both ends of the run
};
} // namespace SoundKit
