#pragma once
#include <cmath>

// Linear algebra on the blocks of a body: vectors of its six speeds, and matrices of six by six.
namespace PhysicsKit {

inline void AddScaled(const double vector[6], double scale, double* __restrict sum) {
#pragma GCC unroll 6
    for (int i = 0; i < 6; ++i) sum[i] += vector[i] * scale;
}

inline double Dot(const double a[6], const double b[6]) {
    double sum = 0;
    for (int i = 0; i < 6; ++i) sum += a[i] * b[i];
    return sum;
}

/// Adds the outer product of two vectors, times the stiffness.
inline void AddProduct(const double column[6], const double row[6], double stiffness, double (*__restrict sum)[6]) {
#pragma GCC unroll 6
    for (int i = 0; i < 6; ++i) AddScaled(row, column[i] * stiffness, sum[i]);
}

/// Adds the lower triangle of a vector's outer product with itself, times the stiffness. Its rows are filled up to an
/// even length, which compiles to SIMD instructions.
inline void AddSquare(const double vector[6], double stiffness, double (*__restrict sum)[6]) {
#pragma GCC unroll 6
    for (int i = 0; i < 6; ++i) {
        const double weight = vector[i] * stiffness;
#pragma GCC unroll 6
        for (int j = 0; j <= (i | 1); ++j) sum[i][j] += weight * vector[j];
    }
}

/// Cholesky decomposition, in place: leaves the factor L in the lower triangle. Its diagonal holds reciprocals, since
/// divisions are slow.
inline void Factorize(double (&matrix)[6][6]) {
#pragma GCC unroll 6
    for (int j = 0; j < 6; ++j) {
        matrix[j][j] = 1 / std::sqrt(matrix[j][j]);
#pragma GCC unroll 6
        for (int i = j + 1; i < 6; ++i) {
            matrix[i][j] *= matrix[j][j];
#pragma GCC unroll 6
            for (int k = j + 1; k <= i; ++k) matrix[i][k] -= matrix[i][j] * matrix[k][j];
        }
    }
}

/// Solves L x = b, in place.
inline void SubstituteForwards(const double (&factor)[6][6], double (&values)[6]) {
#pragma GCC unroll 6
    for (int k = 0; k < 6; ++k) {
        values[k] *= factor[k][k];
#pragma GCC unroll 6
        for (int i = k + 1; i < 6; ++i) values[i] -= factor[i][k] * values[k];
    }
}

/// Solves L X = B for six right-hand sides at once, in place.
inline void SubstituteForwards(const double (&factor)[6][6], double (&columns)[6][6]) {
#pragma GCC unroll 6
    for (int k = 0; k < 6; ++k) {
        for (double& value : columns[k]) value *= factor[k][k];
#pragma GCC unroll 6
        for (int i = k + 1; i < 6; ++i) AddScaled(columns[k], -factor[i][k], columns[i]);
    }
}

/// Solves transpose(L) x = b, in place.
inline void SubstituteBackwards(const double (&factor)[6][6], double (&values)[6]) {
#pragma GCC unroll 6
    for (int k = 5; k >= 0; --k) {
        values[k] *= factor[k][k];
#pragma GCC unroll 6
        for (int i = 0; i < k; ++i) values[i] -= factor[k][i] * values[k];
    }
}

} // namespace PhysicsKit
