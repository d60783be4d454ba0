#pragma once
#include "Runtime/Math/Matrix3x3.h"

// Angles are in radians. Euler angles turn about z first, then x, then y.

Quaternionf MatrixToQuaternion(const Matrix3x3f& rotation);
Quaternionf EulerToQuaternion(const Vector3f& angles);

/// From 0 up to a whole turn. False where x is a quarter turn up or down: then y and z turn about one axis, and z is 0.
bool MatrixToEuler(const Matrix3x3f& rotation, Vector3f& angles);
Vector3f QuaternionToEuler(const Quaternionf& rotation);

/// Turns z towards view and y as far towards up as that allows. False when view has no length or up lies along it: the
/// matrix is then the identity, or is left as it was when up lies only almost along it; so is the quaternion, always.
bool LookRotationToMatrix(const Vector3f& view, const Vector3f& up, Matrix3x3f& out);
bool LookRotationToQuaternion(const Vector3f& view, const Vector3f& up, Quaternionf& out);

/// Along the shorter arc. t is not clamped.
Quaternionf Slerp(const Quaternionf& a, Quaternionf b, float t);
float AngularDistance(const Quaternionf& a, const Quaternionf& b);

/// Makes both unit vectors and turns b away from a to a right angle. Vectors without a length, or a b along a, are
/// replaced.
void OrthoNormalize(Vector3f& a, Vector3f& b);
Vector3f OrthoNormalVector(const Vector3f& unit); // some unit vector at a right angle

/// For vectors of any length, from tiny to huge. Without a length: (0, 1, 0) and an inverse length of 0.
Vector3f NormalizeRobust(const Vector3f& v, float& inverseLength);
