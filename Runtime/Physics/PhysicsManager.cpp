#include "Runtime/Physics/PhysicsManager.h"
#include "Platform/Physics/Scene.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Modules/FilledSlots.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Objects/Managers/GlobalHookList.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/PhysXRaycast.h"
#include "Runtime/Physics/PhysicMaterial.h"
#include "Runtime/Physics/PhysicsMessages.h"
#include "Runtime/Physics/PhysicsModule.h"
#include "Runtime/Physics/PhysicsScenes.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"

static constexpr int kMaxSolverIterations = 100;
static constexpr float kDefaultFriction = 0.6f;
static constexpr uint32_t kAllLayers = 0xFFFFFFFF;

template <class Kind> void PhysicsManager::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Gravity, "m_Gravity");
    transfer.Transfer(m_DefaultMaterial, "m_DefaultMaterial");
    transfer.Transfer(m_KitSettings.bounceThreshold, "m_BounceThreshold");
    transfer.Transfer(m_KitSettings.sleepVelocity, "m_SleepVelocity");
    transfer.Transfer(m_KitSettings.sleepAngularVelocity, "m_SleepAngularVelocity");
    transfer.Transfer(m_KitSettings.maxAngularVelocity, "m_MaxAngularVelocity");
    transfer.Transfer(m_KitSettings.skinWidth, "m_MinPenetrationForPenalty");
    transfer.Transfer(m_SolverIterationCount, "m_SolverIterationCount");
    transfer.Transfer(m_RaycastsHitTriggers, "m_RaycastsHitTriggers");
    transfer.Align();
    transfer.Transfer(m_LayerCollisionMatrix, "m_LayerCollisionMatrix");
    if (transfer.IsReading()) CheckConsistency();
}
IMPLEMENT_TRANSFER(PhysicsManager)

static FilledSlots s_Slots;

static void FillSlots() {
    s_Slots.Fill(gPlayerLoopCallbacks.updatePhysicsAtStandstill, [] { GetPhysicsManager().SimulatePaused(); });
    s_Slots.Fill(gPlayerLoopCallbacks.prepareFirstFixedStep, [] { GetPhysicsManager().ResetInterpolatedPoses(); });
    s_Slots.Fill(gPlayerLoopCallbacks.stepPhysics, [] { GetPhysicsManager().Simulate(); });
    s_Slots.Fill(gPlayerLoopCallbacks.interpolateBodies, [] { GetPhysicsManager().InterpolatePoses(); });
}

void PhysicsManager::InitializeClass() {
    CreatePhysXRaycast();
    CreatePhysicsModule();
    if (!StartPhysicsKit()) return;
    FillSlots();
    GetGlobalHookList(GlobalHook::LevelUnloaded).Register(RecreateSceneIfEmpty);
}

void PhysicsManager::CleanupClass() {
    GetGlobalHookList(GlobalHook::LevelUnloaded).Unregister(RecreateSceneIfEmpty);
    s_Slots.Clear();
    DestroyPhysXRaycast();
    DestroyPhysicsModule();
    StopPhysicsKit();
}

PhysicsManager::PhysicsManager()
    : m_LayerCollisionMatrix(kLayerCount, kAllLayers),
      m_ColliderClasses(ClassRegistry::CollectDerivedClassIDs(Collider::kClassID, true)) {}

void PhysicsManager::ResetToDefaults() {
    m_Gravity = kDefaultGravity;
    m_LayerCollisionMatrix.assign(kLayerCount, kAllLayers);
    m_SolverIterationCount = kDefaultSolverIterations;
    m_KitSettings.skinWidth = PhysicsKit::Settings().skinWidth;
}

void PhysicsManager::CheckConsistency() {
    m_SolverIterationCount = std::clamp(m_SolverIterationCount, 1, kMaxSolverIterations);
    if (m_LayerCollisionMatrix.size() < kLayerCount) m_LayerCollisionMatrix.resize(kLayerCount, kAllLayers);
}

void PhysicsManager::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (!GetPhysicsSDK()) return;
    GetPhysicsSDK()->SetSettings(m_KitSettings);
    GetPhysicsScene()->SetGravity(ToKit(m_Gravity));
    ApplyLayerCollisionMatrix();
    ApplyDefaultMaterial();
}

uint32_t PhysicsManager::GetLayerCollisionMask(int layer) const { return m_LayerCollisionMatrix[size_t(layer)]; }

