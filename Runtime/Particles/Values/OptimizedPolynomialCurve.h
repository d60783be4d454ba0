#pragma once
#include "Runtime/Particles/Values/Cubic.h"

/// A curve of up to three keys from time 0 to 1, as two cubics: evaluating it searches nothing and writes nothing.
/// Integrate and DoubleIntegrate replace the curve by its integral or double integral, which only the functions named
/// after it can evaluate.
struct OptimizedPolynomialCurve {
    CubicSegment segments[2];
    float split = 1;           // where the first segment ends
    float integralAtSplit = 0; // set by DoubleIntegrate

    static bool IsOptimizable(const AnimationCurve& curve);
    bool BuildFromCurve(const AnimationCurve& curve, float scale); // false, without a change, if not optimizable

    float Evaluate(float t) const { // without a branch: particles come in no order of age
        const bool isSecond = t > split;
        return segments[isSecond].Evaluate(t - split * float(isSecond));
    }

    void Integrate();
    float EvaluateIntegrated(float t) const;
    ValueRange FindMinMaxIntegrated() const;

    void DoubleIntegrate();
    float EvaluateDoubleIntegrated(float t) const;
    ValueRange FindMinMaxDoubleIntegrated() const; // estimated from samples
};
