#pragma once
#include "Runtime/Interpolation/BodyFlight.h"
#include "Runtime/Objects/Transform.h"

// Local poses, in which kinematic bodies glide between two steps.

inline BodyPose GetLocalPose(const Transform& transform) {
    return {transform.GetLocalPosition(), transform.GetLocalRotation()};
}

/// Does nothing for null.
inline void ShowLocalPose(Transform& transform, const std::optional<BodyPose>& pose) {
    if (!pose) return;
    transform.SetLocalPositionIfChanged(pose->position);
    transform.SetLocalRotationIfChanged(pose->rotation);
    transform.FlushPendingChanges();
}
