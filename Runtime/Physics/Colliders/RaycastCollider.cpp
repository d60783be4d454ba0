#include "Runtime/Physics/Colliders/RaycastCollider.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void RaycastCollider::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Align();
    transfer.Transfer(m_Center, "m_Center");
    transfer.Transfer(m_Length, "m_Length");
}
IMPLEMENT_TRANSFER(RaycastCollider)

void RaycastCollider::ResetToDefaults() {
    m_Length = 1;
    m_Center = {};
}

void RaycastCollider::ResetFromContext() {
    AABB bounds;
    if (!GetLocalBounds(bounds)) bounds = {{}, {1, 1, 1}};
    SetLength(bounds.extent.y);
    SetCenter(bounds.center);
}

void RaycastCollider::AwakeAfterLoad(AwakeMode mode) {
    TransformChanged(kScaleChanged); // applies the loaded fields to an existing shape
    Super::AwakeAfterLoad(mode);
}

void RaycastCollider::SetLength(float length) {
    m_Length = length;
    TransformChanged(kScaleChanged);
}

void RaycastCollider::SetCenter(const Vector3f& center) {
    m_Center = center;
    TransformChanged(kPositionChanged | kRotationChanged);
}

float RaycastCollider::GetGlobalLength() const {
    return std::max(std::abs(m_Length * GetVisibleScale(GetTransform()).y), kMinSize);
}

PhysicsKit::Geometry RaycastCollider::GetScaledGeometry() const {
    constexpr float kTriggerRadius = 0.05f;
    return PhysicsKit::CapsuleGeometry{m_IsTrigger ? kTriggerRadius : kMinSize, GetGlobalLength(), true};
}

// The kit casts a swept capsule along +y, and this ray points down.
Collider::ShapeOffset RaycastCollider::GetShapeOffset() const {
    constexpr Quaternionf kHalfTurnAboutX{1, 0, 0, 0};
    return {m_Center - Vector3f{0, m_Length / 2, 0}, kHalfTurnAboutX};
}

void RaycastCollider::Create(const Rigidbody* ignoredBody) {
    Cleanup();
    FinalizeCreate(GetScaledGeometry(), ignoredBody);
}

void RaycastCollider::TransformChanged(int changes) {
    SetShapePoseFromTransform();
    if (m_Shape && changes & kScaleChanged) ScaleChanged();
}
