#include "Runtime/Physics/Colliders/Collider.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/Report.h"
#include "Runtime/MeshRenderers/LocalBounds.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/PhysicMaterial.h"
#include "Runtime/Physics/PhysicsManager.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Transfer/Transfer.h"
#include <cassert>

/// Size of the skeleton for continuous collision detection, relative to the shape. If it is too large, shapes get stuck
/// on the ground over which they slide; if too small, fast ones sink deep into obstacles before they stop.
static constexpr float kSkeletonScale = 0.5f;

template <class Kind> void Collider::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    if (SupportsMaterial()) transfer.Transfer(m_Material, "m_Material", kBasicField);
    transfer.Transfer(m_IsTrigger, "m_IsTrigger", kBasicField);
    transfer.Transfer(m_Enabled, "m_Enabled", kShownAsCheckBox | kHiddenField);
    transfer.Align();
}
IMPLEMENT_TRANSFER(Collider)

void Collider::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (!IsActive() || !m_Enabled) return Cleanup();
    if (m_Shape) {
        if (SupportsMaterial()) SetMaterial(m_Material);
        SetIsTrigger(m_IsTrigger);
    }
    CreateShapeIfNeeded();
}

void Collider::SetEnabled(bool enabled) {
    if (enabled == m_Enabled) return;
    m_Enabled = enabled;
    Cleanup();
    CreateShapeIfNeeded();
}

static bool IsHiddenFromRays(bool isTrigger) { return isTrigger && !GetPhysicsManager().DoRaycastsHitTriggers(); }

void Collider::SetIsTrigger(bool isTrigger) {
    m_IsTrigger = isTrigger;
    if (!m_Shape) return;
    m_Shape->SetTrigger(isTrigger);
    m_Shape->SetHiddenFromRays(IsHiddenFromRays(isTrigger));
    UpdateAttachedRigidbodyMass();
}

void Collider::SetMaterial(PPtr<PhysicMaterial> material) {
    if (!SupportsMaterial())
        ReportErrorAbout(GetInstanceID(), "Setting the Material property is not supported for Colliders of type %s.",
                         GetClassName());
    m_Material = material;
    if (m_Shape) m_Shape->SetMaterial(GetMaterialIndex());
}

int Collider::GetMaterialIndex() const {
    PhysicMaterial* material = m_Material;
    return material ? material->GetMaterialIndex() : PhysicsKit::kDefaultMaterial;
}

void Collider::LayersChanged() {
    if (m_Shape) m_Shape->SetGroup(GetGameObject()->GetLayer());
}

void Collider::SetGameObjectMessagesMask(unsigned mask) {
    if (m_Shape && !GetRigidbody()) m_Shape->GetActor().SetGroup(GetActorGroupForMessages(mask));
}

Rigidbody* Collider::GetRigidbody() const { return m_Shape ? GetRigidbodyOf(m_Shape->GetActor()) : nullptr; }

AABB Collider::GetBounds() const {
    return m_Shape ? AABB(FromKit(m_Shape->GetWorldBounds())) : AABB{GetTransform().GetPosition(), {}};
}

bool Collider::GetLocalBounds(AABB& bounds) const {
    return GetGameObject() && CalculateLocalBoundsFromRendererOrMesh(*GetGameObject(), bounds);
}

PhysicsKit::CapsuleGeometry Collider::ScaleCapsule(float localRadius, float localHeight) const {
    const Vector3f scale = Abs(GetVisibleScale(GetTransform()));
    const float radius = localRadius * std::max(scale.x, scale.z);
    const float height = std::max(std::abs(localHeight * scale.y), kMinSize);
    return {std::max(radius, kMinSize), std::max(height - 2 * radius, kMinSize)};
}

// ---- The shape's life

PhysicsKit::Shape* Collider::CreateShapeIfNeeded() {
    if (!m_Shape) CreateIgnoringRigidbody(nullptr);
    return m_Shape;
}

void Collider::CreateIgnoringRigidbody(const Rigidbody* ignoredBody) {
    if (IsActive() && m_Enabled) Create(ignoredBody);
}

void Collider::ReCreate() {
    if (m_Shape) Create(nullptr);
}

void Collider::Cleanup() {
    if (!m_Shape) return;
    PhysicsKit::Actor& actor = m_Shape->GetActor();
    if (GetRigidbodyOf(actor))
        actor.ReleaseShape(*m_Shape);
    else
        actor.GetScene().ReleaseActor(actor);
    m_Shape = nullptr;
}

Rigidbody* Collider::FindNewAttachedRigidbody(const Rigidbody* ignoredBody) const {
    for (Transform* level = &GetTransform(); level; level = level->GetParent()) {
        Rigidbody* body = level->GetGameObject() ? level->GetGameObject()->FindComponent<Rigidbody>() : nullptr;
        if (body && body != ignoredBody && body->IsActive() && !body->IsDestroyed()) return body;
    }
    return nullptr;
}

bool IsCarriedByBody(const PhysicsKit::Shape& own, const PhysicsKit::Shape& shape) {
    const Rigidbody* carrier = GetRigidbodyOf(shape.GetActor());
    const Transform& carried = *GetColliderOf(own)->GetGameObject()->GetTransform();
    return carrier && carried.IsSelfOrDescendantOf(*carrier->GetGameObject()->GetTransform());
}

