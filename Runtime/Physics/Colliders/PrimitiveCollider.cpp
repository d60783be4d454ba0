#include "Runtime/Physics/Colliders/PrimitiveCollider.h"
#include "Runtime/Objects/Transform.h"

void PrimitiveCollider::SetCenter(const Vector3f& center) {
    m_Center = center;
    TransformChanged(kPositionChanged | kRotationChanged | kForcedBySetter);
}

void PrimitiveCollider::Create(const Rigidbody* ignoredBody) {
    Cleanup();
    FinalizeCreate(GetScaledGeometry(), ignoredBody);
}

void PrimitiveCollider::TransformChanged(int changes) {
    Collider::TransformChanged(changes);
    FollowTransform(changes);
}

void PrimitiveCollider::AwakeAfterLoad(AwakeMode mode) {
    FollowTransform(kScaleChanged); // applies the loaded fields to an existing shape
    Collider::AwakeAfterLoad(mode);
}

void PrimitiveCollider::ScaleChanged() {
    m_Shape->SetGeometry(GetScaledGeometry());
    UpdateCCDSkeleton();
}

void PrimitiveCollider::Resize() {
    if (m_Shape) Resize(GetScaledGeometry());
}

void PrimitiveCollider::Resize(const PhysicsKit::Geometry& geometry) {
    m_Shape->SetGeometry(geometry);
    UpdateCCDSkeleton();
    UpdateAttachedRigidbodyMass();
}
