#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/MeshRenderers/LocalBounds.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Shapes/CircleShape.h"
#include "Runtime/Sprites/Sprite.h"
#include "Runtime/Sprites/SpriteRenderer.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void Collider2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Material, "m_Material");
    transfer.Transfer(m_IsTrigger, "m_IsTrigger");
    transfer.Align();
}
IMPLEMENT_TRANSFER(Collider2D)

void Collider2D::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Material = nullptr;
    m_IsTrigger = false;
}

void Collider2D::AwakeAfterLoad(AwakeMode mode) {
    const bool wasJoined = IsActiveAndEnabled(); // if not, JoinManager builds the fixtures
    Super::AwakeAfterLoad(mode);
    if (wasJoined && (mode == kAwakeFieldsWritten || mode == kAwakeCreated || mode == kAwakeAnimated))
        Recreate(mode == kAwakeCreated ? ContactsAfter::Dropped : ContactsAfter::Changed);
}

void Collider2D::Deactivate(DeactivateMode mode) {
    Super::Deactivate(mode);
    GetPhysics2DManager().GetListener().RemoveColliderContacts(*this);
}

void Collider2D::SetGameObjectMessagesMask(unsigned) { CollisionListener2D::UpdateAudiences(m_ContactPairs); }

bool Collider2D::GetBoundsToFit(AABB& bounds) const {
    bounds = {};
    if (!GetGameObject()) return false;
    // A renderer has bounds only while it is active, which it isn't yet when the packer writes a level.
    const auto* renderer = GetGameObject()->FindComponent<SpriteRenderer>();
    const Sprite* sprite = renderer ? renderer->GetSprite().Deref() : nullptr;
    if (!sprite) return CalculateLocalBoundsFromRendererOrMesh(*GetGameObject(), bounds);
    bounds = sprite->GetBounds();
    return true;
}

// ---- fixtures

Collider2D::Placement Collider2D::CalculateBodyTransform(const Rigidbody2D* ignoreRigidbody) const {
    const float skin = GetPhysics2DWorld().tuning.polygonRadius;
    Matrix4x4f toWorld = GetGameObject()->GetTransform()->GetLocalToWorldMatrix();
    const Rigidbody2D* carrier = FindAttachedRigidbody2D(*GetGameObject(), ignoreRigidbody);
    // A rigid body that is yet to wake takes over its colliders then.
    if (!carrier || !carrier->GetBody()) return {GetPhysics2DGroundBody(), toWorld, skin};

    // Only the position and the angle about z belong to the body. On its own game object the offset is exactly 0.
    const Transform& frame = *carrier->GetGameObject()->GetTransform();
    const Vector3f offset =
        carrier->GetGameObject() == GetGameObject() ? Vector3f() : toWorld.GetPosition() - frame.GetPosition();
    for (int row = 0; row < 3; ++row) toWorld.Get(row, 3) = offset[row];
    Matrix4x4f turnBack;
    turnBack.SetTR({}, MakeRotationAboutZ(-carrier->GetShownAngle()));
    return {*carrier->GetBody(), turnBack * toWorld, skin};
}

void Collider2D::CreateFixture(const Placement& placement, const Solver2D::Shape& shape) {
    const PhysicsMaterial2D* material = m_Material;
    if (!material) material = GetPhysics2DSettings().m_DefaultMaterial;
    m_Fixtures.push_back(placement.body.CreateFixture({
        .shape = &shape,
        .userData = this,
        .friction = material ? material->friction : PhysicsMaterial2D::kDefaultFriction,
        .restitution = material ? material->bounciness : 0,
        .density = 1,
        .isSensor = m_IsTrigger,
        .rank = placement.firstRank ? placement.firstRank + uint32_t(m_Fixtures.size()) : 0,
    }));
}

void Collider2D::DestroyFixtures(ContactsAfter contacts) {
    if (m_Fixtures.empty()) return;
    const auto state = contacts == ContactsAfter::Changed ? ContactPair2D::kChanged : ContactPair2D::kDropped;
    GetPhysics2DManager().GetListener().MarkColliderContacts(*this, state);
    for (Solver2D::Fixture* fixture : m_Fixtures) fixture->GetBody().DestroyFixture(*fixture);
    m_Fixtures.clear();
}

