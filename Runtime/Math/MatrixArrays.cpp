#include "Runtime/Math/MatrixArrays.h"

void MultiplyMatrixArray(const Matrix4x4f* a, const Matrix4x4f* b, Matrix4x4f* out, size_t count) {
    for (size_t i = 0; i < count; ++i) MultiplyMatrices4x4(a[i], b[i], out[i]);
}

void MultiplyMatrixArrayWithBase(const Matrix4x4f& base, const Matrix4x4f* a, const Matrix4x4f* b, Matrix4x4f* out,
                                 size_t count) {
    const Matrix4x4f fixed = base; // a copy, since base may lie in `out`
    for (size_t i = 0; i < count; ++i) MultiplyMatrices4x4(fixed * a[i], b[i], out[i]);
}
