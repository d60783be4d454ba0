#pragma once

struct PolynomialRoots {
    float values[3] = {};
    int count = 0;

    const float* begin() const { return values; }
    const float* end() const { return values + count; }
};

/// The real roots of a x² + b x + c. Of two roots, the first is the one where the polynomial rises.
PolynomialRoots SolveQuadratic(float a, float b, float c);

/// The real roots of a x³ + b x² + c x + d, by Cardano's method. Leading coefficients near 0 lower the degree.
PolynomialRoots SolveCubic(float a, float b, float c, float d);

/// The only real root of a x³ + b x² + c x + d, or the largest of three. a must not be 0.
double FindOneCubicRoot(double a, double b, double c, double d);
