#pragma once
#include "Runtime/Nav/Crowd/Corridor.h"
#include "Runtime/Nav/Crowd/NearbyWalls.h"
#include <limits>

namespace Nav {

constexpr uint8_t NAV_AGENT_AVOID = 1;            // steers around neighbours and walls
constexpr uint8_t NAV_AGENT_CROSS_CONNECTORS = 2; // the crowd moves it across connectors
constexpr uint8_t NAV_AGENT_BRAKE = 4;            // slows down and stops at its goal

enum AgentState : uint8_t { NAV_AGENT_IDLE, NAV_AGENT_MOVING, NAV_AGENT_ON_CONNECTOR, NAV_AGENT_NEAR_CONNECTOR };

constexpr int kAvoidanceTypeCount = 5;
constexpr float kUnknownDistance = std::numeric_limits<float>::infinity();

struct AgentParameters {
    float radius = 0.5f, height = 2;
    float maxAcceleration = 8, maxSpeed = 3.5f;
    int importance = 0; // the less important of two gives way
    uint8_t updateFlags = NAV_AGENT_AVOID | NAV_AGENT_CROSS_CONNECTORS | NAV_AGENT_BRAKE;
    uint8_t avoidanceType = 0; // an index into the crowd's AvoidanceSettings
    uint32_t passMask = 0xFFFFFFFF;
};

/// An upright cylinder that agents steer around; `position` is the middle of its base.
struct CrowdObstacle {
    Vector3f position, velocity;
    float radius = 0, height = 0;
};

struct Neighbour {
    int slot; // among the members, or among the obstacles
    bool isObstacle;
    float time; // seconds until contact
};

/// An agent. Five flags tell how it stands with its path, and several may be set:
///     destinationPending    a search is due or running; the agent may follow an old path meanwhile
///     lacksPath             no search has found a path to its destination yet
///     corridor.isPartial()  the path ends short of the destination
///     corridor.isStale()    the mesh or the filter has changed since the search, so another may find a better path
///     corridor.isValid()    false once the path is broken, and a new one is needed at once
struct CrowdMember : AgentParameters {
    static constexpr float kNotMeasured = -1;
    static constexpr float kPatience = 1; // seconds of being held up

    // The fields that neighbours read come first, next to each other in memory.
    Vector3f position, velocity;
    float heldUpTime = 0;      // seconds for which others have kept it back; falls again as it gets ahead
    bool hasArrived = false;   // it has been at its destination, though others may have pushed it away
    Vector3f desiredVelocity;  // set by steering
    Vector3f previousPosition; // before it moved in this update
    Vector3f newVelocity;      // set by planning
    Vector3f displacement;     // set by each pass of collision resolution
    Vector3f actualVelocity;   // its real motion in the last update, after collisions and walls
    float desiredSpeed = 0;
    float remainingDistance = kNotMeasured;
    float topologyTimer = 0; // seconds since its corridor was last searched for a shortcut
    float caution = 0;       // seconds for which it still approaches corners slowly
    float connectorWait = 0; // seconds that it has spent near the connector ahead
    AgentState state = NAV_AGENT_IDLE;
    bool active = false; // the slot is in use
    bool stopped = false;
    bool braking = false;   // it slows down for its goal in this update
    bool isOpposed = false; // a neighbour that doesn't go the same way is in front of it
    bool destinationPending = false;
    bool lacksPath = false;

    FixedList<Neighbour, 8> neighbours; // the most urgent first
    Corners corners;
    Corridor corridor;
    NearbyWalls walls;

    bool isOnConnector() const { return state == NAV_AGENT_ON_CONNECTOR; }
    bool isPatient() const { return heldUpTime < kPatience; }
    bool avoids() const { return (updateFlags & NAV_AGENT_AVOID) && !isOnConnector(); }
    float distanceAlong(const Corners& ahead) const; // to the target; kUnknownDistance if they end before it

    /// Its share in giving way to the other. Equals take half each, which may block a doorway for good. Once one of
    /// them has lost its patience, the one that has arrived makes way, or else the one that is still patient, or else
    /// the higher slot.
    float yieldsTo(const CrowdMember& other) const {
        if (importance != other.importance) return importance < other.importance ? 1 : 0;
        if (isPatient() && other.isPatient()) return 0.5f;
        if (hasArrived != other.hasArrived) return hasArrived ? 1 : 0;
        if (isPatient() != other.isPatient()) return isPatient() ? 1 : 0;
        return &other < this ? 1 : 0;
    }
};

struct ConnectorCrossing {
    Vector3f startPoint; // where the agent stood when it began
    Vector3f entry, exit;
    PolyHandle connector = 0; // 0 while it isn't crossing
    float progress = 0;       // in metres of the distance from entry to exit, of which the run-up takes the first part
};

/// A small set of handles, with linear search.
class HandleSet {
public:
    void reset(size_t capacity) {
        m_Handles.clear();
        m_Handles.reserve(capacity);
    }
    bool contains(PolyHandle handle) const { return std::ranges::find(m_Handles, handle) != m_Handles.end(); }
    void add(PolyHandle handle) {
        if (!contains(handle)) m_Handles.push_back(handle);
    }
    void remove(PolyHandle handle) { std::erase(m_Handles, handle); }

private:
    Array<PolyHandle> m_Handles;
};

} // namespace Nav
