#pragma once
#include "Runtime/Math/Matrix4x4.h"

// Transforms arrays of points, or of directions, which ignore the translation. The matrix's last row is not used. The
// destination may be the source. Strides are in bytes.

void TransformPointsStrided3x4(const Matrix4x4f& matrix, const Vector3f* source, size_t sourceStride,
                               Vector3f* destination, size_t destinationStride, int count);
void TransformDirectionsStrided3x3(const Matrix4x4f& matrix, const Vector3f* source, size_t sourceStride,
                                   Vector3f* destination, size_t destinationStride, int count);

inline void TransformPoints3x4(const Matrix4x4f& matrix, const Vector3f* source, Vector3f* destination, int count) {
    TransformPointsStrided3x4(matrix, source, sizeof(Vector3f), destination, sizeof(Vector3f), count);
}
inline void TransformDirections3x3(const Matrix4x4f& matrix, const Vector3f* source, Vector3f* destination, int count) {
    TransformDirectionsStrided3x3(matrix, source, sizeof(Vector3f), destination, sizeof(Vector3f), count);
}
