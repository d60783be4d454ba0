#pragma once
#include "Runtime/Particles/Values/OptimizedPolynomialCurve.h"
#include "Runtime/Particles/Values/PolynomialCurve.h"
#include <variant>

struct MinMaxCurve;

/// The single or double integral of a MinMaxCurve from time 0 on, in closed form. Made once for a loop over particles.
class MinMaxIntegral {
public:
    enum Order { kSingle, kDouble };
    MinMaxIntegral(const MinMaxCurve& curve, Order order);

    float Evaluate(float t, float r) const;
    ValueRange GetRange() const; // up to time 1, for any r

private:
    template <class Form> struct Limits { Form max, min; };

    Order m_Order;
    std::variant<Limits<OptimizedPolynomialCurve>, Limits<PolynomialCurve>> m_Limits;
};
