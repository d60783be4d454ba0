#include "Runtime/Physics2D/Colliders/CircleCollider2D.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics2D/Pose2D.h"
#include "Runtime/Physics2D/SettingRanges.h"
#include "Runtime/Solver2D/Shapes/CircleShape.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void CircleCollider2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Radius, "m_Radius");
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_TRANSFER(CircleCollider2D)

void CircleCollider2D::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Radius = kDefaultRadius;
    m_Center = {};
}

void CircleCollider2D::ResetFromContext() {
    AABB bounds;
    const bool hasBounds = GetBoundsToFit(bounds);
    m_Radius = hasBounds ? std::max(bounds.extent.x, bounds.extent.y) : kDefaultRadius;
    m_Center = hasBounds ? ToPlane(bounds.center) : Vector2f();
    CheckConsistency();
}

void CircleCollider2D::CheckConsistency() {
    Super::CheckConsistency();
    m_Radius = std::clamp(m_Radius, kSmallestSetting2D, kLargestSetting2D);
    if (!Solver2D::IsFiniteVector(m_Center)) m_Center = {};
}

void CircleCollider2D::Create(const Placement& placement) {
    const Vector2f center = placement.Map(m_Center);
    if (!Solver2D::IsFiniteVector(center)) return;
    const Vector3f scale = Abs(GetGameObject()->GetTransform()->GetLossyScale());
    float radius = m_Radius * std::max(scale.x, scale.y);
    ClampSetting2D(radius, kSmallestSetting2D, kLargestSetting2D, kSmallestSetting2D);
    CreateFixture(placement, Solver2D::CircleShape(radius, center));
}
