#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Joints/Joint2D.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/SettingRanges.h"
#include "Runtime/Solver2D/Dynamics/World.h"
#include "Runtime/Solver2D/Joints/Joint.h"
#include "Runtime/Transfer/Transfer.h"

using Solver2D::BodyType;

template <class Kind> void Rigidbody2D::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Mass, "m_Mass");
    transfer.Transfer(m_LinearDrag, "m_LinearDrag");
    transfer.Transfer(m_AngularDrag, "m_AngularDrag");
    transfer.Transfer(m_GravityScale, "m_GravityScale");
    transfer.Transfer(m_FixedAngle, "m_FixedAngle");
    transfer.Transfer(m_IsKinematic, "m_IsKinematic");
    transfer.Transfer(m_Interpolate, "m_Interpolate");
    transfer.Transfer(m_SleepingMode, "m_SleepingMode");
    transfer.Transfer(m_CollisionDetection, "m_CollisionDetection");
    transfer.Align();
}
IMPLEMENT_TRANSFER(Rigidbody2D)

void Rigidbody2D::ResetToDefaults() {
    Super::ResetToDefaults();
    static_cast<Rigidbody2DValues&>(*this) = {};
}

void Rigidbody2D::CheckConsistency() {
    Super::CheckConsistency();
    ClampValues();
}

void Rigidbody2D::ClampValues() {
    const Rigidbody2DValues defaults;
    ClampSetting2D(m_Mass, kSmallestSetting2D, kLargestSetting2D, defaults.m_Mass);
    ClampSetting2D(m_LinearDrag, 0, kLargestSetting2D, defaults.m_LinearDrag);
    ClampSetting2D(m_AngularDrag, 0, kLargestSetting2D, defaults.m_AngularDrag);
    ClampSetting2D(m_GravityScale, -kLargestSetting2D, kLargestSetting2D, defaults.m_GravityScale);
    if (m_Interpolate > kExtrapolate) m_Interpolate = defaults.m_Interpolate;
    if (m_SleepingMode > kStartAsleep) m_SleepingMode = defaults.m_SleepingMode;
    if (m_CollisionDetection > kContinuous) m_CollisionDetection = defaults.m_CollisionDetection;
}

// ---- the body's life

void Rigidbody2D::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    ClampValues(); // animation writes fields unchecked
    if (mode & kAwakeCreated && m_Body) RecreateHierarchyColliders();
    CreateBody();
    if (m_Body && !(mode & (kAwakeFromFile | kAwakeCreated))) PushValues();
}

void Rigidbody2D::CreateBody() {
    if (m_Body || !IsActive()) return;
    ReadTransform();
    const Vector2f position = ToPlane(m_ShownPose.position);
    const float angle = GetAngleAboutZ(m_ShownPose.rotation);
    const bool isValid = IsValidPose(position, angle);
    m_Body = GetPhysics2DWorld().CreateBody({
        .type = m_IsKinematic ? BodyType::Kinematic : BodyType::Dynamic,
        .position = isValid ? position : Vector2f(),
        .angle = isValid ? angle : 0,
        .mass = m_Mass,
        .linearDamping = m_LinearDrag,
        .angularDamping = m_AngularDrag,
        .gravityScale = m_GravityScale,
        .allowSleep = m_SleepingMode != kNeverSleep,
        .awake = m_SleepingMode != kStartAsleep,
        .fixedRotation = m_FixedAngle,
        .bullet = m_CollisionDetection == kContinuous,
        .userData = this,
    });
    m_Body->ResetMassData();
    m_GravityWeight = 1;
    if (!isValid) ResetInvalidPose();
    m_CurrentPose = m_ShownPose;
    m_CurrentAngle = m_Body->GetAngle();
    m_PreviousPose.reset();
    m_Flight.reset();
    m_Glide = {};
    m_LeftPose.reset();
    m_IsPlacedAboard = m_IsCarried = false;
    m_StepTarget.reset();
    RideOnCarrier();
    if (isValid && FindMovingPlatform()) Teleport(position, angle);
    GetPhysics2DManager().AddRigidbody(*this);
    RecreateHierarchyColliders();
}

/// The colliders that have fixtures on the body. Changing them changes the body's own list, so this is a copy.
static TempVector<Collider2D*> CollectColliders(const Solver2D::Body& body) {
    TempVector<Collider2D*> colliders;
    for (const Solver2D::Fixture& fixture : body.GetFixtures()) {
        auto* collider = static_cast<Collider2D*>(fixture.GetUserData());
        if (colliders.empty() || colliders.back() != collider)
            colliders.push_back(collider); // a collider's fixtures are neighbours
    }
    return colliders;
}

static TempVector<Joint2D*> CollectJoints(const Solver2D::Body& body) {
    TempVector<Joint2D*> joints;
    for (const Solver2D::JointEdge& edge : body.GetJoints())
        joints.push_back(static_cast<Joint2D*>(edge.joint->GetUserData()));
    return joints;
}

