#include "Runtime/Navigation/NavMeshAgent.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Nav/Crowd/AgentCrowd.h"
#include "Runtime/Navigation/NavMeshLayers.h"
#include "Runtime/Navigation/NavMeshManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Objects/VisiblePose.h"
#include "Runtime/Transfer/Transfer.h"
#include <numbers>

static constexpr int kLowestAvoidancePriority = 99;

static Nav::AgentCrowd& GetCrowd() { return *LookupNavMeshManager()->GetCrowd(); }
const Nav::CrowdMember& NavMeshAgent::GetMember() const { return GetCrowd().agent(m_CrowdHandle); }
Vector3f NavMeshAgent::GetFeet() const { return GetGameObject()->GetTransform()->TransformPoint(GetLocalFeet()); }

// ---- settings

template <class Kind> void NavMeshAgent::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Shape.radius, "m_Radius");
    transfer.Transfer(m_Speed, "m_Speed");
    transfer.Transfer(m_Acceleration, "m_Acceleration");
    transfer.Transfer(avoidancePriority, "avoidancePriority");
    transfer.Transfer(m_AngularSpeed, "m_AngularSpeed");
    transfer.Transfer(m_StoppingDistance, "m_StoppingDistance");
    transfer.Transfer(m_AutoTraverseOffMeshLink, "m_AutoTraverseOffMeshLink");
    transfer.Transfer(m_AutoBraking, "m_AutoBraking");
    transfer.Transfer(m_AutoRepath, "m_AutoRepath");
    transfer.Align();
    transfer.Transfer(m_Shape.height, "m_Height");
    transfer.Transfer(m_BaseOffset, "m_BaseOffset");
    transfer.Transfer(m_WalkableMask, "m_WalkableMask");
    transfer.Transfer(m_ObstacleAvoidanceType, "m_ObstacleAvoidanceType");
}
IMPLEMENT_TRANSFER(NavMeshAgent)

void NavMeshAgent::ResetToDefaults() {
    Super::ResetToDefaults();
    static_cast<NavMeshAgentValues&>(*this) = {};
}

void NavMeshAgent::CheckConsistency() {
    constexpr float kHighestSpeed = 1e15f;
    Super::CheckConsistency();
    avoidancePriority = std::clamp(avoidancePriority, 0, kLowestAvoidancePriority);
    m_ObstacleAvoidanceType = std::clamp(m_ObstacleAvoidanceType, 0, Nav::kAvoidanceTypeCount - 1);
    for (float* value : {&m_Speed, &m_StoppingDistance, &m_Acceleration, &m_AngularSpeed})
        *value = std::max(0.f, *value);
    m_Speed = std::min(m_Speed, kHighestSpeed);
    m_Shape = m_Shape.WithSomeSize();
    if (!std::isfinite(m_BaseOffset)) m_BaseOffset = 0; // it goes into the transform's position
}

void NavMeshAgent::ResetFromContext() {
    const std::optional<UprightCylinder> fitted = UprightCylinder::FitTo(*this);
    m_Shape = fitted.value_or(UprightCylinder());
    PushAgentParameters();
    ApplyBaseOffset(fitted ? fitted->height / 2 : 0);
}

void NavMeshAgent::ApplyBaseOffset(float offset) {
    m_BaseOffset = offset;
    if (IsPlaced()) GetGameObject()->GetTransform()->MovePivotToWorldPoint(GetMember().position, GetLocalFeet());
}

Nav::AgentParameters NavMeshAgent::MakeCrowdParameters() const {
    const UprightCylinder shape = m_Shape.ScaledBy(GetVisibleScale(*GetGameObject()->GetTransform())).WithSomeSize();
    const int flags = (m_ObstacleAvoidanceType ? Nav::NAV_AGENT_AVOID : 0) |
                      (m_AutoTraverseOffMeshLink ? Nav::NAV_AGENT_CROSS_CONNECTORS : 0) |
                      (m_AutoBraking ? Nav::NAV_AGENT_BRAKE : 0);
    return {.radius = shape.radius,
            .height = shape.height,
            .maxAcceleration = m_Acceleration,
            .maxSpeed = m_Speed,
            .importance = kLowestAvoidancePriority - avoidancePriority,
            .updateFlags = uint8_t(flags),
            .avoidanceType = uint8_t(m_ObstacleAvoidanceType),
            .passMask = m_WalkableMask};
}

void NavMeshAgent::PushAgentParameters() {
    CheckConsistency();
    if (IsPlaced()) GetCrowd().applyAgentParameters(m_CrowdHandle, MakeCrowdParameters());
}

