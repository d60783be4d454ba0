#include "Runtime/Math/PolynomialRoots.h"
#include <algorithm>
#include <cassert>
#include <cmath>

PolynomialRoots SolveQuadratic(float a, float b, float c) {
    constexpr float kVanishing = 1e-5f;
    if (std::abs(a) < kVanishing) return std::abs(b) > kVanishing ? PolynomialRoots{{-c / b}, 1} : PolynomialRoots{};
    const float discriminant = b * b - 4 * a * c;
    if (discriminant < 0) return {};
    const float root = std::sqrt(discriminant);
    return {{(-b + root) / (2 * a), (-b - root) / (2 * a)}, 2};
}

double FindOneCubicRoot(double a, double b, double c, double d) {
    assert(a != 0);
    const double p = b / (3 * a), q = c / (3 * a) - p * p, r = d / a / 2 + p * p * p - c / a * p / 2;
    const double h = q * q * q;
    if (h + r * r < 0) { // three real roots: the trigonometric form
        const double modulus = std::sqrt(-h), k = std::cbrt(modulus);
        return (k - q / k) * std::cos(std::acos(std::clamp(-r / modulus, -1.0, 1.0)) / 3) - p;
    }
    // Both signs of the square root lead to the same result. This one avoids cancellation, which could leave 0 / 0.
    const double k = std::cbrt(-r - std::copysign(std::sqrt(h + r * r), r));
    return k == 0 ? -p : k - q / k - p;
}

PolynomialRoots SolveCubic(float a, float b, float c, float d) {
    constexpr float kVanishing = 1e-4f;
    if (std::abs(a) < kVanishing) return SolveQuadratic(b, c, d);
    const auto first = float(FindOneCubicRoot(a, b, c, d));
    const PolynomialRoots others = SolveQuadratic(a, first * a + b, first * b + c + first * first * a);
    return {{first, others.values[0], others.values[1]}, 1 + others.count};
}
