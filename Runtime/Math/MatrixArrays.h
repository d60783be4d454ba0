#pragma once
#include "Runtime/Math/Matrix4x4.h"

/// out[i] := a[i] x b[i]. out may be a or b.
void MultiplyMatrixArray(const Matrix4x4f* a, const Matrix4x4f* b, Matrix4x4f* out, size_t count);

/// out[i] := base x a[i] x b[i], as for the matrices that skin a mesh. out may be a or b.
void MultiplyMatrixArrayWithBase(const Matrix4x4f& base, const Matrix4x4f* a, const Matrix4x4f* b, Matrix4x4f* out,
                                 size_t count);
