#include "Runtime/Particles/Values/OptimizedPolynomialCurve.h"
#include "Runtime/Particles/Values/PolynomialCurve.h"

// ---- Ranges of both forms

/// An integral has its extrema where the curve is 0, and at the ends of segments.
template <class Curve> static void IncludeExtrema(ValueRange& range, const Curve& curve, const CubicSegment& integrated,
                                                  float start, float end) {
    for (float root : SolveCubic(4 * integrated.a, 3 * integrated.b, 2 * integrated.c, integrated.d))
        if (root >= 0 && start + root < end) range.Include(curve.EvaluateIntegrated(start + root));
    range.Include(curve.EvaluateIntegrated(end));
}

template <class Curve> static ValueRange SampleDoubleIntegral(const Curve& curve) {
    constexpr int kSamples = 20;
    ValueRange range;
    for (int i = 1; i <= kSamples; ++i) range.Include(curve.EvaluateDoubleIntegrated(float(i) / kSamples));
    return range;
}

// ---- Two segments

bool OptimizedPolynomialCurve::IsOptimizable(const AnimationCurve& curve) {
    constexpr float kTolerance = 1e-4f;
    const AnimationCurve::Keys& keys = curve.GetKeys();
    if (keys.size() > 3) return false;
    return keys.size() < 2 || (std::abs(keys.front().time) < kTolerance && std::abs(keys.back().time - 1) < kTolerance);
}

bool OptimizedPolynomialCurve::BuildFromCurve(const AnimationCurve& curve, float scale) {
    if (!IsOptimizable(curve)) return false;
    *this = {};
    const AnimationCurve::Keys& keys = curve.GetKeys();
    if (keys.size() == 1) segments[0].d = segments[1].d = keys[0].value * scale;
    if (keys.size() >= 2) segments[0] = segments[1] = CubicSegment::BetweenKeys(curve, 0).Scaled(scale);
    if (keys.size() == 3) {
        segments[1] = CubicSegment::BetweenKeys(curve, 1).Scaled(scale);
        split = keys[1].time;
    }
    return true;
}

void OptimizedPolynomialCurve::Integrate() {
    for (CubicSegment& segment : segments) segment = segment.Integrated();
}

float OptimizedPolynomialCurve::EvaluateIntegrated(float t) const {
    const float u = std::min(t, split), v = std::max(t - split, 0.f);
    return u * segments[0].Evaluate(u) + v * segments[1].Evaluate(v);
}

ValueRange OptimizedPolynomialCurve::FindMinMaxIntegrated() const {
    ValueRange range;
    IncludeExtrema(range, *this, segments[0], 0, split);
    IncludeExtrema(range, *this, segments[1], split, 1);
    return range;
}

void OptimizedPolynomialCurve::DoubleIntegrate() {
    integralAtSplit = split * segments[0].Integrated().Evaluate(split);
    for (CubicSegment& segment : segments) segment = segment.DoubleIntegrated();
}

float OptimizedPolynomialCurve::EvaluateDoubleIntegrated(float t) const {
    const float u = std::min(t, split), v = std::max(t - split, 0.f);
    return v * integralAtSplit + u * u * segments[0].Evaluate(u) + v * v * segments[1].Evaluate(v);
}

ValueRange OptimizedPolynomialCurve::FindMinMaxDoubleIntegrated() const { return SampleDoubleIntegral(*this); }

// ---- Eight segments

bool PolynomialCurve::IsValidCurve(const AnimationCurve& curve) {
    const AnimationCurve::Keys& keys = curve.GetKeys();
    return keys.empty() || keys.size() - (keys.front().time == 0) + (keys.back().time != 1) <= kMaxSegments;
}

void PolynomialCurve::BuildFromCurve(const AnimationCurve& curve, float scale) {
    constexpr float kPastTheEnd = 1.01f; // so that time 1 always finds a segment
    *this = {};
    const auto append = [&](const CubicSegment& segment, float endTime) {
        if (segmentCount == kMaxSegments) return;
        segments[segmentCount] = segment.Scaled(scale);
        endTimes[segmentCount++] = endTime;
    };
    const AnimationCurve::Keys& keys = curve.GetKeys();
    if (keys.size() < 2) return append({.d = keys.empty() ? 0 : keys[0].value}, kPastTheEnd);

    if (keys.front().time != 0) append({.d = keys.front().value}, keys.front().time);
    for (size_t i = 0; i + 1 < keys.size(); ++i) append(CubicSegment::BetweenKeys(curve, i), keys[i + 1].time);
    if (keys.back().time != 1) append({.d = keys.back().value}, kPastTheEnd);
    endTimes[segmentCount - 1] = kPastTheEnd;
}

int PolynomialCurve::FindSegment(float t) const {
    return int(std::find_if(endTimes, endTimes + segmentCount, [t](float end) { return end >= t; }) - endTimes);
}

void PolynomialCurve::GenerateIntegrationCache() {
    for (int i = 0; i + 1 < segmentCount; ++i) {
        const float span = endTimes[i] - GetStartTime(i);
        integralAtStart[i + 1] = integralAtStart[i] + span * segments[i].Integrated().Evaluate(span);
    }
}

void PolynomialCurve::Integrate() {
    GenerateIntegrationCache();
    for (CubicSegment& segment : segments) segment = segment.Integrated();
}

float PolynomialCurve::EvaluateIntegrated(float t) const {
    const int i = FindSegment(t);
    if (i == segmentCount) return 1;
    const float x = t - GetStartTime(i);
    return integralAtStart[i] + x * segments[i].Evaluate(x);
}

ValueRange PolynomialCurve::FindMinMaxIntegrated() const {
    ValueRange range;
    for (int i = 0; i < segmentCount; ++i) IncludeExtrema(range, *this, segments[i], GetStartTime(i), endTimes[i]);
    return range;
}

void PolynomialCurve::DoubleIntegrate() {
    GenerateIntegrationCache();
    for (CubicSegment& segment : segments) segment = segment.DoubleIntegrated();
    for (int i = 0; i + 1 < segmentCount; ++i) {
        const float span = std::max(endTimes[i] - GetStartTime(i), 0.f);
        doubleIntegralAtStart[i + 1] =
            doubleIntegralAtStart[i] + span * integralAtStart[i] + span * span * segments[i].Evaluate(span);
    }
}

float PolynomialCurve::EvaluateDoubleIntegrated(float t) const {
    const int i = FindSegment(t);
    if (i == segmentCount) return 1;
    const float x = t - GetStartTime(i);
    return doubleIntegralAtStart[i] + x * integralAtStart[i] + x * x * segments[i].Evaluate(x);
}

ValueRange PolynomialCurve::FindMinMaxDoubleIntegrated() const { return SampleDoubleIntegral(*this); }
