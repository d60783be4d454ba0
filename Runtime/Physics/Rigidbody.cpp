#include "Runtime/Physics/Rigidbody.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr float kMinMass = 1e-7f;

template <class Kind> void Rigidbody::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_Mass, "m_Mass", kBasicField);
    transfer.Transfer(m_Drag, "m_Drag", kBasicField);
    transfer.Transfer(m_AngularDrag, "m_AngularDrag", kBasicField);
    transfer.Transfer(m_UseGravity, "m_UseGravity", kBasicField);
    transfer.Transfer(m_IsKinematic, "m_IsKinematic");
    transfer.Transfer(m_Interpolate, "m_Interpolate");
    transfer.Align();
    transfer.Transfer(m_Constraints, "m_Constraints", kComparedBitwise | kHiddenField);
    transfer.Transfer(m_CollisionDetection, "m_CollisionDetection");
}
IMPLEMENT_TRANSFER(Rigidbody)

void Rigidbody::ResetToDefaults() {
    m_Mass = 1;
    m_Drag = 0;
    m_AngularDrag = kDefaultAngularDrag;
    m_UseGravity = true;
    m_IsKinematic = false;
    m_Interpolate = RigidbodyInterpolation::None;
    m_CollisionDetection = CollisionDetectionMode::Discrete;
    SetConstraints(0);
    if (m_Actor) ApplyFields();
}

void Rigidbody::CheckConsistency() {
    Super::CheckConsistency();
    if (!(m_Mass >= kMinMass)) m_Mass = kMinMass;
}

PhysicsKit::BodyDesc Rigidbody::MakeBodyDesc() const {
    PhysicsKit::BodyDesc body;
    body.mass = m_Mass;
    body.linearDamping = m_Drag;
    body.angularDamping = m_AngularDrag;
    body.solverIterations = GetPhysicsManager().GetSolverIterationCount();
    body.frozenAxes = m_Constraints;
    body.useGravity = m_UseGravity;
    body.isKinematic = m_IsKinematic;
    return body;
}

void Rigidbody::Create(bool inMainScene) {
    PhysicsKit::Scene* scene = inMainScene ? GetPhysicsScene() : GetParkedScene();
    if (!scene || IsDestroyed() || (m_Actor && inMainScene == m_IsInMainScene)) return;
    PhysicsKit::BodyDesc body = m_Actor ? m_Actor->SaveBodyToDesc() : MakeBodyDesc();
    PhysicsKit::Pose pose = m_Actor ? m_Actor->GetGlobalPose() : PhysicsKit::Pose();
    ReleaseActor(true);

    m_Actor = scene->CreateActor({.pose = pose, .body = &body, .userData = this});
    m_IsInMainScene = m_Actor && inMainScene;
    if (m_IsInMainScene) SetGameObjectMessagesMask(GetGameObject()->GetMessagesMask());
    UpdateInterpolationRegistration();
}

/// Returns a copy of the list, since releasing or creating a collider's shape changes the actor's.
static TempVector<Collider*> CollectColliders(const PhysicsKit::Actor& actor) {
    TempVector<Collider*> colliders;
    colliders.reserve(actor.GetShapes().size());
    for (const PhysicsKit::Shape* shape : actor.GetShapes()) colliders.push_back(GetColliderOf(*shape));
    return colliders;
}

void Rigidbody::ReleaseActor(bool reattachColliders) {
    m_OrderNode.Leave();
    m_InterpolationNode.Leave();
    m_AppliedCollisionDetection = m_CollisionDetection;
    if (!m_Actor) return;
    TempVector<Collider*> colliders = CollectColliders(*m_Actor);
    for (Collider* collider : colliders) collider->Cleanup();
    m_Actor->GetScene().ReleaseActor(*m_Actor);
    m_Actor = nullptr;
    m_IsInMainScene = false;
    if (reattachColliders)
        for (Collider* collider : colliders) collider->CreateIgnoringRigidbody(this);
}

void Rigidbody::ApplyFields() {
    SetIsKinematic(m_IsKinematic);
    SetMass(m_Mass);
    m_Actor->SetDamping(m_Drag, m_AngularDrag);
    SetUseGravity(m_UseGravity);
    SetCollisionDetectionMode(m_CollisionDetection);
    SetConstraints(m_Constraints);
}

void Rigidbody::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    Create(IsActive());
    if (!m_Actor) return;
    if (!(mode & kAwakeFromFile)) ApplyFields();
    if (IsActive()) SetPoseFromTransform();
    if (!m_Actor->IsKinematic()) m_IsPoseFromTransform = false;
    if (mode & kAwakeActivated) GetTransform().SendMessageToHierarchy(kForceRecreateCollider());
    UpdateBodyOrder();
}

void Rigidbody::Deactivate(DeactivateMode mode) {
    if (m_Actor && mode != DeactivateMode::GameObjectDestroyed) Create(false);
    m_OrderNode.Leave();
    m_InterpolationNode.Leave();
}

void Rigidbody::SetGameObjectMessagesMask(unsigned mask) {
    if (m_Actor) m_Actor->SetGroup(GetActorGroupForMessages(mask));
}

void Rigidbody::UpdateInterpolationRegistration() {
    if (m_Interpolate == RigidbodyInterpolation::None || !m_IsInMainScene) return m_InterpolationNode.Leave();
    if (!m_InterpolationNode.IsInList()) m_Interpolation = {};
    GetPhysicsManager().UpdateInterpolationOrder(GetTransform().GetDepth(), m_InterpolationNode);
}

void Rigidbody::UpdateBodyOrder() {
    if (m_IsInMainScene) GetPhysicsManager().UpdateRigidbodyOrder(GetTransform().GetDepth(), m_OrderNode);
    UpdateInterpolationRegistration();
}

void Rigidbody::SetMass(float mass) {
    m_Mass = mass;
    UpdateMassDistribution();
}

void Rigidbody::UpdateMassDistribution() {
    if (!m_Actor) return;
    auto isSolid = [](const PhysicsKit::Shape* shape) { return GetColliderOf(*shape)->HasMass(); };
    if (std::ranges::any_of(m_Actor->GetShapes(), isSolid))
        m_Actor->UpdateMassFromShapes(m_Mass);
    else
        m_Actor->SetMassProperties(m_Mass, {}, {1, 1, 1});
}

void Rigidbody::SetUseGravity(bool useGravity) {
    m_UseGravity = useGravity;
    if (!m_Actor) return;
    m_Actor->SetUseGravity(useGravity);
    if (useGravity) m_Actor->WakeUp();
}

void Rigidbody::SetIsKinematic(bool isKinematic) {
    m_IsKinematic = isKinematic;
    m_IsPoseFromTransform = false;
    if (m_Actor) m_Actor->SetKinematic(isKinematic);
    UpdateInterpolationRegistration();
}

void Rigidbody::SetConstraints(int frozenAxes) {
    bool freesAnAxis = m_Constraints & ~frozenAxes;
    m_Constraints = frozenAxes & PhysicsKit::kFreezeAll;
    if (!m_Actor) return;
    if (freesAnAxis) m_Actor->WakeUp();
    m_Actor->SetFrozenAxes(m_Constraints);
}

void Rigidbody::SetCollisionDetectionMode(CollisionDetectionMode mode) {
    m_CollisionDetection = mode;
    if (mode == m_AppliedCollisionDetection) return;
    m_AppliedCollisionDetection = mode;
    if (m_Actor)
        for (Collider* collider : CollectColliders(*m_Actor)) collider->ReCreate();
}