// ---- in and out of the crowd

void NavMeshAgent::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    PushAgentParameters();
}

void NavMeshAgent::JoinManager() {
    LookupNavMeshManager()->EnrolAgent(*this, m_ManagerIndex);
    PlaceInCrowd();
}

void NavMeshAgent::LeaveManager() {
    TakeOutOfCrowd();
    LookupNavMeshManager()->DismissAgent(m_ManagerIndex);
}

void NavMeshAgent::PlaceInCrowd() {
    if (!LookupNavMeshManager()->CrowdQuery())
        return ReportWarning("Failed to create agent because there is no valid NavMesh");
    m_CrowdHandle = GetCrowd().admitAgent(GetFeet(), MakeCrowdParameters());
    if (!IsPlaced())
        return ReportFormatted(__FILE__, __LINE__, kReportWarning, GetInstanceID(),
                               "Failed to create agent because it is not close enough to the NavMesh");

    m_Destination.reset();
    m_Heading = kUnset;
    if (const NavMeshLayers* layers = LookupNavMeshLayers()) {
        float costs[NavMeshLayers::kLayerCount];
        for (unsigned layer = 0; layer < NavMeshLayers::kLayerCount; ++layer) costs[layer] = layers->CostOfLayer(layer);
        GetCrowd().setAreaCosts(m_CrowdHandle, costs);
    }
}

void NavMeshAgent::TakeOutOfCrowd() {
    if (IsPlaced()) GetCrowd().releaseAgent(std::exchange(m_CrowdHandle, -1));
    m_TargetPolygon = 0;
}

void NavMeshAgent::PlaceOrRevalidate() {
    if (IsPlaced())
        RevalidateAfterMeshChange();
    else
        PlaceInCrowd();
}

bool NavMeshAgent::CanWalkOn() const { return IsPlaced() && GetCrowd().canWalkOn(m_CrowdHandle); }

void NavMeshAgent::RevalidateAfterMeshChange() {
    // An agent that joined where an obstacle has just left was put beside it, but its transform hasn't moved yet.
    if (!GetCrowd().resnapAgent(m_CrowdHandle, GetFeet())) return TakeOutOfCrowd();
    if (GetCrowd().isSearching(m_CrowdHandle)) return;
    if (!GetCrowd().isSearchDue(m_CrowdHandle)) m_TargetPolygon = 0;
    Replan();
}

void NavMeshAgent::Replan() {
    if (!m_AutoRepath || !m_Destination) return;
    const Nav::NearestPolygon ground = GetCrowd().findNearest(m_CrowdHandle, *m_Destination);
    if (!ground.handle) return;
    GetCrowd().replan(m_CrowdHandle, ground);
    m_TargetPolygon = ground.handle;
}

// ---- paths

bool NavMeshAgent::RequirePlaced(const char* operation) const {
    if (IsPlaced()) return true;
    ReportErrorAbout(GetInstanceID(), "\"%s\" can only be called on an active agent that has been placed on a NavMesh.",
                     operation);
    return false;
}

bool NavMeshAgent::SetDestination(const Vector3f& target) {
    // A script may have moved it onto the mesh since it was enabled.
    const bool canBePlaced = m_ManagerIndex >= 0 && LookupNavMeshManager()->GetCrowd();
    if (!IsPlaced() && canBePlaced) PlaceInCrowd();
    if (!RequirePlaced("SetDestination")) return false;
    m_Destination = target;
    const Nav::NearestPolygon ground = GetCrowd().findNearest(m_CrowdHandle, target);
    if (!ground.handle) return false;

    // An idle agent's path is the ground on which it stands, wherever scripts or other agents have moved it.
    if (GetMember().state == Nav::NAV_AGENT_IDLE)
        m_TargetPolygon = IsPathOutdated() ? 0 : GetMember().corridor.firstPolygon();
    if (ground.handle != m_TargetPolygon) {
        GetCrowd().requestDestination(m_CrowdHandle, ground);
    } else {
        const bool isSearching = GetMember().destinationPending; // each change would restart the search
        if (IsPathOutdated() && !isSearching) GetCrowd().replan(m_CrowdHandle, ground);
        GetCrowd().shiftDestination(m_CrowdHandle, ground);
    }
    m_TargetPolygon = ground.handle;
    return true;
}

float NavMeshAgent::GetRemainingDistance() const {
    return RequirePlaced("GetRemainingDistance") ? GetCrowd().remainingDistance(m_CrowdHandle) : Nav::kUnknownDistance;
}

