#include "Runtime/Cloth/Cloth.h"
#include "Platform/Physics/Usable.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/KitConversion.h"
#include "Runtime/Transfer/Transfer.h"

namespace Ulmar {

static constexpr uint32_t kRandomSeed = 1;
static constinit Rand s_ClothRandom(kRandomSeed); // shared by all cloths, and reset for each level

static void ResetClothRandom() { s_ClothRandom = Rand(kRandomSeed); }

/// Returns a random number between -amplitude and amplitude.
static float DrawWithin(float amplitude) {
    const float fraction = s_ClothRandom.NextFraction();
    return amplitude * (1 - fraction) - amplitude * fraction;
}

void Cloth::InitializeClass() {
    ResetClothRandom();
    GetGlobalHookList(GlobalHook::LevelWasLoaded).Register(ResetClothRandom);
}

void Cloth::CleanupClass() { GetGlobalHookList(GlobalHook::LevelWasLoaded).Unregister(ResetClothRandom); }

template <class Kind> void Cloth::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_BendingStiffness, "m_BendingStiffness");
    transfer.Transfer(m_StretchingStiffness, "m_StretchingStiffness");
    transfer.Transfer(m_Damping, "m_Damping");
    transfer.Transfer(m_Thickness, "m_Thickness");
    transfer.Transfer(m_UseGravity, "m_UseGravity");
    transfer.Transfer(m_SelfCollision, "m_SelfCollision");
    transfer.Align();
    transfer.Transfer(m_ExternalAcceleration, "m_ExternalAcceleration");
    transfer.Transfer(m_RandomAcceleration, "m_RandomAcceleration");
}
IMPLEMENT_TRANSFER(Cloth)

// ---- Life

void Cloth::ResetToDefaults() {
    m_BendingStiffness = m_Damping = 0;
    m_StretchingStiffness = 1;
    m_Thickness = kDefaultThickness;
    m_UseGravity = true;
    m_SelfCollision = false;
    m_ExternalAcceleration = m_RandomAcceleration = {};
}

void Cloth::AwakeAfterLoad(AwakeMode mode) {
    if (m_Cloth) { // corrects all parameters first, since the kit refuses them all if one is invalid
        m_Thickness = RequirePositive(m_Thickness);
        m_BendingStiffness = RequireFraction(m_BendingStiffness);
        m_StretchingStiffness = RequireFraction(RequirePositive(m_StretchingStiffness));
        m_Damping = RequireFraction(m_Damping);
        m_ParametersChanged = true;
    }
    if (!PhysicsKit::IsUsable(ToKit(Abs(m_ExternalAcceleration) + Abs(m_RandomAcceleration)))) {
        ReportErrorAbout(GetInstanceID(),
                         "A cloth's external or random acceleration is out of range: both are set to 0.");
        m_ExternalAcceleration = m_RandomAcceleration = {};
    }
    Super::AwakeAfterLoad(mode);
    if (!IsActive())
        Cleanup();
    else if (!m_Cloth)
        Create();
    PauseOrResume();
}

void Cloth::Deactivate(DeactivateMode mode) {
    Super::Deactivate(mode);
    Cleanup();
}

void Cloth::JoinManager() {
    GetManager().InsertBehaviourNode(m_Node, kBeforeScripts);
    PauseOrResume();
}

void Cloth::LeaveManager() {
    m_Node.Leave();
    PauseOrResume();
}

bool Cloth::SetupMeshData(bool transformToWorld, bool keepMeshLayout, unsigned tearMultiplier) {
    const Mesh* mesh = m_Mesh;
    if (!mesh || !m_Buffers.Fill(*mesh, keepMeshLayout, tearMultiplier)) return false;
    if (transformToWorld) m_Buffers.TransformToWorld(*GetGameObject()->GetTransform());
    const std::span particles(m_Buffers.positions.data(), m_Buffers.particleCount);
    if (PhysicsKit::Cloth::IsValidMesh(particles, m_Buffers.particleIndices)) return true;
    ReportErrorAbout(GetInstanceID(), "Failed cooking cloth");
    m_Buffers.Clear();
    return false;
}

bool Cloth::CreateKitCloth(PhysicsKit::Scene& scene, float density) {
    m_OfferedSettings = GetKitSettings();
    m_Cloth = PhysicsKit::Cloth::Create(scene, {m_Buffers.FillMeshData(), m_Buffers.particleCount, density,
                                                GetGameObject()->GetLayer(), m_OfferedSettings});
    PauseOrResume();
    return m_Cloth != nullptr;
}

void Cloth::Cleanup() {
    m_Cloth.reset();
    m_Buffers.Clear();
    m_PausedByComponent = false;
}

// ---- Parameters

float Cloth::RequirePositive(float value) {
    if (value > 0) return value;
    ReportError("value must be greater than 0");
    return 0;
}

float Cloth::RequireNotNegative(float value) {
    if (value >= 0) return value;
    ReportError("value must be greater than or equal to 0");
    return 0;
}

float Cloth::RequireFraction(float value) {
    if (!(value > 1)) return RequireNotNegative(value);
    ReportError("value must be smaller than or equal to 1");
    return 1;
}

PhysicsKit::ClothSettings Cloth::GetKitSettings() const {
    PhysicsKit::ClothSettings settings;
    settings.thickness = m_Thickness;
    settings.bendingStiffness = m_BendingStiffness;
    settings.stretchingStiffness = m_StretchingStiffness;
    settings.damping = m_Damping;
    settings.useGravity = m_UseGravity;
    settings.selfCollision = m_SelfCollision;
    return settings;
}

void Cloth::ApplyKitSettings() {
    if (!m_Cloth) return;
    PhysicsKit::ClothSettings settings = GetKitSettings();
    // A zero stands for a refused value, which has been reported. The kit keeps the old one and takes the others.
    if (settings.thickness == 0) settings.thickness = m_OfferedSettings.thickness;
    if (settings.stretchingStiffness == 0) settings.stretchingStiffness = m_OfferedSettings.stretchingStiffness;
    if (std::exchange(m_OfferedSettings, settings) != settings) m_Cloth->SetSettings(settings);
}

// ---- Running and pausing

Vector3f Cloth::DrawAcceleration() const {
    const Vector3f& amplitude = m_RandomAcceleration;
    return m_ExternalAcceleration + Vector3f{DrawWithin(amplitude.x), DrawWithin(amplitude.y), DrawWithin(amplitude.z)};
}

void Cloth::FixedUpdate() {
    const bool changed = std::exchange(m_ParametersChanged, false);
    if (!m_Cloth) return;
    m_Cloth->SetExternalAcceleration(ToKit(DrawAcceleration()));
    if (changed && !m_PausedByComponent) m_Cloth->WakeUp();
}

void Cloth::UpdateMeshFromSimulation() {
    m_Buffers.AddTornVertices();
    m_Buffers.writtenParticleCount = 0;
}

void Cloth::SetSuspended(bool suspended) {
    m_SuspendCount = std::max(m_SuspendCount + (suspended ? 1 : -1), 0);
    PauseOrResume();
}

void Cloth::PauseOrResume() {
    if (!m_Cloth) return;
    if (IsPaused())
        PauseSimulation();
    else
        ResumeSimulation();
    ApplyKitSettings();
}

void Cloth::PauseSimulation() {
    if (m_Cloth->IsSleeping()) return;
    m_PausedByComponent = true;
    m_Cloth->PutToSleep();
}

void Cloth::ResumeSimulation() {
    if (std::exchange(m_PausedByComponent, false)) m_Cloth->WakeUp();
}

} // namespace Ulmar
