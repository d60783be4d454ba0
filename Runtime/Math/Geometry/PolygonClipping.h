#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/FrustumGeometry.h"
#include "Runtime/Math/Geometry/Plane.h"

using PointList = TempVector<Vector3f>;

/// Appends the part of a convex polygon in front of the plane to clipped, and the points where its edges cross the
/// plane to crossings too. False when nothing is in front.
bool ClipPolygonAgainstPlane(std::span<const Vector3f> polygon, const Plane& plane, PointList& clipped,
                             PointList& crossings);

/// Grows the bounds by what is left of the polygons in front of the plane, in normalised device coordinates; x and y
/// end within the screen. The counts say how many of the vertices each polygon has.
void CalculateClippedScreenBounds(std::span<const Vector3f> vertices, std::span<const uint8_t> counts,
                                  const Plane& plane, const Matrix4x4f& viewProjection, MinMaxAABB& bounds);

/// Appends the corners of what frustum and box share, and for each the point where the way back along the direction
/// leaves the box. What casts shadows into the view, with light shining along the direction, is among these points.
void ClipFrustumToBoxAndExtrude(const FrustumPoints& frustum, const Vector3f& direction, const MinMaxAABB& box,
                                PointList& out);
