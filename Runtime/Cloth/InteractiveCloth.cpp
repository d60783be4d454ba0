#include "Runtime/Cloth/InteractiveCloth.h"
#include "Platform/Physics/Shape.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Transfer/Transfer.h"

namespace Ulmar {

static constexpr unsigned kTearMultiplier = 2; // tearing may double the particles

template <class Kind> void InteractiveCloth::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Mesh, "m_Mesh");
    transfer.Transfer(m_Friction, "m_Friction");
    transfer.Transfer(m_Density, "m_Density");
    transfer.Transfer(m_Pressure, "m_Pressure");
    transfer.Transfer(m_CollisionResponse, "m_CollisionResponse");
    transfer.Transfer(m_AttachmentTearFactor, "m_AttachmentTearFactor");
    transfer.Transfer(m_AttachmentResponse, "m_AttachmentResponse");
    transfer.Transfer(m_TearFactor, "m_TearFactor");
    transfer.Transfer(m_AttachedColliders, "m_AttachedColliders");
}
IMPLEMENT_TRANSFER(InteractiveCloth)

void InteractiveCloth::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Friction = kDefaultFriction;
    m_Density = 1;
    m_Pressure = m_CollisionResponse = m_TearFactor = 0;
    m_AttachmentTearFactor = kDefaultAttachmentTearFactor;
    m_AttachmentResponse = kDefaultAttachmentResponse;
    m_AttachedColliders.clear();
}

void InteractiveCloth::AwakeAfterLoad(AwakeMode mode) {
    if (m_Cloth) {
        m_Friction = RequireFraction(m_Friction);
        m_Pressure = RequireNotNegative(m_Pressure);
        m_CollisionResponse = RequireNotNegative(m_CollisionResponse);
        m_AttachmentTearFactor = RequireNotNegative(m_AttachmentTearFactor);
        m_AttachmentResponse = RequireFraction(m_AttachmentResponse);
        m_TearFactor = RequireNotNegative(m_TearFactor);
        m_Density = RequirePositive(m_Density);
    }
    const bool recreates = NeedsRecreation();
    Super::AwakeAfterLoad(mode);
    if (recreates && IsActive()) Create();
}

bool InteractiveCloth::NeedsRecreation() const {
    return m_Cloth && (m_Mesh.GetInstanceID() != m_MeshAtCreation || m_Density != m_Cloth->GetDensity() ||
                       (m_TearFactor > 0) != m_IsTearable);
}

void InteractiveCloth::Create() {
    Cleanup();
    m_MeshAtCreation = m_Mesh.GetInstanceID();
    m_IsTearable = m_TearFactor > 0;
    m_IsTorn = m_HasStarted = false;
    m_PlaceAtCreation = GetGameObject()->GetTransform()->GetLocalToWorldMatrix();
    if (!GetPhysicsScene() || !SetupMeshData(true, false, m_IsTearable ? kTearMultiplier : 1)) return;
    if (!CreateKitCloth(*GetPhysicsScene(), m_Density)) return;
    for (const ClothAttachment& attachment : m_AttachedColliders)
        AttachToCollider(attachment.m_Collider, attachment.m_Tearable, attachment.m_TwoWayInteraction);
}

PhysicsKit::ClothSettings InteractiveCloth::GetKitSettings() const {
    if (!m_Cloth || m_AttachmentTearFactor > 0) m_KitAttachmentTearFactor = m_AttachmentTearFactor + 1;
    PhysicsKit::ClothSettings settings = Super::GetKitSettings();
    settings.friction = m_Friction;
    settings.pressure = m_IsTorn ? 0 : m_Pressure;
    settings.collisionResponse = m_CollisionResponse;
    if (m_TearFactor > 0) settings.tearFactor = m_TearFactor + 1;
    settings.attachmentTearFactor = m_KitAttachmentTearFactor;
    settings.attachmentResponse = m_AttachmentResponse;
    settings.isStatic = IsPaused();
    settings.collides = !IsPaused();
    return settings;
}

void InteractiveCloth::SetDensity(float density) {
    SetParameter(m_Density, RequirePositive(density));
    if (NeedsRecreation()) Create();
}

void InteractiveCloth::SetTearFactor(float factor) {
    SetParameter(m_TearFactor, RequireNotNegative(factor));
    if (NeedsRecreation()) Create();
}

void InteractiveCloth::AttachToCollider(Collider* collider, bool tearable, bool twoWay) {
    PhysicsKit::Shape* shape = collider && m_Cloth ? collider->CreateShapeIfNeeded() : nullptr;
    if (!shape) return;
    m_Cloth->AttachToShape(*shape, twoWay, tearable);
    m_ParametersChanged = true;
}

/// Where a shape is drawn: in a body, that may differ from where it is.
static Vector3f GetShownPosition(const PhysicsKit::Shape& shape) {
    const Vector3f position = FromKit(shape.GetGlobalPose().position);
    const Rigidbody* body = GetColliderOf(shape)->GetRigidbody();
    if (!body) return position;
    const Transform& shown = *body->GetGameObject()->GetTransform();
    const Quaternionf turn = GetVisibleRotation(shown) * Conjugate(FromKit(body->GetActor()->GetGlobalPose().rotation));
    return shown.GetPosition() + RotateVector(turn, position - body->GetPosition());
}

Vector3f InteractiveCloth::GetHolderOffset() const {
    if (!m_Cloth) return {};
    Vector3f shortest;
    PhysicsKit::Vec3 lastPosition;
    for (size_t i = 0; const PhysicsKit::Shape* holder = m_Cloth->GetHolder(i, lastPosition); ++i) {
        const Vector3f offset = GetShownPosition(*holder) - FromKit(lastPosition);
        if (i == 0 || SqrMagnitude(offset) < SqrMagnitude(shortest)) shortest = offset;
    }
    return shortest;
}

void InteractiveCloth::NoticeTears() {
    if (m_IsTorn || !m_Buffers.HasNewTears()) return;
    m_IsTorn = true;
    ApplyKitSettings();
}

// Scripts place, turn and scale a copy once it is made, and so after its cloth was created.
void InteractiveCloth::StartWherePlaced() {
    if (!m_HasStarted && m_Cloth && GetGameObject()->GetTransform()->GetLocalToWorldMatrix() != m_PlaceAtCreation)
        Create();
}

/// The sum of the squares of its scales.
static float GetSqrSize(const Matrix4x4f& place) {
    return SqrMagnitude(place.GetAxis(0)) + SqrMagnitude(place.GetAxis(1)) + SqrMagnitude(place.GetAxis(2));
}

// A flag on a ship that pops up from nothing grows along with it, and then begins to hang.
void InteractiveCloth::FixedUpdate() {
    constexpr float kNoSize = 1e-6f, kRounding = 1e-4f;
    const float lastSize = GetSqrSize(m_PlaceAtCreation);
    StartWherePlaced();
    const float size = GetSqrSize(m_PlaceAtCreation);
    const bool isGrowing = size > lastSize * (1 + kRounding);
    m_HasStarted |= size > kNoSize && !isGrowing;
    Super::FixedUpdate();
    NoticeTears();
}

void InteractiveCloth::UpdateMeshFromSimulation() {
    StartWherePlaced();
    NoticeTears();
    Super::UpdateMeshFromSimulation();
}

} // namespace Ulmar
