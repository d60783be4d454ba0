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
void Physics2DManager::DriveInSteps(Rigidbody2D& rigidbody) { m_Driven.Add(rigidbody.m_DrivenNode); }

void Physics2DManager::RemoveRigidbody(Rigidbody2D& rigidbody) {
    rigidbody.m_DepthNode.Leave();
    rigidbody.m_InterpolationNode.Leave();
    rigidbody.m_AngleTargetNode.Leave();
    rigidbody.m_DrivenNode.Leave();
}

/// Disabled while poses are written: colliders would rebuild their fixtures, as if a script had moved them.
void Physics2DManager::SetTransformMessagesEnabled(bool enabled) {
    for (ClassID id : m_ColliderClassIDs) MessageDispatchTables::SetSupported(kOnTransformChanged, id, enabled);
    m_IsWritingPoses = !enabled;
}

void Physics2DManager::Simulate() {
    const Physics2DSettings& settings = GetPhysics2DSettings();
    m_Interpolated.ForEach([](Rigidbody2D& rigidbody) { rigidbody.RecordPoseBeforeStep(); });
    m_Driven.ForEach([](Rigidbody2D& rigidbody) { rigidbody.BeginDrivenStep(); });
    GetPhysics2DWorld().Step(GetTimeManager().GetFixedDeltaTime(), settings.m_VelocityIterations,
                             settings.m_PositionIterations);
    m_Driven.ForEach([](Rigidbody2D& rigidbody) { rigidbody.EndDrivenStep(); });
    WritePosesBack();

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
    if (std::exchange(m_AreListsDirty, false)) CollectInterpolated();
    SetTransformMessagesEnabled(false);
    CollectMoved();
    for (; m_WrittenCount < m_Moved.size(); ++m_WrittenCount) {
        Rigidbody2D& rigidbody = *m_Moved[m_WrittenCount];
        rigidbody.RestoreAfterAngleTarget();
        rigidbody.WritePoseToTransform();
    }
    m_Moved.clear();
    m_WrittenCount = 0;
    SetTransformMessagesEnabled(true);
}

void Physics2DManager::InterpolatePoses() {
    m_Driven.ForEach([](Rigidbody2D& rigidbody) { rigidbody.EndDrivenFrame(); });
    const float elapsed = GetTimeManager().GetTimeSinceFixedStep();
    const float fraction = std::clamp(elapsed / GetTimeManager().GetFixedDeltaTime(), 0.f, 1.f);

    // These poses are only for display: no body follows them.
    SetTransformMessagesEnabled(false);
    MessageDispatchTables::SetSupported(kOnTransformChanged, Rigidbody2D::kClassID, false);
    m_Interpolated.ForEach([&](Rigidbody2D& rigidbody) { rigidbody.InterpolatePose(elapsed, fraction); });
    MessageDispatchTables::SetSupported(kOnTransformChanged, Rigidbody2D::kClassID, true);
    SetTransformMessagesEnabled(true);
}
