#pragma once
#include "Runtime/Math/Matrix3x3.h"
#include "Runtime/Math/Quaternion.h"

class Transform;

// A transform's world rotation multiplies the rotations of all ancestors and leaves out their scales. What lies below a
// mirrored ancestor is then drawn turning the opposite way. These functions take the mirroring into account, so that
// bodies, colliders and joints are where they are drawn. Elsewhere they equal the transform's own.

/// Whether a left hand in this transform's frame looks like a right one. Null stands for the world.
bool IsMirrored(const Transform* frame);
/// There, all places are one: a body that wrote its own to the transform would lose it.
bool IsBelowScaleOfZero(const Transform& transform);

// ---- The visible rotation, with which a transform is drawn

Quaternionf GetVisibleRotation(const Transform& transform);
/// The visible rotation that the transform would have with this world rotation.
Quaternionf GetVisibleRotation(const Transform& transform, const Quaternionf& rotation);
/// The world rotation that the transform needs in order to be drawn with the visible one.
Quaternionf GetRotationThatLooksLike(const Transform& transform, const Quaternionf& visibleRotation);
// Below a scale of 0, these two change nothing.
void SetVisiblePose(Transform& transform, const Vector3f& worldPosition, const Quaternionf& visibleRotation);
void SetVisiblePoseQuietly(Transform& transform, const Vector3f& worldPosition, const Quaternionf& visibleRotation);

// ---- In the frame of the visible rotation

/// The world matrix without that rotation and the translation. Returns the transform's ScaleKind.
int GetVisibleScaleMatrix(const Transform& transform, Matrix3x3f& scale);
Vector3f GetVisibleScale(const Transform& transform); // along the frame's axes

// ---- How a character stands and looks

/// The rotation whose y and z axes point where the transform's own are drawn.
Quaternionf GetFacing(const Transform& transform);
Quaternionf GetRotationThatFaces(const Transform& transform, const Quaternionf& facing); // a world rotation
Quaternionf GetHalfTurnToFacing(const Transform& transform); // from the visible rotation, or the identity
