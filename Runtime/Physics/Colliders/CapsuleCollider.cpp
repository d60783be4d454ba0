#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void CapsuleCollider::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Align();
    transfer.Transfer(m_Radius, "m_Radius", kBasicField);
    transfer.Transfer(m_Height, "m_Height", kBasicField);
    transfer.Transfer(m_Direction, "m_Direction");
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_TRANSFER(CapsuleCollider)

void CapsuleCollider::ResetToDefaults() {
    m_Radius = kDefaultRadius;
    m_Height = 1;
    m_Direction = kAlongY;
    m_Center = {};
}

void CapsuleCollider::ResetFromContext() {
    AABB bounds;
    if (!GetLocalBounds(bounds)) bounds = {{}, {kDefaultRadius, kDefaultRadius, kDefaultRadius}};
    SetRadius(std::max(bounds.extent.x, bounds.extent.z));
    SetHeight(bounds.extent.y * 2);
    SetCenter(bounds.center);
}

void CapsuleCollider::SetRadius(float radius) {
    m_Radius = radius;
    if (!m_Shape) return;
    auto capsule = std::get<PhysicsKit::CapsuleGeometry>(m_Shape->GetDesc().geometry);
    capsule.radius = GetGlobalExtents().radius;
    Resize(capsule);
}

void CapsuleCollider::SetHeight(float height) {
    m_Height = height;
    Resize();
}

void CapsuleCollider::SetDirection(int direction) {
    m_Direction = direction;
    TransformChanged(kForcedBySetter);
}

PhysicsKit::CapsuleGeometry CapsuleCollider::GetGlobalExtents() const { return ScaleCapsule(m_Radius, m_Height); }

// The kit's capsules lie along y, so other directions are rotations by a quarter turn.
Collider::ShapeOffset CapsuleCollider::GetShapeOffset() const {
    constexpr float kHalfRoot2 = 0.70710677f;
    if (m_Direction == kAlongX) return {m_Center, {0, 0, kHalfRoot2, kHalfRoot2}};
    if (m_Direction == kAlongZ) return {m_Center, {kHalfRoot2, 0, 0, kHalfRoot2}};
    return {m_Center, {}};
}

// At each end, a ring of four vertices and a pole.
PhysicsKit::CCDSkeleton CapsuleCollider::CreateConvexMeshOfShape(float scale) const {
    const PhysicsKit::CapsuleGeometry capsule = GetGlobalExtents();
    const float r = capsule.radius * scale;
    const float ring = capsule.height * scale;
    PhysicsKit::CCDSkeleton skeleton;
    for (float side : {-1.0f, 1.0f}) {
        const float y = side * ring;
        for (PhysicsKit::Vec3 vertex :
             {PhysicsKit::Vec3{0, y + side * r, 0}, {-r, y, 0}, {0, y, -r}, {r, y, 0}, {0, y, r}})
            skeleton.vertices[skeleton.vertexCount++] = vertex;
    }
    return skeleton;
}
