#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Modules/RootMotionData.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Joints/Joint2D.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Physics2D/SettingRanges.h"
#include "Runtime/Settings/TimeManager.h"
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
    m_Body = GetPhysics2DWorld().CreateBody({
        .type = m_IsKinematic ? BodyType::Kinematic : BodyType::Dynamic,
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
    ReadTransform();
    Teleport(ToPlane(m_LastWrittenPose.position), GetAngleAboutZ(m_LastWrittenPose.rotation));
    m_PreviousPose = m_CurrentPose = m_LastWrittenPose;
    m_IsPreviousPoseValid = false;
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
    m_IsPreviousPoseValid = false;
    if (m_Interpolate != kNoInterpolation && !m_InterpolationNode.IsInList()) GetPhysics2DManager().AddRigidbody(*this);
}

void Rigidbody2D::SetGravityScale(float scale) {
    m_GravityScale = scale;
    ClampValues();
    if (!m_Body) return;
    m_Body->SetGravityScale(m_GravityScale);
    if (m_GravityScale != 0) m_Body->SetAwake(true);
}

void Rigidbody2D::SetIsKinematic(bool isKinematic) {
    m_IsKinematic = isKinematic;
    if (!m_Body) return;
    if (isKinematic && m_Body->IsDynamic() && m_IsPreviousPoseValid) {
        // An interpolated body is ahead of its transform. It stops where it is shown.
        m_IsPreviousPoseValid = false;
        m_CurrentPose.position = m_LastWrittenPose.position;
        Teleport(ToPlane(m_CurrentPose.position), m_Body->GetAngle());
    }
    m_Body->SetType(isKinematic ? BodyType::Kinematic : BodyType::Dynamic);
    StopDriving();
    m_Body->SetAwake(true);
    if (!isKinematic) return;
    m_Body->SetLinearVelocity({});
    if (HasAngleTarget())
        m_SavedAngularVelocity = 0;
    else
        m_Body->SetAngularVelocity(0);
}

void Rigidbody2D::SetSleepingMode(uint8_t mode) {
    m_SleepingMode = mode;
    if (m_Body) m_Body->SetSleepingAllowed(mode != kNeverSleep);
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

void Rigidbody2D::SetAngleTarget(float angle) {
    if (!m_Body || !std::isfinite(angle)) return;
    const Solver2D::Rot difference(angle - m_Body->GetAngle());
    if (!HasAngleTarget()) m_SavedAngularVelocity = m_Body->GetAngularVelocity();
    m_Body->SetAngularVelocity(std::atan2(difference.s, difference.c) / GetTimeManager().GetFixedDeltaTime());
    m_Body->SetAngularDamping(0);
    GetPhysics2DManager().RestoreAfterStep(*this);
}

void Rigidbody2D::RestoreAfterAngleTarget() {
    if (!HasAngleTarget()) return;
    m_AngleTargetNode.Leave();
    m_Body->SetAngularVelocity(m_SavedAngularVelocity);
    m_Body->SetAngularDamping(m_AngularDrag);
}

void Rigidbody2D::ApplyRootMotion(RootMotionData* motion) {
    if (!m_Body || motion->didApply) return;
    motion->didApply = true;
    m_Body->SetAwake(true);
    const float angle = GetAngleAboutZ(motion->targetRotation);
    if (m_IsKinematic) return Teleport(m_Body->GetPosition() + ToPlane(motion->deltaPosition), angle);

    // The gravity weight says how much of the motion along the transform's own y is left to physics.
    const float weight = motion->gravityWeight;
    if (m_GravityScale > 0 && !HasAngleTarget()) // once a step, of which there may be fewer than frames
        AddForce(-(1 - weight) * m_GravityScale * m_Mass * GetPhysics2DWorld().gravity);
    const Transform& transform = *GetGameObject()->GetTransform();
    const Vector2f simulated = m_Body->GetLinearVelocity();
    Vector3f local =
        transform.InverseTransformDirection(motion->deltaPosition * GetTimeManager().GetInverseDeltaTime());
    local.y = weight * transform.InverseTransformDirection({simulated.x, simulated.y, 0}).y + (1 - weight) * local.y;
    const Vector2f velocity = ToPlane(transform.TransformDirection(local));
    if (Solver2D::IsFiniteVector(velocity)) m_Body->SetLinearVelocity(velocity);
    SetAngleTarget(angle);
}
