#pragma once
#include "Runtime/Math/Matrix3x3.h"

// Angles are in radians. Euler angles rotate about z first, then x, then y.

Quaternionf MatrixToQuaternion(const Matrix3x3f& rotation);
Quaternionf EulerToQuaternion(const Vector3f& angles);

/// The angles lie between 0 and a whole turn. Returns false in gimbal lock, where x is a quarter turn up or down and y
/// and z rotate about the same axis: z is then 0.
bool MatrixToEuler(const Matrix3x3f& rotation, Vector3f& angles);
Vector3f QuaternionToEuler(const Quaternionf& rotation);

/// The rotation that turns z towards `view`, and y as far towards `up` as possible. Returns false if `view` has no
/// length or `up` is parallel to it: the matrix is then the identity, the quaternion unchanged. If `up` is only almost
/// parallel, both are unchanged.
bool LookRotationToMatrix(const Vector3f& view, const Vector3f& up, Matrix3x3f& out);
bool LookRotationToQuaternion(const Vector3f& view, const Vector3f& up, Quaternionf& out);

/// Spherical interpolation along the shorter arc. t is not clamped.
Quaternionf Slerp(const Quaternionf& a, Quaternionf b, float t);
float AngularDistance(const Quaternionf& a, const Quaternionf& b);

/// Normalises a, and makes b a unit vector perpendicular to it. Vectors without a length, or a b parallel to a, are
/// replaced by arbitrary ones.
void OrthoNormalize(Vector3f& a, Vector3f& b);
Vector3f OrthoNormalVector(const Vector3f& unit); // some perpendicular unit vector

/// Normalises vectors of any length, from tiny to huge. Without a length, the result is (0, 1, 0) and inverseLength 0.
Vector3f NormalizeRobust(const Vector3f& v, float& inverseLength);
