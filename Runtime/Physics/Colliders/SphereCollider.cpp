#include "Runtime/Physics/Colliders/SphereCollider.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void SphereCollider::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Align();
    transfer.Transfer(m_Radius, "m_Radius", kBasicField);
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_TRANSFER(SphereCollider)

static float Largest(const Vector3f& v) { return std::max({v.x, v.y, v.z}); }

void SphereCollider::ResetToDefaults() {
    m_Radius = kDefaultRadius;
    m_Center = {};
}

void SphereCollider::ResetFromContext() {
    AABB bounds;
    if (!GetLocalBounds(bounds)) bounds = {{}, {kDefaultRadius, kDefaultRadius, kDefaultRadius}};
    SetRadius(Largest(bounds.extent));
    SetCenter(bounds.center);
}

void SphereCollider::SetRadius(float radius) {
    m_Radius = radius;
    Resize();
}

float SphereCollider::GetGlobalRadius() const {
    return std::max(std::abs(m_Radius * Largest(Abs(GetVisibleScale(GetTransform())))), kMinSize);
}

PhysicsKit::CCDSkeleton SphereCollider::CreateConvexMeshOfShape(float scale) const {
    const float r = GetGlobalRadius() * scale;
    return {6, {{{0, -r, 0}, {-r, 0, 0}, {0, 0, -r}, {r, 0, 0}, {0, 0, r}, {0, r, 0}}}};
}
