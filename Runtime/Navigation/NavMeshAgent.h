#pragma once
#include "Runtime/Navigation/UprightCylinder.h"
#include "Runtime/Objects/Behaviour.h"
#include <optional>

namespace Nav {
struct AgentParameters;
struct CrowdMember;
} // namespace Nav

/// The stored fields of a NavMeshAgent, with their defaults.
struct NavMeshAgentValues {
    UprightCylinder m_Shape; // before scaling
    float m_BaseOffset = 0;  // how far the pivot lies above the feet, in local space
    float m_Speed = 3.5f;
    float m_AngularSpeed = 120; // degrees a second
    float m_Acceleration = 8;
    float m_StoppingDistance = 0;    // 0 never counts as arrival
    int m_ObstacleAvoidanceType = 4; // 0 for none, up to 4 for the most thorough
    uint32_t m_WalkableMask = 0xFFFFFFFF;
    int avoidancePriority = 50; // 0 to 99; agents give way to those with lower values
    bool m_AutoTraverseOffMeshLink = true;
    bool m_AutoBraking = true;
    bool m_AutoRepath = true;
};

/// Walks its game object over the navigation mesh, as a member of the crowd. Every frame it writes the position and the
/// heading to its transform; when someone else moves the transform, the agent goes there.
class NavMeshAgent : public Behaviour, private NavMeshAgentValues {
    ENGINE_CLASS(NavMeshAgent, Behaviour, 195)
public:
    bool IsPlaced() const { return m_CrowdHandle >= 0; }

    // These two report an agent that isn't placed.
    bool SetDestination(const Vector3f& target); // false without ground near it; the path then stays
    float GetRemainingDistance() const;          // infinite while the end is more than three corners away

    bool HasArrived() const; // within its stopping distance of the target, not only at the end of a partial path
    bool IsFollowingPath() const;
    bool IsCrossingConnector() const;
    bool IsPathOutdated() const;
    void ApplyBaseOffset(float offset);
    Nav::AgentParameters MakeCrowdParameters() const;

    // For the manager
    void PlaceOrRevalidate();
    bool CanWalkOn() const; // a change of the mesh has left its path usable
    void Replan();          // it follows its old path until a new one is found
    void TakeOutOfCrowd();
    uint32_t CurrentConnectorOf() const; // 0 for none
    void SetCurrentConnector(uint32_t connector);
    void AfterCrowdUpdate();
    void WriteBackPose(float deltaTime);

    void TransformChanged(int changes);
    void AwakeAfterLoad(AwakeMode mode) override;
    void CheckConsistency() override;
    void ResetToDefaults() override;
    void ResetFromContext() override;

protected:
    void JoinManager() override;
    void LeaveManager() override;

private:
    static constexpr float kUnset = std::numeric_limits<float>::infinity();

    const Nav::CrowdMember& GetMember() const;
    Vector3f GetLocalFeet() const { return {0, -m_BaseOffset, 0}; }
    Vector3f GetFeet() const; // in world space
    bool RequirePlaced(const char* operation) const;
    void PlaceInCrowd();
    void RevalidateAfterMeshChange();
    void PushAgentParameters();
    bool NeedsNewPath(float remainingDistance) const;
    void TurnToward(const Vector3f& velocity, float deltaTime);

    std::optional<Vector3f> m_Destination; // as requested, wherever its path may end
    float m_Heading = kUnset;              // radians; read from the transform when it is unset
    int m_CrowdHandle = -1, m_ManagerIndex = -1;
    uint32_t m_TargetPolygon = 0; // the destination's; 0 without one, or if the next needs a search
};
