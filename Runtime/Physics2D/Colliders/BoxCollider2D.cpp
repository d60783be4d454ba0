#include "Runtime/Physics2D/Colliders/BoxCollider2D.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Physics2D/Pose2D.h"
#include "Runtime/Physics2D/SettingRanges.h"
#include "Runtime/Solver2D/Shapes/PolygonShape.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr Vector2f kDefaultSize{1, 1};

template <class Kind> void BoxCollider2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Size, "m_Size");
    transfer.Transfer(m_Center, "m_Center");
}
IMPLEMENT_TRANSFER(BoxCollider2D)

/// A NaN also becomes the smallest size.
static Vector2f MakePositive(Vector2f size) { return Max(Vector2f{kSmallestSetting2D, kSmallestSetting2D}, size); }

void BoxCollider2D::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Size = kDefaultSize;
    m_Center = {};
}

void BoxCollider2D::ResetFromContext() {
    AABB bounds;
    const bool hasBounds = GetBoundsToFit(bounds);
    m_Size = hasBounds ? 2 * ToPlane(bounds.extent) : kDefaultSize;
    m_Center = hasBounds ? ToPlane(bounds.center) : Vector2f();
}

void BoxCollider2D::CheckConsistency() {
    Super::CheckConsistency();
    m_Size = Solver2D::IsFiniteVector(m_Size) ? MakePositive(m_Size) : kDefaultSize;
    if (!Solver2D::IsFiniteVector(m_Center)) m_Center = {};
}

void BoxCollider2D::SetSize(Vector2f size) {
    if (size == m_Size) return;
    m_Size = MakePositive(size);
    Recreate(ContactsAfter::Changed);
}

void BoxCollider2D::SetCenter(Vector2f center) {
    if (center == m_Center) return;
    m_Center = center;
    Recreate(ContactsAfter::Changed);
}

void BoxCollider2D::Create(const Placement& placement) {
    const Vector2f low = m_Center - m_Size / 2, high = m_Center + m_Size / 2;
    const Vector2f corners[] = {placement.Map(low), placement.Map({high.x, low.y}), placement.Map(high),
                                placement.Map({low.x, high.y})};
    if (!Solver2D::IsValidPolygonShape(corners)) return;
    Solver2D::PolygonShape shape(placement.skin);
    shape.Set(corners);
    CreateFixture(placement, shape);
}
