#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Objects/Transform.h"

static bool MirrorsPlane(const Vector3f& scale) { return (scale.x < 0) != (scale.y < 0); }

int CountMirroredAncestors(const Transform& transform) {
    int count = 0;
    for (const Transform* ancestor = transform.GetParent(); ancestor; ancestor = ancestor->GetParent())
        count += MirrorsPlane(ancestor->GetLocalScale());
    return count;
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

Quaternionf GetVisibleRotation(const Transform& transform) {
    Quaternionf rotation = transform.GetLocalRotation();
    for (const Transform* ancestor = transform.GetParent(); ancestor; ancestor = ancestor->GetParent())
        rotation = ancestor->GetLocalRotation() * Mirror(rotation, ancestor->GetLocalScale());
    return rotation;
}

Vector3f GetVisibleScale(const Transform& transform) {
    if (!IsBelowMirrored(transform)) return transform.GetLossyScale();
    Matrix3x3f scale;
    QuaternionToMatrix3x3(Conjugate(GetVisibleRotation(transform)), scale);
    scale *= Matrix3x3f(transform.GetLocalToWorldMatrix());
    return {scale.m[0], scale.m[4], scale.m[8]};
}

Vector2f GetVisibleDirection(const Transform& transform, Vector2f localDirection) {
    Vector2f direction = localDirection;
    for (const Transform* ancestor = transform.GetParent(); ancestor; ancestor = ancestor->GetParent())
        if (const Vector3f& scale = ancestor->GetLocalScale(); MirrorsPlane(scale))
            direction = {scale.x < 0 ? -direction.x : direction.x, scale.y < 0 ? -direction.y : direction.y};
    return direction;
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
    transform.SetWorldPositionAndRotation(worldPosition, GetRotationThatLooksLike(transform, visibleRotation));
}
