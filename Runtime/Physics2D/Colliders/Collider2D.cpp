#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/MeshRenderers/LocalBounds.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Solver2D/Dynamics/World.h"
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
    turnBack.SetTR({}, MakeRotationAboutZ(-GetAngleAboutZ(frame.GetRotation())));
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
    }));
}

void Collider2D::DestroyFixtures(ContactsAfter contacts) {
    if (m_Fixtures.empty()) return;
    const auto state = contacts == ContactsAfter::Changed ? ContactPair2D::kChanged : ContactPair2D::kDropped;
    GetPhysics2DManager().GetListener().MarkColliderContacts(*this, state);
    for (Solver2D::Fixture* fixture : m_Fixtures) fixture->GetBody().DestroyFixture(*fixture);
    m_Fixtures.clear();
}

void Collider2D::Recreate(ContactsAfter contacts, const Rigidbody2D* ignoreRigidbody) {
    const bool isThere = IsActiveAndEnabled() && IsActive(); // its game object may already be inactive
    DestroyFixtures(isThere ? contacts : ContactsAfter::Dropped);
    if (!isThere) return;
    const Placement placement = CalculateBodyTransform(ignoreRigidbody);
    m_ToBody = placement.toBody;
    Create(placement);
}

// ---- changes and questions

void Collider2D::SetIsTrigger(bool isTrigger) {
    if (isTrigger == m_IsTrigger) return;
    m_IsTrigger = isTrigger;
    Recreate(ContactsAfter::Changed);
}

/// False while it moves together with its body: new fixtures would have forgotten the load that rests on them.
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
