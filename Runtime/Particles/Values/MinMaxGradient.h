#pragma once
#include "Runtime/Math/Gradient.h"
#include "Runtime/Particles/Values/PackedColor.h"
#include "Runtime/Particles/Values/ParticleMath.h"

/// A colour that may vary over a time t from 0 to 1, and between particles by a random byte. Used like a
/// MinMaxCurve.
struct MinMaxGradient {
    static constexpr const char* kTypeName = "MinMaxGradient";
    enum MinMaxState : int16_t {
        SingleColor,    // maxColor
        SingleGradient, // maxGradient
        RandomBetweenTwoColors,
        RandomBetweenTwoGradients,
    };

    Gradient maxGradient, minGradient;
    ColorRGBA32 minColor = kOpaqueWhite32, maxColor = kOpaqueWhite32;
    MinMaxState minMaxState = SingleColor;

    ColorRGBA32 Evaluate(float t, uint32_t randomByte) const {
        switch (minMaxState) {
        case SingleGradient: return maxGradient.Evaluate(Quantize(t));
        case RandomBetweenTwoColors: return BlendPackedColors(minColor, maxColor, randomByte);
        case RandomBetweenTwoGradients:
            return BlendPackedColors(minGradient.Evaluate(Quantize(t)), maxGradient.Evaluate(Quantize(t)), randomByte);
        default: return maxColor;
        }
    }

    /// Its evaluators search one merged list of times, where Evaluate searches two.
    template <class Loop> void Specialize(Loop loop) const {
        if (minMaxState == RandomBetweenTwoColors)
            return loop([&](float, uint32_t byte) { return BlendPackedColors(minColor, maxColor, byte); });
        if (minMaxState != SingleGradient && minMaxState != RandomBetweenTwoGradients)
            return loop([color = maxColor](float, uint32_t) { return color; });

        OptimizedGradient max, min;
        BuildOptimizedGradients(max, min);
        if (minMaxState == SingleGradient) return loop([&](float t, uint32_t) { return Sample(max, t); });
        loop([&](float t, uint32_t byte) { return BlendPackedColors(Sample(min, t), Sample(max, t), byte); });
    }

    void BuildOptimizedGradients(OptimizedGradient& max, OptimizedGradient& min) const {
        OptimizedGradient::FromGradient(maxGradient, max);
        if (minMaxState == RandomBetweenTwoGradients) OptimizedGradient::FromGradient(minGradient, min);
    }

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(maxGradient, "maxGradient");
        transfer.Transfer(minGradient, "minGradient");
        transfer.Transfer(minColor, "minColor");
        transfer.Transfer(maxColor, "maxColor");
        transfer.Transfer(minMaxState, "minMaxState");
        transfer.Align();
    }

private:
    static uint32_t Quantize(float t) { return uint32_t(ClampOrLowest(t, 0, 1) * 65535 + 0.5f); }

    static ColorRGBA32 Sample(const OptimizedGradient& gradient, float t) {
        if (gradient.count < 2) return kOpaqueWhite32;
        const uint32_t last = gradient.count - 1;
        const uint32_t time = std::clamp(Quantize(t), gradient.times[0], gradient.times[last]);
        uint32_t right = 1; // counted without a branch: particles come in no order of age
        for (uint32_t i = 1; i < last; ++i) right += gradient.times[i] < time;
        const uint32_t factor = gradient.reciprocals[right] * (time - gradient.times[right - 1]) >> 16;
        return BlendPackedColors(gradient.colors[right - 1], gradient.colors[right], factor);
    }
};
