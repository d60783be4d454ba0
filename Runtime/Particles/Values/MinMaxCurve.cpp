#include "Runtime/Particles/Values/MinMaxCurve.h"
#include "Runtime/Particles/Values/MinMaxIntegral.h"

MinMaxCurve::MinMaxCurve() {
    maxCurve.ChangeKeys() = {{0, 1}, {1, 1}};
    minCurve.ChangeKeys() = {{0, 0}, {1, 0}};
    polyMax.BuildFromCurve(maxCurve, 1);
    polyMin.BuildFromCurve(minCurve, 1);
}

bool MinMaxCurve::BuildCurves(float scale) {
    return polyMax.BuildFromCurve(maxCurve, scale) && polyMin.BuildFromCurve(GetLowerCurve(), scale);
}

static float GetFirstValue(const AnimationCurve& curve) {
    return curve.GetKeys().empty() ? 0 : curve.GetKeys().front().value;
}

float MinMaxCurve::EvaluateConstants(float r) const {
    return MixByFraction(GetFirstValue(minCurve) * scalar, GetFirstValue(maxCurve) * scalar, r);
}

// A curve's cache would miss on nearly every particle, and would tie the curve to one thread.
float MinMaxCurve::EvaluateKeys(float t, float r) const {
    const float upper = maxCurve.EvaluateWithoutCache(t) * scalar;
    return IsRandom() ? MixByFraction(minCurve.EvaluateWithoutCache(t) * scalar, upper, r) : upper;
}

ValueRange MinMaxCurve::GetScalarRange() const {
    if (minMaxState == Constant) return {scalar, scalar};
    ValueRange range = {MinMaxAABB::kInfinity, -MinMaxAABB::kInfinity};
    for (const AnimationCurve* curve : {&maxCurve, &GetLowerCurve()}) {
        if (curve->GetKeys().empty()) range.Include(0); // an empty curve evaluates to 0
        ExpandRangeByCurve(range, *curve);
    }
    return {range.min * scalar, range.max * scalar};
}

ValueRange MinMaxCurve::GetIntegralRange() const { return MinMaxIntegral(*this, MinMaxIntegral::kSingle).GetRange(); }

ValueRange MinMaxCurve::GetDoubleIntegralRange() const {
    return MinMaxIntegral(*this, MinMaxIntegral::kDouble).GetRange();
}

bool MinMaxCurve::AreCurvesPolynomial() const {
    return minMaxState == Constant ||
           (PolynomialCurve::IsValidCurve(maxCurve) && PolynomialCurve::IsValidCurve(GetLowerCurve()));
}

void MinMaxCurve::BuildPolynomialCurves(PolynomialCurve& max, PolynomialCurve& min) const {
    max.BuildFromCurve(maxCurve, scalar);
    min.BuildFromCurve(GetLowerCurve(), scalar);
}