void PhysicsManager::ApplyLayerCollisionMatrix() {
    for (int lower = 0; lower < kLayerCount; ++lower)
        for (int upper = lower; upper < kLayerCount; ++upper)
            GetPhysicsScene()->SetGroupCollisionFlag(lower, upper, GetLayerCollisionMask(lower) >> upper & 1);
}

bool PhysicsManager::IsDefaultMaterial(const PhysicMaterial& material) const {
    return material.GetInstanceID() == m_DefaultMaterial.GetInstanceID();
}

void PhysicsManager::ApplyDefaultMaterial() {
    PhysicMaterial* material = m_DefaultMaterial;
    if (material && material->CopyToDefaultMaterial()) return;
    PhysicsKit::MaterialDesc builtin;
    builtin.dynamicFriction = builtin.staticFriction = kDefaultFriction;
    GetPhysicsScene()->SetMaterial(PhysicsKit::kDefaultMaterial, builtin);
}

// Replaces the scene between levels. A used one has other material indices and pools, and a level has to play the same
// whatever came before it.
void PhysicsManager::RecreateSceneIfEmpty() {
    if (!GetPhysicsScene()->IsEmpty()) return;
    TempVector<PhysicMaterial*> materials = FindObjectsOfClass<PhysicMaterial>(true);
    TempVector<std::optional<PhysicsKit::MaterialDesc>> saved;
    for (PhysicMaterial* material : materials) saved.push_back(material->SaveAndRelease());
    CreatePhysicsScenes();
    for (size_t i = 0; i < materials.size(); ++i) materials[i]->Restore(saved[i]);
    GetPhysicsManager().AwakeAfterLoad(kAwakeFieldsWritten);
}

void PhysicsManager::UpdateRigidbodyOrder(int depth, MemberList<Rigidbody>::Node& node) {
    if (depth >= kMaxDepth)
        ReportError("Too deep hierarchy to perform rigidbody ordering. Nested rigidbodies might look strange");
    m_Bodies[std::min(depth, kMaxDepth)].Add(node);
}

void PhysicsManager::UpdateInterpolationOrder(int depth, MemberList<Rigidbody>::Node& node) {
    m_InterpolatedBodies[std::min(depth, kMaxDepth)].Add(node);
}

/// Colliders don't hear of the poses that physics writes: their shapes have moved with the bodies.
void PhysicsManager::SetColliderTransformMessages(bool enabled) {
    for (ClassID id : m_ColliderClasses) MessageDispatchTables::SetSupported(kOnTransformChanged, id, enabled);
    m_IsWritingPoses = !enabled;
}

template <class Function> static void ForEachParentsFirst(std::span<MemberList<Rigidbody>> buckets, Function function) {
    for (MemberList<Rigidbody>& bucket : buckets) bucket.ForEach(function);
}

void PhysicsManager::SimulatePaused() {
    GetPhysicsScene()->Simulate(0);
    GetPhysicsMessages().ProcessMessages();
}

void PhysicsManager::ResetInterpolatedPoses() {
    ForEachParentsFirst(m_InterpolatedBodies, [](Rigidbody& body) { body.ResetInterpolatedPose(); });
}

void PhysicsManager::Simulate() {
    ForEachParentsFirst(m_InterpolatedBodies, [](Rigidbody& body) { body.RecordPoseBeforeStep(); });
    GetPhysicsScene()->Simulate(GetTimeManager().GetFixedDeltaTime());

    SetColliderTransformMessages(false);
    ForEachParentsFirst(m_Bodies, [](Rigidbody& body) { body.WritePoseToTransform(); });
    SetColliderTransformMessages(true);
    GetPhysicsMessages().ProcessMessages();
}

void PhysicsManager::InterpolatePoses() {
    const float sinceStep = GetTimeManager().GetTimeSinceFixedStep();
    SetColliderTransformMessages(false);
    MessageDispatchTables::SetSupported(kOnTransformChanged, Rigidbody::kClassID, false); // they are only shown there
    ForEachParentsFirst(m_InterpolatedBodies, [=](Rigidbody& body) { body.InterpolatePose(sinceStep); });
    MessageDispatchTables::SetSupported(kOnTransformChanged, Rigidbody::kClassID, true);
    SetColliderTransformMessages(true);
}