static void ReportMissingActor(const Collider& collider) {
    ReportErrorAbout(collider.GetInstanceID(),
                     "Could not create actor. Maybe you are using too many colliders or rigidbodies in your scene?");
}

void Collider::FinalizeCreate(const PhysicsKit::Geometry& geometry, int materialIndex, const Rigidbody* ignoredBody) {
    assert(!m_Shape && "Create begins with Cleanup");
    if (!GetPhysicsScene()) return;
    PhysicsKit::ShapeDesc desc;
    desc.geometry = geometry;
    desc.group = GetGameObject()->GetLayer();
    desc.material = materialIndex;
    desc.isTrigger = m_IsTrigger;
    desc.isHiddenFromRays = IsHiddenFromRays(m_IsTrigger);
    desc.isCarriedBy = IsCarriedByBody;
    desc.userData = this;
    desc.userID = GetInstanceID();
    if (!desc.IsValid())
        return ReportErrorAbout(GetInstanceID(), "This collider has some illegal parameters. Choose 'Reset' in the "
                                                 "component popup menu to fix it.");
    desc.localPose = CalculateTransform();
    if (!RequireFinitePose(desc.localPose)) return;

    if (Rigidbody* body = FindNewAttachedRigidbody(ignoredBody))
        CreateShapeOnBody(desc, *body);
    else
        CreateStaticShape(desc);
}

// The actor stays at the origin, and the shape has the pose.
void Collider::CreateStaticShape(PhysicsKit::ShapeDesc& desc) {
    PhysicsKit::ActorDesc actorDesc;
    actorDesc.group = GetActorGroupForMessages(GetGameObject()->GetMessagesMask());
    PhysicsKit::Actor* actor = GetPhysicsScene()->CreateActor(actorDesc);
    if (!actor) return ReportMissingActor(*this);
    m_Shape = actor->CreateShape(desc);
    if (!m_Shape) GetPhysicsScene()->ReleaseActor(*actor);
}

void Collider::CreateShapeOnBody(PhysicsKit::ShapeDesc& desc, Rigidbody& body) {
    if (body.GetCollisionDetectionMode() != CollisionDetectionMode::Discrete)
        desc.skeleton = CreateConvexMeshOfShape(kSkeletonScale);
    desc.isDynamicCCD = body.GetCollisionDetectionMode() == CollisionDetectionMode::ContinuousDynamic;
    body.Create(true);
    if (!body.GetActor()) return ReportMissingActor(*this);
    desc.localPose = GetRelativePose(body);
    if (RequireFinitePose(desc.localPose)) m_Shape = body.GetActor()->CreateShape(desc);
    if (HasMass()) body.GetActor()->UpdateMassFromShapes(body.GetMass());
}

// ---- Following the transform

PhysicsKit::Pose Collider::CalculateTransform() const {
    const ShapeOffset offset = GetShapeOffset();
    return ToKit(GetTransform().TransformPoint(offset.center), GetVisibleRotation(GetTransform()) * offset.rotation);
}

PhysicsKit::Pose Collider::GetRelativePose(const Rigidbody& body) const {
    const Transform& bodyTransform = *body.GetGameObject()->GetTransform();
    const Quaternionf toBody = Conjugate(GetVisibleRotation(bodyTransform));
    if (&bodyTransform == &GetTransform()) { // avoids rounding by a conversion to world space and back
        const ShapeOffset offset = GetShapeOffset();
        const Vector3f center = bodyTransform.GetLocalToWorldMatrix().TransformVector(offset.center);
        return ToKit(RotateVector(toBody, center), offset.rotation);
    }
    const PhysicsKit::Pose world = CalculateTransform();
    return ToKit(RotateVector(toBody, FromKit(world.position) - bodyTransform.GetPosition()),
                 toBody * FromKit(world.rotation));
}

void Collider::TransformChanged(int changes) {
    if (m_Shape && changes & kParentChanged && FindNewAttachedRigidbody(nullptr) != GetRigidbody()) ReCreate();
}

void Collider::SetShapePoseFromTransform() {
    if (!m_Shape) return;
    const Rigidbody* body = GetRigidbody();
    const PhysicsKit::Pose pose = body ? GetRelativePose(*body) : CalculateTransform();
    if (RequireFinitePose(pose)) m_Shape->SetLocalPose(pose);
}

void Collider::FollowTransform(int changes) {
    if (!m_Shape) return;
    SetShapePoseFromTransform();
    if (changes & kScaleChanged) ScaleChanged();
    Rigidbody* body = GetRigidbody();
    if (body && (body->GetGameObject() != GetGameObject() || changes & (kScaleChanged | kForcedBySetter)))
        body->UpdateMassDistribution();
}

void Collider::UpdateAttachedRigidbodyMass() {
    if (Rigidbody* body = GetRigidbody()) body->UpdateMassDistribution();
}

void Collider::UpdateCCDSkeleton() {
    const Rigidbody* body = GetRigidbody();
    if (body && body->GetCollisionDetectionMode() != CollisionDetectionMode::Discrete)
        m_Shape->SetCCDSkeleton(CreateConvexMeshOfShape(kSkeletonScale));
}
