#include "Runtime/Kinetra/Values/ValueBlending.h"
#include "Runtime/Kinetra/Math/Quaternions.h"
#include <algorithm>
#include <cassert>
#include <numeric>

namespace kinetra {
namespace {

/// The arithmetic of floats, positions and scales.
struct Linear {
    template <class T> static T Accumulate(const T& sum, const T& value, float w) { return sum + value * w; }
    template <class T> static T Finish(const T& sum) { return sum; }
    template <class T> static T Lerp(const T& a, const T& b, float w) { return a + (b - a) * w; }
    template <class T> static T Add(const T& base, const T& difference, float w) { return base + difference * w; }
    template <class T> static T Difference(const T& value, const T& reference) { return value - reference; }
    template <class T> static T NoDifference(const T&) { return T(); }
};

struct Rotations {
    static float4 Accumulate(const float4& sum, const float4& q, float w) { return quatAccumulate(sum, q, w); }
    static float4 Finish(const float4& sum) { return quatNormalize(sum); }
    static float4 Lerp(const float4& a, const float4& b, float w) { return quatLerp(a, b, w); }
    static float4 Add(const float4& base, const float4& difference, float w) {
        return quatNormalize(quatMul(base, quatWeight(difference, w)));
    }
    static float4 Difference(const float4& q, const float4& reference) {
        return quatNormalize(quatMul(quatConj(reference), q));
    }
    static float4 NoDifference(const float4&) { return quatIdentity(); }
};

/// Calls visit(arithmetic, of) for each kind that can be interpolated; of(x) is that kind's array in values or a mask.
template <class Visit> void ForEachContinuousKind(Visit visit) {
    visit(Linear(), [](const auto& arrays) { return arrays.Floats(); });
    visit(Linear(), [](const auto& arrays) { return arrays.Positions(); });
    visit(Rotations(), [](const auto& arrays) { return arrays.Quaternions(); });
    visit(Linear(), [](const auto& arrays) { return arrays.Scales(); });
}

template <class Visit> void ForEachFlagged(std::span<bool> flags, Visit visit) {
    for (size_t i = 0; i < flags.size(); ++i)
        if (flags[i]) visit(i);
}

} // namespace

void ValueArrayBlend(const ValueArray* defaults, ValueArray& output, std::span<const ValueArray* const> inputs,
                     const float* weights, const ValueArrayMask& mask) {
    assert(std::ranges::find(inputs, &output) == inputs.end());
    const float missingWeight = 1 - std::accumulate(weights, weights + inputs.size(), 0.f);

    // Input after input, so that each pass walks two flat arrays.
    ForEachContinuousKind([&](auto math, auto of) {
        const auto sums = of(output);
        const std::span<bool> flags = of(mask);
        const auto add = [&](auto values, float weight) {
            ForEachFlagged(flags, [&](size_t i) { sums[i] = math.Accumulate(sums[i], values[i], weight); });
        };
        ForEachFlagged(flags, [&](size_t i) { sums[i] = {}; });
        for (size_t j = 0; j < inputs.size(); ++j) add(of(*inputs[j]), weights[j]);
        if (defaults && missingWeight > 0) add(of(*defaults), missingWeight);
        ForEachFlagged(flags, [&](size_t i) { sums[i] = math.Finish(sums[i]); });
    });

    const ValueArray* heaviest =
        inputs.empty() ? defaults : inputs[std::max_element(weights, weights + inputs.size()) - weights];
    if (heaviest) ForEachFlagged(mask.Ints(), [&](size_t i) { output.m_IntValues[i] = heaviest->m_IntValues[i]; });
}

void ValueArrayLayerBlend(const ValueArray& defaults, const ValueArray& layer, const ValueArrayMask& layerMask,
                          bool additive, ValueArray& output, ValueArrayMask& unwritten, float weight) {
    const auto blendKind = [&](auto of, auto blend) {
        const auto defaultValues = of(defaults), values = of(layer), results = of(output);
        const std::span<bool> isUnwritten = of(unwritten);
        ForEachFlagged(of(layerMask), [&](size_t i) {
            results[i] = blend(isUnwritten[i] ? defaultValues[i] : results[i], values[i]);
            isUnwritten[i] = false;
        });
    };

    ForEachContinuousKind([&](auto math, auto of) {
        if (additive)
            blendKind(of, [&](const auto& base, const auto& value) { return math.Add(base, value, weight); });
        else if (weight < 1)
            blendKind(of, [&](const auto& base, const auto& value) { return math.Lerp(base, value, weight); });
        else
            blendKind(of, [](const auto&, const auto& value) { return value; });
    });
    blendKind([](const auto& arrays) { return arrays.Ints(); },
              [&](int32_t base, int32_t value) { return weight > 0.5f ? value : base; });
}

void ValueArraySub(const ValueArray& reference, ValueArray& values, const ValueArrayMask& mask) {
    ForEachContinuousKind([&](auto math, auto of) {
        const auto references = of(reference), results = of(values);
        ForEachFlagged(of(mask), [&](size_t i) { results[i] = math.Difference(results[i], references[i]); });
    });
}

void ValueArrayZeroUnmasked(ValueArray& differences, const ValueArrayMask& mask) {
    ForEachContinuousKind([&](auto math, auto of) {
        const auto results = of(differences);
        const std::span<bool> flags = of(mask);
        for (size_t i = 0; i < flags.size(); ++i)
            if (!flags[i]) results[i] = math.NoDifference(results[i]);
    });
}

void ValueArrayAddScaledDelta(const ValueArray& start, const ValueArray& stop, ValueArray& output,
                              const ValueArrayMask& mask, float factor) {
    ForEachContinuousKind([&](auto math, auto of) {
        const auto starts = of(start), stops = of(stop), results = of(output);
        ForEachFlagged(of(mask), [&](size_t i) {
            results[i] = math.Add(results[i], math.Difference(starts[i], stops[i]), factor);
        });
    });
}

} // namespace kinetra
