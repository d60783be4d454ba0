#include "Runtime/Math/VectorArrays.h"

template <class T> static T* Step(T* from, size_t bytes) {
    return reinterpret_cast<T*>(reinterpret_cast<uintptr_t>(from) + bytes);
}

void TransformPointsStrided3x4(const Matrix4x4f& matrix, const Vector3f* source, size_t sourceStride,
                               Vector3f* destination, size_t destinationStride, int count) {
    const Matrix4x4f m = matrix; // a copy, which the stores can't alias
    for (; count > 0; --count, source = Step(source, sourceStride), destination = Step(destination, destinationStride))
        *destination = m.TransformPoint(*source);
}

void TransformDirectionsStrided3x3(const Matrix4x4f& matrix, const Vector3f* source, size_t sourceStride,
                                   Vector3f* destination, size_t destinationStride, int count) {
    Matrix4x4f turn = matrix;
    turn.m[12] = turn.m[13] = turn.m[14] = 0;
    TransformPointsStrided3x4(turn, source, sourceStride, destination, destinationStride, count);
}
