#include "Runtime/Particles/Values/MinMaxIntegral.h"
#include "Runtime/Particles/Values/MinMaxCurve.h"

MinMaxIntegral::MinMaxIntegral(const MinMaxCurve& curve, Order order) : m_Order(order) {
    if (curve.minMaxState == MinMaxCurve::Constant) {
        const OptimizedPolynomialCurve constant = {{{.d = curve.scalar}, {.d = curve.scalar}}};
        m_Limits = Limits<OptimizedPolynomialCurve>{constant, constant};
    } else if (curve.isOptimized) {
        m_Limits = Limits<OptimizedPolynomialCurve>{curve.polyMax, curve.polyMin};
    } else {
        auto& limits = m_Limits.emplace<Limits<PolynomialCurve>>();
        curve.BuildPolynomialCurves(limits.max, limits.min);
    }
    const auto integrate = [&](auto& limits) {
        for (auto* form : {&limits.max, &limits.min}) order == kSingle ? form->Integrate() : form->DoubleIntegrate();
    };
    std::visit(integrate, m_Limits);
}

float MinMaxIntegral::Evaluate(float t, float r) const {
    const auto evaluate = [&](const auto& form) {
        return m_Order == kSingle ? form.EvaluateIntegrated(t) : form.EvaluateDoubleIntegrated(t);
    };
    const auto mix = [&](const auto& limits) { return MixByFraction(evaluate(limits.min), evaluate(limits.max), r); };
    return std::visit(mix, m_Limits);
}

ValueRange MinMaxIntegral::GetRange() const {
    const auto find = [&](const auto& form) {
        return m_Order == kSingle ? form.FindMinMaxIntegrated() : form.FindMinMaxDoubleIntegrated();
    };
    const auto unite = [&](const auto& limits) {
        const ValueRange upper = find(limits.max), lower = find(limits.min);
        return ValueRange{std::min(upper.min, lower.min), std::max(upper.max, lower.max)};
    };
    return std::visit(unite, m_Limits);
}
