#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Math/Geometry/FrustumGeometry.h"
#include "Runtime/Math/Geometry/Plane.h"

using PointList = TempVector<Vector3f>;

/// Sutherland-Hodgman clipping of a convex polygon against one plane. Appends the part in front of the plane to
/// `clipped`, and the points where edges cross the plane to `crossings` too. Returns false if nothing is in front.
bool ClipPolygonAgainstPlane(std::span<const Vector3f> polygon, const Plane& plane, PointList& clipped,
                             PointList& crossings);

/// Extends the bounds by the parts of the polygons in front of the plane, in normalised device coordinates, and then
/// limits x and y to the screen. `counts` holds each polygon's number of vertices.
void CalculateClippedScreenBounds(std::span<const Vector3f> vertices, std::span<const uint8_t> counts,
                                  const Plane& plane, const Matrix4x4f& viewProjection, MinMaxAABB& bounds);

/// Appends the corners of the frustum's intersection with the box, and for each corner the point where a ray against
/// the light's direction leaves the box. Everything that can cast a shadow into the view lies within their convex hull.
void ClipFrustumToBoxAndExtrude(const FrustumPoints& frustum, const Vector3f& direction, const MinMaxAABB& box,
                                PointList& out);
