#pragma once
#include <cmath>

// Linear algebra on the blocks of a body: vectors of its six speeds, and matrices of six by six.
namespace PhysicsKit {

/// Adds the outer product of two vectors, times the stiffness.
inline void AddProduct(const double column[6], const double row[6], double stiffness, double (*__restrict sum)[6]) {
    for (int i = 0; i < 6; ++i) {
        const double weight = column[i] * stiffness;
        for (int j = 0; j < 6; ++j) sum[i][j] += weight * row[j];
    }
}

/// Adds the lower triangle of a vector's outer product with itself, times the stiffness. Its rows are filled up to an
/// even length, which compiles to SIMD instructions.
inline void AddSquare(const double vector[6], double stiffness, double (*__restrict sum)[6]) {
#pragma GCC unroll 6
    for (int i = 0; i < 6; ++i) {
        const double weight = vector[i] * stiffness;
        for (int j = 0; j <= (i | 1); ++j) sum[i][j] += weight * vector[j];
    }
}

/// Cholesky decomposition, in place: leaves the factor L in the lower triangle.
inline void Factorize(double (&matrix)[6][6]) {
    for (int j = 0; j < 6; ++j) {
        for (int k = 0; k < j; ++k)
            for (int i = j; i < 6; ++i) matrix[i][j] -= matrix[i][k] * matrix[j][k];
        matrix[j][j] = std::sqrt(matrix[j][j]);
        for (int i = j + 1; i < 6; ++i) matrix[i][j] /= matrix[j][j];
    }
}

/// Solves L x = b, in place.
inline void SubstituteForwards(const double factor[6][6], double values[6]) {
    for (int i = 0; i < 6; ++i) {
        for (int k = 0; k < i; ++k) values[i] -= factor[i][k] * values[k];
        values[i] /= factor[i][i];
    }
}

/// Solves transpose(L) x = b, in place.
inline void SubstituteBackwards(const double factor[6][6], double values[6]) {
    for (int i = 6; i-- > 0;) {
        for (int k = i + 1; k < 6; ++k) values[i] -= factor[k][i] * values[k];
        values[i] /= factor[i][i];
    }
}

inline void AddScaled(const double vector[6], double scale, double* __restrict sum) {
    for (int i = 0; i < 6; ++i) sum[i] += vector[i] * scale;
}

} // namespace PhysicsKit
