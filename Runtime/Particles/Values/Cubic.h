#pragma once
#include "Runtime/Math/AnimationCurve.h"
#include "Runtime/Math/PolynomialRoots.h"

/// A closed range of values.
struct ValueRange {
    float min = 0, max = 0;

    void Include(float value) {
        min = std::min(min, value);
        max = std::max(max, value);
    }
    bool operator==(const ValueRange&) const = default;
};

/// a x³ + b x² + c x + d: one segment of a curve, with x measured from the segment's start.
struct CubicSegment {
    float a = 0, b = 0, c = 0, d = 0;

    static CubicSegment BetweenKeys(const AnimationCurve& curve, size_t left); // from key `left` to the next one

    float Evaluate(float x) const { return d + x * (c + x * (b + x * a)); }
    CubicSegment Scaled(float scale) const { return {a * scale, b * scale, c * scale, d * scale}; }
    /// The integral from 0 to x is x times the first; the double integral is x² times the second.
    CubicSegment Integrated() const { return {a / 4, b / 3, c / 2, d}; }
    CubicSegment DoubleIntegrated() const { return {a / 20, b / 12, c / 6, d / 2}; }
};

/// Widens the range by all values between the curve's first and last key, overshoots included.
void ExpandRangeByCurve(ValueRange& range, const AnimationCurve& curve);
