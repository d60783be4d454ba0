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
    const int list = std::min(depth, kDepthCount - 1);
    m_ByDepth[list].Add(rigidbody.m_DepthNode);
    rigidbody.m_PlaceByDepth = uint64_t(list) << 56 | ++m_LastPlace;
    m_AreListsDirty = true;
}

void Physics2DManager::RestoreAfterStep(Rigidbody2D& rigidbody) { m_AngleTargets.Add(rigidbody.m_AngleTargetNode); }

void Physics2DManager::RemoveRigidbody(Rigidbody2D& rigidbody) {
    rigidbody.m_DepthNode.Leave();
    rigidbody.m_InterpolationNode.Leave();
    rigidbody.m_AngleTargetNode.Leave();
}

/// For the poses after a step. Colliders don't hear of these changes: they would rebuild their fixtures.
void Physics2DManager::SetTransformMessagesEnabled(bool enabled) {
    for (ClassID id : m_ColliderClassIDs) MessageDispatchTables::SetSupported(kOnTransformChanged, id, enabled);
    m_IsWritingPoses = !enabled;
}

/// For poses in which bodies are only shown. The bodies don't hear of these changes either: they stay where they are.
void Physics2DManager::SetShowingPoses(bool isShowing) {
    SetTransformMessagesEnabled(!isShowing);
    MessageDispatchTables::SetSupported(kOnTransformChanged, Rigidbody2D::kClassID, !isShowing);
}

void Physics2DManager::Simulate() {
    const Physics2DSettings& settings = GetPhysics2DSettings();
    // Before the step, or the first one of a new shot would be seen as a jump.
    if (std::exchange(m_AreListsDirty, false)) CollectInterpolated();
    m_Interpolated.ForEach([](Rigidbody2D& rigidbody) { rigidbody.RecordPoseBeforeStep(); });
    GetPhysics2DWorld().Step(GetTimeManager().GetFixedDeltaTime(), settings.m_VelocityIterations,
                             settings.m_PositionIterations);
    WritePosesBack();
    m_Interpolated.ForEach([](Rigidbody2D& rigidbody) { rigidbody.RecordPoseAfterStep(); });

    const ImmediateDestroyBan ban;
    m_Listener.SendContactMessages();
}

void Physics2DManager::CollectInterpolated() {
    for (MemberList<Rigidbody2D>& rigidbodies : m_ByDepth)
        rigidbodies.ForEach([&](Rigidbody2D& rigidbody) {
            rigidbody.m_InterpolationNode.Leave();
            if (rigidbody.m_Interpolate != Rigidbody2D::kNoInterpolation)
                m_Interpolated.Add(rigidbody.m_InterpolationNode);
        });
}

static uint64_t GetPlace(const Rigidbody2D* rigidbody) { return rigidbody->GetPlaceByDepth(); }

/// Collects the rigid bodies that the step may have moved, and those with an angle target, which may be asleep.
void Physics2DManager::CollectMoved() {
    GetPhysics2DWorld().ForEachMovingBody([&](const Solver2D::Body& body) {
        if (auto* rigidbody = static_cast<Rigidbody2D*>(body.GetUserData())) m_Moved.push_back(rigidbody);
    });
    std::ranges::reverse(m_Moved); // oldest first, which mostly is the right order already
    m_AngleTargets.ForEach([&](Rigidbody2D& rigidbody) { m_Moved.push_back(&rigidbody); });
    if (!std::ranges::is_sorted(m_Moved, std::less(), GetPlace)) std::ranges::sort(m_Moved, std::less(), GetPlace);
    m_Moved.erase(std::unique(m_Moved.begin(), m_Moved.end()), m_Moved.end());
}

/// Writing another body's pose may wake this one. Its pose is then written in the same pass, if its turn is yet to
/// come.
void Physics2DManager::RigidbodyWoke(Rigidbody2D& rigidbody) {
    const auto place = std::ranges::lower_bound(m_Moved, GetPlace(&rigidbody), std::less(), GetPlace);
    const bool isThere = place != m_Moved.end() && *place == &rigidbody;
    if (size_t(place - m_Moved.begin()) > m_WrittenCount && !isThere) m_Moved.insert(place, &rigidbody);
}

void Physics2DManager::WritePosesBack() {
    SetTransformMessagesEnabled(false);
    CollectMoved();
    for (; m_WrittenCount < m_Moved.size(); ++m_WrittenCount) {
        Rigidbody2D& rigidbody = *m_Moved[m_WrittenCount];
        rigidbody.RestoreAfterAngleTarget();
        rigidbody.RestoreGravityAfterRootMotion();
        rigidbody.WritePoseToTransform();
    }
    m_Moved.clear();
    m_WrittenCount = 0;
    SetTransformMessagesEnabled(true);
}

void Physics2DManager::ResetInterpolatedPoses() {
    SetShowingPoses(true);
    m_Interpolated.ForEach([](Rigidbody2D& rigidbody) { rigidbody.ResetInterpolatedPose(); });
    SetShowingPoses(false);
    for (MemberList<Rigidbody2D>& rigidbodies : m_ByDepth)
        rigidbodies.ForEach([](Rigidbody2D& rigidbody) { rigidbody.ReturnToTransform(); });
}

void Physics2DManager::InterpolatePoses() {
    const float sinceStep = GetTimeManager().GetTimeSinceFixedStep();
    SetShowingPoses(true);
    m_Interpolated.ForEach([=](Rigidbody2D& rigidbody) { rigidbody.InterpolatePose(sinceStep); });
    SetShowingPoses(false);
}
