#pragma once
#include "Runtime/Particles/Values/OptimizedPolynomialCurve.h"
#include "Runtime/Particles/Values/ParticleMath.h"

struct PolynomialCurve;

/// A number that may vary over a time t and between particles, by a random fraction r; both run from 0 to 1.
/// Evaluating writes nothing, so jobs may share one. A loop over particles lets it choose the fastest form once:
///
///     curve.Specialize([&](auto evaluate) {
///         for (size_t i = first; i < end; ++i) sizes[i] *= evaluate(particles.GetAge(i), GetFraction(i));
///     });
///
/// A form that ignores t or r costs nothing for them either: the compiler drops what computes them.
struct MinMaxCurve {
    static constexpr const char* kTypeName = "MinMaxCurve";
    enum MinMaxState : int16_t {
        Constant,    // the scalar
        SingleCurve, // maxCurve times the scalar
        RandomBetweenTwoCurves,
        RandomBetweenTwoConstants, // the first key of each curve times the scalar
    };

    OptimizedPolynomialCurve polyMax, polyMin; // with the scalar folded in
    float scalar = 1;
    MinMaxState minMaxState = Constant;
    bool isOptimized = false; // both curves fit their polynomial forms
    AnimationCurve maxCurve, minCurve;

    MinMaxCurve();

    bool BuildCurves(float scale); // fills the polynomial forms; returns false if the curves don't fit
    void Rebuild() { isOptimized = BuildCurves(scalar); } // call it after changing any field
    void ClampScalar(float lowest, float highest = MinMaxAABB::kInfinity) {
        scalar = ClampOrLowest(scalar, lowest, highest);
    }
    bool IsRandom() const { return minMaxState == RandomBetweenTwoCurves || minMaxState == RandomBetweenTwoConstants; }

    float Evaluate(float t, float r) const {
        if (minMaxState == Constant) return scalar;
        if (minMaxState == RandomBetweenTwoConstants) return EvaluateConstants(r);
        return isOptimized ? EvaluatePolynomials(t, r) : EvaluateKeys(t, r);
    }
    template <class Loop> void Specialize(Loop loop) const {
        if (minMaxState != RandomBetweenTwoConstants) return SpecializeOnPolynomials(loop);
        loop([low = EvaluateConstants(0), high = EvaluateConstants(1)](float, float r) {
            return MixByFraction(low, high, r);
        });
    }

    // Like Evaluate and Specialize, but two random constants are read from the polynomial forms at t if those exist.
    float EvaluateOnPolynomials(float t, float r) const {
        return isOptimized && minMaxState != Constant ? EvaluatePolynomials(t, r) : Evaluate(t, r);
    }
    template <class Loop> void SpecializeOnPolynomials(Loop loop) const {
        if (minMaxState == Constant)
            loop([value = scalar](float, float) { return value; });
        else if (!isOptimized)
            loop([this](float t, float r) { return Evaluate(t, r); });
        else if (IsRandom())
            loop([this](float t, float r) { return EvaluatePolynomials(t, r); });
        else
            loop([curve = polyMax](float t, float) { return curve.Evaluate(t); });
    }

    // For bounds and the closed form. Integrals run from time 0 to 1.
    ValueRange GetScalarRange() const; // with a negative scalar, min is the greater one
    ValueRange GetIntegralRange() const;
    ValueRange GetDoubleIntegralRange() const;
    bool AreCurvesPolynomial() const;
    void BuildPolynomialCurves(PolynomialCurve& max, PolynomialCurve& min) const;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(scalar, "scalar");
        transfer.Transfer(maxCurve, "maxCurve");
        transfer.Transfer(minCurve, "minCurve");
        transfer.Transfer(minMaxState, "minMaxState");
        transfer.Align();
        if (transfer.IsReading()) Rebuild();
    }

private:
    const AnimationCurve& GetLowerCurve() const { return IsRandom() ? minCurve : maxCurve; }
    float EvaluatePolynomials(float t, float r) const {
        return IsRandom() ? MixByFraction(polyMin.Evaluate(t), polyMax.Evaluate(t), r) : polyMax.Evaluate(t);
    }
    float EvaluateConstants(float r) const;
    float EvaluateKeys(float t, float r) const;
};
