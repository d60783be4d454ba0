#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Objects/Transform.h"

bool IsMirrored(const Transform* frame) {
    Matrix4x4f toWorld;
    return frame && frame->GetLocalToWorldMatrixCached(toWorld) & kMirrored;
}

bool IsBelowScaleOfZero(const Transform& transform) {
    constexpr float kSmallestScale = 1e-5f; // not in z, as flat games may scale x and y alone
    for (const Transform* ancestor = transform.GetParent(); ancestor; ancestor = ancestor->GetParent())
        if (const Vector3f& scale = ancestor->GetLocalScale();
            std::abs(scale.x) < kSmallestScale || std::abs(scale.y) < kSmallestScale)
            return true;
    return false;
}

static bool IsBelowMirrored(const Transform& transform) {
    for (const Transform* ancestor = transform.GetParent(); ancestor; ancestor = ancestor->GetParent())
        if (const Vector3f& scale = ancestor->GetLocalScale(); scale.x < 0 || scale.y < 0 || scale.z < 0) return true;
    return false;
}

/// The rotation that looks the same from outside a mirrored parent as this one does inside. A turn is reversed if one
/// axis of its plane is mirrored, and stays as it is if both are.
static Quaternionf Mirror(const Quaternionf& rotation, const Vector3f& scale) {
    const bool x = scale.x < 0, y = scale.y < 0, z = scale.z < 0;
    return {y != z ? -rotation.x : rotation.x, x != z ? -rotation.y : rotation.y, x != y ? -rotation.z : rotation.z,
            rotation.w};
}

static Quaternionf SeeFromOutside(const Transform& transform, const Quaternionf& localRotation) {
    Quaternionf rotation = localRotation;
    for (const Transform* ancestor = transform.GetParent(); ancestor; ancestor = ancestor->GetParent())
        rotation = ancestor->GetLocalRotation() * Mirror(rotation, ancestor->GetLocalScale());
    return rotation;
}

Quaternionf GetVisibleRotation(const Transform& transform) {
    return SeeFromOutside(transform, transform.GetLocalRotation());
}

Quaternionf GetVisibleRotation(const Transform& transform, const Quaternionf& rotation) {
    if (!IsBelowMirrored(transform)) return rotation;
    return SeeFromOutside(transform, Conjugate(transform.GetParent()->GetRotation()) * rotation);
}

Quaternionf GetRotationThatLooksLike(const Transform& transform, const Quaternionf& visibleRotation) {
    if (!IsBelowMirrored(transform)) return visibleRotation;
    const Transform& parent = *transform.GetParent();
    Quaternionf local = Conjugate(GetVisibleRotation(parent)) * visibleRotation;
    for (const Transform* ancestor = &parent; ancestor; ancestor = ancestor->GetParent())
        local = Mirror(local, ancestor->GetLocalScale());
    return parent.GetRotation() * local;
}

void SetVisiblePose(Transform& transform, const Vector3f& worldPosition, const Quaternionf& visibleRotation) {
    if (IsBelowScaleOfZero(transform)) return;
    transform.SetWorldPositionAndRotation(worldPosition, GetRotationThatLooksLike(transform, visibleRotation));
}

void SetVisiblePoseQuietly(Transform& transform, const Vector3f& worldPosition, const Quaternionf& visibleRotation) {
    if (IsBelowScaleOfZero(transform)) return;
    transform.SetWorldPositionAndRotationQuietly(worldPosition, GetRotationThatLooksLike(transform, visibleRotation));
}

int GetVisibleScaleMatrix(const Transform& transform, Matrix3x3f& scale) {
    const int kind = transform.GetWorldScaleOnlyMatrix(scale);
    if (IsBelowMirrored(transform)) {
        QuaternionToMatrix3x3(Conjugate(GetVisibleRotation(transform)), scale);
        scale *= Matrix3x3f(transform.GetLocalToWorldMatrix());
    }
    return kind;
}

Vector3f GetVisibleScale(const Transform& transform) {
    Matrix3x3f scale;
    GetVisibleScaleMatrix(transform, scale);
    return {scale.m[0], scale.m[4], scale.m[8]};
}

/// For each of the transform's axes, 1 or -1 if it is drawn pointing the opposite way.
static Vector3f GetVisibleSigns(const Transform& transform) {
    Vector3f signs{1, 1, 1};
    for (const Transform* ancestor = transform.GetParent(); ancestor; ancestor = ancestor->GetParent())
        for (int axis = 0; axis < 3; ++axis)
            if (ancestor->GetLocalScale()[axis] < 0) signs[axis] = -signs[axis];
    return signs;
}

Quaternionf GetHalfTurnToFacing(const Transform& transform) {
    const Vector3f signs = GetVisibleSigns(transform);
    if (signs.y < 0) return signs.z < 0 ? Quaternionf{1, 0, 0, 0} : Quaternionf{0, 0, 1, 0};
    return signs.z < 0 ? Quaternionf{0, 1, 0, 0} : Quaternionf();
}

Quaternionf GetFacing(const Transform& transform) {
    return GetVisibleRotation(transform) * GetHalfTurnToFacing(transform);
}

Quaternionf GetRotationThatFaces(const Transform& transform, const Quaternionf& facing) {
    return GetRotationThatLooksLike(transform, facing * Conjugate(GetHalfTurnToFacing(transform)));
}
