#include "Runtime/Physics/Colliders/BoxCollider.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void BoxCollider::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Align();
    transfer.Transfer(m_Size, "m_Size", kBasicField);
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_TRANSFER(BoxCollider)

void BoxCollider::ResetToDefaults() {
    m_Size = {1, 1, 1};
    m_Center = {};
}

void BoxCollider::ResetFromContext() {
    AABB bounds;
    if (!GetLocalBounds(bounds)) bounds = {{}, {0.5f, 0.5f, 0.5f}};
    SetSize(bounds.extent * 2);
    SetCenter(bounds.center);
}

void BoxCollider::SetSize(const Vector3f& size) {
    m_Size = size;
    Resize();
}

Vector3f BoxCollider::GetGlobalExtents() const { return Abs(Scale(m_Size, GetVisibleScale(GetTransform())) * 0.5f); }

PhysicsKit::Geometry BoxCollider::GetScaledGeometry() const {
    return PhysicsKit::BoxGeometry{ToKit(GetGlobalExtents())};
}

PhysicsKit::CCDSkeleton BoxCollider::CreateConvexMeshOfShape(float scale) const {
    const auto [x, y, z] = GetGlobalExtents() * scale;
    return {8, {{{x, -y, -z}, {x, -y, z}, {x, y, -z}, {x, y, z}, {-x, -y, -z}, {-x, -y, z}, {-x, y, -z}, {-x, y, z}}}};
}
