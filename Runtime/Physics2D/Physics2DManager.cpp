#include "Runtime/Physics2D/Physics2DManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Physics2DGlobals.h"
#include "Runtime/Physics2D/Physics2DSettings.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Solver2D/Dynamics/World.h"

Physics2DManager::Physics2DManager()
    : m_ColliderClassIDs(ClassRegistry::CollectDerivedClassIDs(Collider2D::kClassID, true)) {}

void Physics2DManager::AddRigidbody(Rigidbody2D& rigidbody) {
    const int depth = rigidbody.GetGameObject()->GetTransform()->GetDepth();
    m_ByDepth[std::min(depth, kDepthCount - 1)].Add(rigidbody.m_DepthNode);
    m_AreListsDirty = true;
}

void Physics2DManager::RemoveRigidbody(Rigidbody2D& rigidbody) {
    rigidbody.m_DepthNode.Leave();
    rigidbody.m_InterpolationNode.Leave();
}

/// Colliders would take the simulation's own motion for a script's, and rebuild their fixtures.
void Physics2DManager::SetTransformMessagesEnabled(bool enabled) {
    for (ClassID id : m_ColliderClassIDs) MessageDispatchTables::SetSupported(kOnTransformChanged, id, enabled);
    m_TransformMessagesEnabled = enabled;
}

void Physics2DManager::Simulate() {
    const Physics2DSettings& settings = GetPhysics2DSettings();
    m_Interpolated.ForEach([](Rigidbody2D& rigidbody) { rigidbody.KeepPreviousPose(); });
    GetPhysics2DWorld().Step(GetTimeManager().GetFixedDeltaTime(), settings.m_VelocityIterations,
                             settings.m_PositionIterations);
    WritePosesBack();

    const bool wasDisallowed = IsImmediateDestroyDisallowed();
    SetDisallowImmediateDestroy(true);
    m_Listener.SendContactMessages();
    SetDisallowImmediateDestroy(wasDisallowed);
}

void Physics2DManager::WritePosesBack() {
    SetTransformMessagesEnabled(false);
    for (List<Rigidbody2D>& rigidbodies : m_ByDepth)
        rigidbodies.ForEach([&](Rigidbody2D& rigidbody) {
            if (m_AreListsDirty) {
                rigidbody.m_InterpolationNode.Leave();
                if (rigidbody.m_Interpolate != Rigidbody2D::kNoInterpolation)
                    m_Interpolated.Add(rigidbody.m_InterpolationNode);
            }
            rigidbody.RestoreAfterAngleTarget();
            rigidbody.WriteStepPose();
        });
    m_AreListsDirty = false;
    SetTransformMessagesEnabled(true);
}

void Physics2DManager::InterpolatePoses() {
    const TimeManager& time = GetTimeManager();
    const float elapsed = float(time.GetTime() - time.GetFixedTime()); // as floats both would be coarse after hours
    const float fraction = std::clamp(elapsed / time.GetFixedDeltaTime(), 0.f, 1.f);

    // These poses are for the eye alone: no body follows them.
    SetTransformMessagesEnabled(false);
    MessageDispatchTables::SetSupported(kOnTransformChanged, Rigidbody2D::kClassID, false);
    m_Interpolated.ForEach([&](Rigidbody2D& rigidbody) { rigidbody.WriteFramePose(elapsed, fraction); });
    MessageDispatchTables::SetSupported(kOnTransformChanged, Rigidbody2D::kClassID, true);
    SetTransformMessagesEnabled(true);
}
