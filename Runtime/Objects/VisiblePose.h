#pragma once
#include "Runtime/Math/Quaternion.h"
#include "Runtime/Math/Vector2.h"

class Transform;

// A transform's world rotation multiplies the rotations of all ancestors and leaves out their scales. What lies below a
// mirrored ancestor is then drawn turning the opposite way. These functions take the mirroring into account, so that
// bodies, colliders and joints are where they are drawn. Elsewhere they equal the transform's own.

int CountMirroredAncestors(const Transform& transform); // below an odd number, angles run clockwise
Quaternionf GetVisibleRotation(const Transform& transform);
Vector3f GetVisibleScale(const Transform& transform);                              // along the axes of that rotation
Vector2f GetVisibleDirection(const Transform& transform, Vector2f localDirection); // in that rotation's frame
/// The world rotation that the transform needs in order to be drawn with the visible one.
Quaternionf GetRotationThatLooksLike(const Transform& transform, const Quaternionf& visibleRotation);
void SetVisiblePose(Transform& transform, const Vector3f& worldPosition, const Quaternionf& visibleRotation);