void Rigidbody2D::DestroyBody(DeactivateMode mode) {
    if (!m_Body) return;
    for (Collider2D* collider : CollectColliders(*m_Body)) collider->Recreate(ContactsAfter::Dropped, this);
    GetPhysics2DManager().GetListener().RemoveRigidbodyContacts(*this);
    for (Joint2D* joint : CollectJoints(*m_Body)) joint->Cleanup(mode != DeactivateMode::Inactive);
    GetPhysics2DWorld().DestroyBody(*m_Body);
    m_Body = nullptr;
    GetPhysics2DManager().RemoveRigidbody(*this);
}

/// Takes over the colliders that woke before this body, and so lie on an ancestor's body or on the ground.
void Rigidbody2D::RecreateHierarchyColliders() {
    Vector<Component*> colliders;
    GetGameObject()->CollectComponentsInHierarchy(false, Collider2D::kClassID, colliders);
    for (Component* collider : colliders)
        if (FindAttachedRigidbody2D(*collider->GetGameObject()) == this)
            static_cast<Collider2D*>(collider)->Recreate(ContactsAfter::Dropped);
}

/// Joints may have taken on the body's infinite speed as the load that they carry.
void Rigidbody2D::RebuildJoints() {
    for (Joint2D* joint : CollectJoints(*m_Body)) {
        joint->Cleanup(false);
        joint->Recreate(false);
    }
}

void Rigidbody2D::RefreshJoints() {
    for (Joint2D* joint : CollectJoints(*m_Body)) joint->Recreate(false);
}

Rigidbody2D* FindAttachedRigidbody2D(const GameObject& gameObject, const Rigidbody2D* excluded) {
    for (const Transform* transform = gameObject.GetTransform(); transform; transform = transform->GetParent()) {
        const GameObject* owner = transform->GetGameObject();
        auto* rigidbody = owner ? owner->FindComponent<Rigidbody2D>() : nullptr;
        if (rigidbody && rigidbody != excluded && rigidbody->IsActive()) return rigidbody;
    }
    return nullptr;
}

void Rigidbody2D::SetGameObjectMessagesMask(unsigned) { CollisionListener2D::UpdateAudiences(m_ContactPairs); }

// ---- settings

void Rigidbody2D::PushValues() {
    m_Body->SetMass(m_Mass);
    m_Body->SetLinearDamping(m_LinearDrag);
    if (!HasAngleTarget()) m_Body->SetAngularDamping(m_AngularDrag);
    SetGravityScale(m_GravityScale);
    SetIsKinematic(m_IsKinematic);
    m_Body->SetFixedRotation(m_FixedAngle);
    m_Body->SetBullet(m_CollisionDetection == kContinuous);
    SetSleepingMode(m_SleepingMode);
    if (m_Interpolate == kNoInterpolation)
        m_PreviousPose.reset();
    else if (!m_InterpolationNode.IsInList())
        GetPhysics2DManager().AddRigidbody(*this);
}

void Rigidbody2D::SetGravityScale(float scale) {
    m_GravityScale = scale;
    ClampValues();
    if (!m_Body) return;
    SetGravityWeight(m_GravityWeight);
    if (m_GravityScale != 0) m_Body->SetAwake(true);
}

void Rigidbody2D::SetIsKinematic(bool isKinematic) {
    m_IsKinematic = isKinematic;
    if (!m_Body) return;
    m_Body->SetType(isKinematic ? BodyType::Kinematic : BodyType::Dynamic);
    m_Body->SetAwake(true);
    if (!isKinematic) return;
    RideOnCarrier();
    m_Body->SetLinearVelocity({});
    if (HasAngleTarget())
        m_SavedAngularVelocity = 0;
    else
        m_Body->SetAngularVelocity(0);
}

void Rigidbody2D::SetSleepingMode(uint8_t mode) {
    m_SleepingMode = mode;
    // What root motion holds up would sleep on in the air when that ends.
    if (m_Body) m_Body->SetSleepingAllowed(mode != kNeverSleep && m_GravityWeight == 1);
}

// ---- motion

void Rigidbody2D::AddForce(Vector2f force) {
    if (m_Body && Solver2D::IsFiniteVector(force)) m_Body->ApplyForce(force);
}

Vector2f Rigidbody2D::GetVelocity() const { return m_Body ? m_Body->GetLinearVelocity() : Vector2f(); }

float Rigidbody2D::GetAngularVelocityDegrees() const {
    if (!m_Body) return 0;
    return (HasAngleTarget() ? m_SavedAngularVelocity : m_Body->GetAngularVelocity()) / Solver2D::radiansPerDegree;
}

bool Rigidbody2D::IsSleeping() const { return m_Body && !m_Body->IsAwake(); }
bool Rigidbody2D::IsBodyActive() const { return m_Body && m_Body->IsActive(); }
