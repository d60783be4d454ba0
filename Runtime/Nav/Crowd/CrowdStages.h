#pragma once
#include "Runtime/Nav/Crowd/CrowdMember.h"
#include "Runtime/Nav/Crowd/NeighbourGrid.h"
#include "Runtime/Nav/Crowd/VelocityPlanner.h"

// The stages of a crowd's update, for one member each. A stage writes that member alone, and reads of the others only
// what no one writes in the same stage: so members can be handled in any order, on any thread, with the same result.
namespace Nav {

constexpr float kLookAheadTime = 2;      // seconds
constexpr float kConnectorReach = 2.25f; // how near to a connector a crossing starts, in agent radii

/// What a member sees of the others. The grid numbers the active members first, then the active obstacles.
struct CrowdView {
    const CrowdMember* members;
    const CrowdObstacle* obstacles;
    std::span<const int> activeMembers, activeObstacles;
    const NeighbourGrid& grid;
};

/// The box that a member or an obstacle sweeps in the look-ahead time.
NeighbourGrid::Box sweptBox(const auto& mover) {
    const Vector3f ahead = mover.position + mover.velocity * kLookAheadTime;
    const Vector3f low = Min(mover.position, ahead), high = Max(mover.position, ahead);
    return {low.x - mover.radius, low.z - mover.radius, high.x + mover.radius, high.z + mover.radius};
}

// Sensing.cpp
void collectNeighbours(CrowdMember& member, const CrowdView& crowd);
void updateWalls(CrowdMember& member, NavMeshQuery& query, const QueryFilter& filter);
void updateCorners(CrowdMember& member, const NavMeshQuery& query, const QueryFilter& filter);
void checkPath(CrowdMember& member, const NavMeshQuery& query, const QueryFilter& filter);
void settleOnMesh(CrowdMember& member, NavMeshQuery& query, const QueryFilter& filter, float dt);

// Movement.cpp
void steer(CrowdMember& member, const CrowdView& crowd, float dt);
void planVelocity(CrowdMember& member, const CrowdView& crowd, VelocityPlanner& planner,
                  const AvoidanceSettings& settings);
void integrate(CrowdMember& member, float dt);
void measureDisplacement(CrowdMember& member, const CrowdView& crowd, float dt);
/// Returns false when the crossing is over.
bool advanceCrossing(CrowdMember& member, ConnectorCrossing& crossing, float dt);

} // namespace Nav
