#pragma once
#include "Runtime/Particles/Values/Cubic.h"

/// A curve over the times 0 to 1 as up to eight cubics, made to be integrated: once, with Integrate or DoubleIntegrate.
struct PolynomialCurve {
    static constexpr int kMaxSegments = 8;

    CubicSegment segments[kMaxSegments];
    float integralAtStart[kMaxSegments] = {};
    float doubleIntegralAtStart[kMaxSegments] = {};
    float endTimes[kMaxSegments] = {};
    int segmentCount = 0;

    static bool IsValidCurve(const AnimationCurve& curve);
    void BuildFromCurve(const AnimationCurve& curve, float scale); // segments beyond kMaxSegments are dropped

    void Integrate();
    float EvaluateIntegrated(float t) const;
    ValueRange FindMinMaxIntegrated() const;

    void DoubleIntegrate();
    float EvaluateDoubleIntegrated(float t) const;
    ValueRange FindMinMaxDoubleIntegrated() const; // estimated from samples

private:
    void GenerateIntegrationCache();
    float GetStartTime(int segment) const { return segment ? endTimes[segment - 1] : 0; }
    int FindSegment(float t) const; // returns segmentCount if t lies beyond the last one
};
