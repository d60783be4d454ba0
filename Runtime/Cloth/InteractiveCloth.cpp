#include "Runtime/Cloth/InteractiveCloth.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/PhysicsScenes.h"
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

void InteractiveCloth::NoticeTears() {
    if (m_IsTorn || !m_Buffers.HasNewTears()) return;
    m_IsTorn = true;
    ApplyKitSettings();
}

// Scripts place a copy once it is made, and so after its cloth was created.
void InteractiveCloth::StartWherePlaced() {
    if (!m_HasStarted && m_Cloth && GetGameObject()->GetTransform()->GetLocalToWorldMatrix() != m_PlaceAtCreation)
        Create();
}

void InteractiveCloth::FixedUpdate() {
    StartWherePlaced();
    m_HasStarted = true;
    Super::FixedUpdate();
    NoticeTears();
}

void InteractiveCloth::UpdateMeshFromSimulation() {
    StartWherePlaced();
    NoticeTears();
    Super::UpdateMeshFromSimulation();
}

} // namespace Ulmar