bool NavMeshAgent::HasArrived() const {
    return m_TargetPolygon && GetRemainingDistance() < m_StoppingDistance && !GetMember().corridor.isPartial();
}

bool NavMeshAgent::IsFollowingPath() const {
    if (!IsPlaced() || !m_TargetPolygon) return false;
    const Nav::CrowdMember& member = GetMember();
    return member.state == Nav::NAV_AGENT_MOVING ? !member.corners.empty() : member.state != Nav::NAV_AGENT_IDLE;
}

bool NavMeshAgent::IsCrossingConnector() const { return IsPlaced() && GetMember().isOnConnector(); }
bool NavMeshAgent::IsPathOutdated() const { return IsPlaced() && GetMember().corridor.isStale(); }

uint32_t NavMeshAgent::CurrentConnectorOf() const {
    return IsPlaced() ? GetCrowd().crossing(m_CrowdHandle).connector : 0;
}

void NavMeshAgent::SetCurrentConnector(uint32_t connector) {
    if (IsPlaced()) GetCrowd().setCrossingConnector(m_CrowdHandle, connector);
}

/// A path that fell short is tried again at its end, if the mesh has changed since.
bool NavMeshAgent::NeedsNewPath(float remainingDistance) const {
    const Nav::CrowdMember& member = GetMember();
    if (!member.corridor.isValid()) return true;
    // A new request would restart the search in every frame, so that a long one would never end.
    if (member.destinationPending) return false;
    return member.corridor.isPartial() && !member.isOnConnector() && IsPathOutdated() &&
           remainingDistance <= member.radius;
}

void NavMeshAgent::AfterCrowdUpdate() {
    if (!IsPlaced()) return;
    const float remaining = GetRemainingDistance();
    if (m_TargetPolygon && remaining < m_StoppingDistance) // halts at the end of a partial path too
        GetCrowd().setStopFlag(m_CrowdHandle);
    else
        GetCrowd().clearStopFlag(m_CrowdHandle);

    if (!m_AutoRepath || !m_Destination || !NeedsNewPath(remaining)) return;
    m_TargetPolygon = 0;
    SetDestination(*m_Destination);
}

// ---- the transform

void NavMeshAgent::TurnToward(const Vector3f& velocity, float deltaTime) {
    constexpr float kHalfTurn = std::numbers::pi_v<float>, kTurn = 2 * kHalfTurn, kSlowestSqrSpeed = 0.001f;
    const float sqrSpeed = velocity.x * velocity.x + velocity.z * velocity.z;
    if (!(sqrSpeed > kSlowestSqrSpeed)) return;

    float turn = std::atan2(velocity.x, velocity.z) - m_Heading;
    turn -= std::floor(turn / kTurn) * kTurn;
    if (turn > kHalfTurn) turn -= kTurn;
    const float rate = std::min(std::abs(turn) * (std::sqrt(sqrSpeed) + 1), m_AngularSpeed * kHalfTurn / 180);
    m_Heading += std::clamp(turn, -rate * deltaTime, rate * deltaTime);
}

void NavMeshAgent::WriteBackPose(float deltaTime) {
    if (!IsPlaced()) return;
    Transform& transform = *GetGameObject()->GetTransform();
    const Nav::CrowdMember& member = GetMember();
    if (m_Heading == kUnset) m_Heading = QuaternionToEuler(GetFacing(transform)).y;
    TurnToward(member.velocity, deltaTime);
    transform.SetPositionQuietly(member.position - transform.GetLocalToWorldMatrix().TransformVector(GetLocalFeet()));
    const Quaternionf facing{0, std::sin(m_Heading / 2), 0, std::cos(m_Heading / 2)};
    transform.SetRotationQuietly(GetRotationThatFaces(transform, facing));

    // All components hear of the move except agents, which would take it for a teleport.
    MessageDispatchTables::SetSupported(kOnTransformChanged, kClassID, false);
    transform.NotifyTransformChange(kPositionChanged | kRotationChanged);
    MessageDispatchTables::SetSupported(kOnTransformChanged, kClassID, true);
}

void NavMeshAgent::TransformChanged(int changes) {
    if (!IsPlaced()) return;
    if (changes & kPositionChanged) GetCrowd().warpAgent(m_CrowdHandle, GetFeet());
    if (changes & kRotationChanged) m_Heading = kUnset;
    if (changes & kScaleChanged) PushAgentParameters();
}
