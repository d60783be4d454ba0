#pragma once
#include "Runtime/Math/Geometry/Sphere.h"
#include "Runtime/Math/Matrix4x4.h"
#include <array>

/// The corners of a view frustum: four around its near side, then four around its far side. In clip space, each side
/// goes (-1, -1), (1, -1), (1, 1), (-1, 1).
using FrustumPoints = std::array<Vector3f, 8>;

FrustumPoints GetFrustumPoints(const Matrix4x4f& inverseViewProjection);
/// The part between two depths, given as fractions of the way from the near to the far side.
FrustumPoints GetFrustumSlicePoints(const FrustumPoints& frustum, float near, float far);
Sphere CalculateFrustumBoundingSphere(const FrustumPoints& frustum);

/// The sphere through four points. It isn't finite if they lie in one plane.
Sphere CalculateSphereFrom4Points(const Vector3f& a, const Vector3f& b, const Vector3f& c, const Vector3f& d);

/// The pyramid around a spot light's cone: the tip, then the four corners of the base. The light shines along its z
/// axis; `cotangent` is that of half the cone's angle.
std::array<Vector3f, 5> GetSpotLightPyramidPoints(const Matrix4x4f& light, float range, float cotangent);
