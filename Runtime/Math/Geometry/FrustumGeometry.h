#pragma once
#include "Runtime/Math/Geometry/Sphere.h"
#include "Runtime/Math/Matrix4x4.h"
#include <array>

/// Around the near side of a view volume, then around the far side. In clip space (-1, -1), (1, -1), (1, 1), (-1, 1).
using FrustumPoints = std::array<Vector3f, 8>;

FrustumPoints GetFrustumPoints(const Matrix4x4f& inverseViewProjection);
/// The part between two depths, given as fractions of the way from the near to the far side.
FrustumPoints GetFrustumSlicePoints(const FrustumPoints& frustum, float near, float far);
Sphere CalculateFrustumBoundingSphere(const FrustumPoints& frustum);

/// Through all four. Not finite when they lie in one plane.
Sphere CalculateSphereFrom4Points(const Vector3f& a, const Vector3f& b, const Vector3f& c, const Vector3f& d);

/// The tip, then the four corners of the base. The light shines along its z axis; cotangent is that of half its angle.
std::array<Vector3f, 5> GetSpotLightPyramidPoints(const Matrix4x4f& light, float range, float cotangent);