/// How a collider moves, turns and grows from one place on its body to another.
static Solver2D::Shift GetWay(const Matrix4x4f& from, const Matrix4x4f& to, const Solver2D::Transform& body) {
    const Vector2f x = ToPlane(from.GetAxis(0)), y = ToPlane(from.GetAxis(1));
    const float area = Solver2D::Cross(x, y);
    // A hero who turns round is mirrored, and stays in his place.
    auto unmirror = [](Vector2f now, Vector2f before) { return Dot(now, before) < 0 ? -now : now; };
    const Vector2f newX = unmirror(ToPlane(to.GetAxis(0)), x), newY = unmirror(ToPlane(to.GetAxis(1)), y);
    auto map = [&](Vector2f axis) { // where the change takes a line that is drawn on the collider
        if (std::abs(area) < Solver2D::epsilon) return axis; // it pops up
        const Vector2f own = body.q.ApplyInverse(axis);
        return body.q.Apply((Solver2D::Cross(own, y) * newX + Solver2D::Cross(x, own) * newY) / area);
    };
    const Vector2f right = map({1, 0}), up = map({0, 1});
    return Solver2D::Shift::Between(body.Apply(ToPlane(from.GetPosition())), body.Apply(ToPlane(to.GetPosition())),
                                    std::atan2(right.y - up.x, right.x + up.y), {right.x - 1, up.y - 1});
}

/// A circle stays round, whatever its scale is.
static Solver2D::Shift GetWay(const Solver2D::CircleShape& from, const Solver2D::CircleShape& to,
                              const Solver2D::Transform& body) {
    const float growth = to.radius / from.radius - 1;
    return Solver2D::Shift::Between(body.Apply(from.p), body.Apply(to.p), 0, {growth, growth});
}

static std::optional<Solver2D::CircleShape> GetCircle(std::span<Solver2D::Fixture* const> fixtures) {
    if (fixtures.empty() || fixtures.front()->GetShape().kind != Solver2D::Shape::kCircle) return {};
    return static_cast<const Solver2D::CircleShape&>(fixtures.front()->GetShape());
}

void Collider2D::Recreate(ContactsAfter contacts, const Rigidbody2D* ignoreRigidbody) {
    const bool isThere = IsActiveAndEnabled() && IsActive(); // its game object may already be inactive
    Solver2D::Placing placing;
    if (!m_Fixtures.empty()) placing = m_Fixtures.front()->GetPlacing();
    const uint32_t firstRank = m_Fixtures.empty() ? 0 : m_Fixtures.front()->GetRank();
    const auto oldCircle = GetCircle(m_Fixtures);
    DestroyFixtures(isThere ? contacts : ContactsAfter::Dropped);
    if (!isThere) return;
    Placement placement = CalculateBodyTransform(ignoreRigidbody);
    placement.firstRank = firstRank;
    const Matrix4x4f oldPlace = std::exchange(m_ToBody, placement.toBody);
    Create(placement);
    if (contacts != ContactsAfter::Changed) return;
    const auto circle = GetCircle(m_Fixtures);
    const Solver2D::Transform& body = placement.body.GetTransform();
    placing.Add(oldCircle && circle ? GetWay(*oldCircle, *circle, body) : GetWay(oldPlace, m_ToBody, body),
                body.Apply(ToPlane(m_ToBody.GetPosition())), GetPhysics2DWorld().GetNextStep());
    for (Solver2D::Fixture* fixture : m_Fixtures) fixture->SetPlacing(placing);
}

// ---- changes and questions

void Collider2D::SetIsTrigger(bool isTrigger) {
    if (isTrigger == m_IsTrigger) return;
    m_IsTrigger = isTrigger;
    Recreate(ContactsAfter::Changed);
}

/// False while it moves together with its body. New fixtures would have forgotten the load that rests on them.
bool Collider2D::HasMovedOnBody() const {
    constexpr float kRoundingError = 0.0001f;
    if (m_Fixtures.empty()) return true;
    const Placement placement = CalculateBodyTransform(nullptr);
    return &placement.body != &m_Fixtures.front()->GetBody() ||
           !CompareApproximately(placement.toBody, m_ToBody, kRoundingError);
}

void Collider2D::TransformChanged(int changes) {
    if (!IsActiveAndEnabled()) return;
    const bool changesBody =
        changes & kParentChanged && FindAttachedRigidbody2D(*GetGameObject()) != GetAttachedRigidbody();
    if (changesBody || (changes & (kPositionChanged | kRotationChanged | kScaleChanged) && HasMovedOnBody()))
        Recreate(ContactsAfter::Changed);
}

void Collider2D::LayersChanged() {
    for (Solver2D::Fixture* fixture : m_Fixtures) fixture->Refilter();
}

Rigidbody2D* Collider2D::GetAttachedRigidbody() const {
    return m_Fixtures.empty() ? nullptr : static_cast<Rigidbody2D*>(m_Fixtures.front()->GetBody().GetUserData());
}

bool Collider2D::OverlapPoint(Vector2f worldPoint) const {
    return IsActive() && std::ranges::any_of(m_Fixtures, [&](const Solver2D::Fixture* fixture) {
               return fixture->TestPoint(worldPoint);
           });
}
