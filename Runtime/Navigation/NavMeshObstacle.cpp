#include "Runtime/Navigation/NavMeshObstacle.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/MeshRenderers/LocalBounds.h"
#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Navigation/NavMeshManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void NavMeshObstacle::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Shape.radius, "m_Radius");
    transfer.Transfer(m_Shape.height, "m_Height");
    transfer.Transfer(m_MoveThreshold, "m_MoveThreshold");
    transfer.Transfer(m_Carve, "m_Carve");
}
IMPLEMENT_TRANSFER(NavMeshObstacle)

void NavMeshObstacle::CheckConsistency() {
    Super::CheckConsistency();
    m_Shape = m_Shape.WithSomeSize();
    m_MoveThreshold = std::max(0.f, m_MoveThreshold);
}

void NavMeshObstacle::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Shape = {};
    m_MoveThreshold = 0;
    m_Carve = false;
}

void NavMeshObstacle::ResetFromContext() {
    m_Shape = UprightCylinder::FitTo(*this).value_or(UprightCylinder()).WithSomeSize();
    PushToCrowd();
}

void NavMeshObstacle::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (IsActiveAndEnabled()) UpdateCarveState();
}

void NavMeshObstacle::JoinManager() {
    LookupNavMeshManager()->EnrolObstacle(*this, m_ManagerIndex);
    UpdateCarveState();
}

void NavMeshObstacle::LeaveManager() {
    RemoveCrowdObstacle();
    LookupNavMeshManager()->DismissObstacle(m_ManagerIndex);
    LookupNavMeshManager()->GetCarvingTracker().RemoveRecord(m_CarvingIndex);
}

void NavMeshObstacle::UpdateCarveState() {
    CarvingTracker& tracker = LookupNavMeshManager()->GetCarvingTracker();
    if (m_Carve) {
        tracker.AddRecord(*this, m_CarvingIndex);
        RemoveCrowdObstacle();
    } else {
        tracker.RemoveRecord(m_CarvingIndex);
        AddCrowdObstacle();
    }
    m_MustCarve = true;
}

// ---- in the crowd

UprightCylinder NavMeshObstacle::ObstacleShape() const {
    return m_Shape.ScaledBy(GetVisibleScale(*GetGameObject()->GetTransform()));
}

void NavMeshObstacle::AddCrowdObstacle() {
    if (Nav::AgentCrowd* crowd = LookupNavMeshManager()->GetCrowd(); crowd && m_CrowdHandle < 0)
        m_CrowdHandle = crowd->takeObstacleSlot();
    PushToCrowd();
}

void NavMeshObstacle::RemoveCrowdObstacle() {
    if (m_CrowdHandle >= 0) LookupNavMeshManager()->GetCrowd()->freeObstacleSlot(std::exchange(m_CrowdHandle, -1));
}

void NavMeshObstacle::PushToCrowd() {
    if (m_CrowdHandle < 0) return;
    Nav::AgentCrowd& crowd = *LookupNavMeshManager()->GetCrowd();
    const UprightCylinder shape = ObstacleShape();
    crowd.setObstaclePosition(m_CrowdHandle, GetGameObject()->GetTransform()->GetPosition());
    crowd.setObstacleSize(m_CrowdHandle, shape.radius, shape.height);
}

void NavMeshObstacle::TransformChanged(int changes) {
    m_Changes |= changes;
    if (changes & (kPositionChanged | kScaleChanged)) PushToCrowd();
}

void NavMeshObstacle::VelocityChanged(const Vector3f& velocity) {
    if (m_CrowdHandle >= 0) LookupNavMeshManager()->GetCrowd()->setObstacleVelocity(m_CrowdHandle, velocity);
}

// ---- carving

CarveShape NavMeshObstacle::TakeCarveSnapshot() {
    const Transform& transform = *GetGameObject()->GetTransform();
    CarveShape shape{transform.GetLocalToWorldMatrix(), {m_Shape.radius, m_Shape.height, m_Shape.radius}};
    if (AABB bounds; CalculateLocalBoundsFromRendererOrMesh(*GetGameObject(), bounds))
        shape.halfExtents = bounds.extent;

    transform.GetWorldPositionAndRotation(m_CarvedPosition, m_CarvedRotation);
    m_CarvedScale = transform.GetLossyScale();
    m_CarvedSqrExtents = SqrMagnitude(shape.halfExtents);
    m_Changes = 0;
    m_MustCarve = false;
    return shape;
}

bool NavMeshObstacle::NeedsRecarve() const {
    if (m_MustCarve) return true;
    const Transform& transform = *GetGameObject()->GetTransform();
    const float sqrThreshold = m_MoveThreshold * m_MoveThreshold;
    if ((m_Changes & kPositionChanged) && SqrMagnitude(transform.GetPosition() - m_CarvedPosition) > sqrThreshold)
        return true;
    if ((m_Changes & kRotationChanged) && transform.GetRotation() != m_CarvedRotation) {
        const float angle = AngularDistance(transform.GetRotation(), m_CarvedRotation);
        if (angle * angle * m_CarvedSqrExtents * SqrMagnitude(m_CarvedScale) > sqrThreshold) return true;
    }
    return (m_Changes & kScaleChanged) &&
           m_CarvedSqrExtents * SqrMagnitude(m_CarvedScale - transform.GetLossyScale()) > sqrThreshold;
}
