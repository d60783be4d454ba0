#include "Runtime/Nav/Crowd/CrowdStages.h"
#include "Runtime/Nav/Geometry.h"

namespace Nav {

static constexpr float kRelaxation = 0.7f; // damps separation and collision response, against overshooting

// ---- steering

/// The straight way to the goal, seen from above. `limit` if it is longer, or if corners lie before the goal.
static float goalDistance(const CrowdMember& member, float limit) {
    const Corners& corners = member.corners;
    if (!corners.empty() && !(corners.back().flags & NAV_CORNER_END)) return limit;
    return std::min(limit,
                    distance2D(member.position, corners.empty() ? member.corridor.target() : corners.back().point));
}

/// An agent that is carried past a corner comes back slowly enough to turn there. Otherwise a fast one could sway in
/// front of a narrow doorway for good.
static float speedToCorner(CrowdMember& member, const Vector3f& direction, float dt) {
    constexpr float kCautionTime = 2; // seconds
    if (member.corners.empty() || (member.corners[0].flags & NAV_CORNER_END)) return member.maxSpeed;
    const bool isCarriedPast = dot2D(member.velocity, direction) < 0;
    member.caution = isCarriedPast ? kCautionTime : std::max(member.caution - dt, 0.f);
    if (member.caution == 0) return member.maxSpeed;
    const float room = distance2D(member.position, member.corners[0].point);
    return std::min(member.maxSpeed, std::sqrt(2 * member.maxAcceleration * room));
}

static void brake(CrowdMember& member, float dt) {
    constexpr float kArrivalMargin = 0.0001f;
    const float brakingDistance = 2 * member.radius, remaining = goalDistance(member, brakingDistance);
    const float speed = Magnitude(member.velocity), step = speed * dt;
    const bool isNear = remaining < brakingDistance;
    const bool arrives = isNear && remaining < step + kArrivalMargin;
    const bool overshoots = brakingDistance < step && goalDistance(member, step) < step; // too fast to be near before
    if (arrives || overshoots) {
        member.desiredSpeed = 0;
        member.corridor.jumpToTarget();
        member.position = member.corridor.position();
        member.velocity = {};
    } else if (isNear && remaining * member.maxSpeed < brakingDistance * speed)
        member.desiredSpeed = speed - square(speed) * dt / (2 * remaining); // constant deceleration, to 0 at the goal
    else
        return;
    member.walls.reset();
    member.braking = true;
}

static void separate(CrowdMember& member, const CrowdView& crowd) {
    constexpr float kReachInRadii = 2.5f, kSamePlace = 0.00001f;
    const float sqrReach = square(kReachInRadii * member.radius);
    Vector3f sum;
    float count = 0;
    for (const Neighbour& neighbour : member.neighbours) {
        if (neighbour.isObstacle) continue;
        const CrowdMember& other = crowd.members[neighbour.slot];
        const Vector3f away = flatten(member.position - other.previousPosition); // its position jumps when it arrives
        const float sqrApart = SqrMagnitude(away);
        if (sqrApart < kSamePlace || sqrApart > sqrReach) continue;
        const float share = 2 * member.yieldsTo(other);
        sum += away * ((1 - sqrApart / sqrReach) * kRelaxation * share / std::sqrt(sqrApart));
        ++count;
    }
    if (count == 0) return;
    member.desiredVelocity += sum / count;
    // The ratio of the squares makes an agent slower the harder it is pushed.
    if (const float sqrSpeed = SqrMagnitude(member.desiredVelocity); sqrSpeed > square(member.desiredSpeed))
        member.desiredVelocity *= square(member.desiredSpeed) / sqrSpeed;
}

/// Whether the member wants to get past a neighbour that doesn't go the same way.
static bool isOpposed(const CrowdMember& member, const CrowdView& crowd) {
    const auto goalOf = [](const CrowdMember& agent) {
        return agent.corners.empty() ? agent.previousPosition : agent.corners[0].point;
    };
    return std::ranges::any_of(member.neighbours, [&](const Neighbour& neighbour) {
        if (neighbour.isObstacle) return false;
        const CrowdMember& other = crowd.members[neighbour.slot];
        return dot2D(goalOf(member) - goalOf(other), other.previousPosition - member.previousPosition) >
               square(member.radius);
    });
}

void steer(CrowdMember& member, const CrowdView& crowd, float dt) {
    member.braking = false;
    member.desiredSpeed = 0;
    member.desiredVelocity = {};
    if (member.state == NAV_AGENT_IDLE || member.isOnConnector()) return;

    Vector3f direction;
    if (member.state == NAV_AGENT_MOVING) {
        if (!member.corners.empty())
            direction = direction2D(member.corners[0].point - member.position);
        else if (!member.corridor.path().empty())
            direction = direction2D(member.corridor.target() - member.position);
        if (!member.stopped) member.desiredSpeed = speedToCorner(member, direction, dt);
    }
    if (member.updateFlags & NAV_AGENT_BRAKE) brake(member, dt);
    member.isOpposed = isOpposed(member, crowd);
    member.desiredVelocity = direction * member.desiredSpeed;
    separate(member, crowd);
}

// ---- planning and integration

static VelocityPlanner::Mover asMover(const CrowdMember& member) {
    return {member.position, member.velocity, member.desiredVelocity, member.radius};
}

void planVelocity(CrowdMember& member, const CrowdView& crowd, VelocityPlanner& planner,
                  const AvoidanceSettings& settings) {
    if (member.isOnConnector()) return;
    member.newVelocity = member.desiredVelocity;
    if (!member.avoids()) return;

    planner.reset();
    for (const Neighbour& neighbour : member.neighbours)
        if (neighbour.isObstacle) {
            const CrowdObstacle& obstacle = crowd.obstacles[neighbour.slot];
            planner.addCircle({obstacle.position, obstacle.velocity, obstacle.velocity, obstacle.radius}, 1);
        } else {
            const CrowdMember& other = crowd.members[neighbour.slot];
            planner.addCircle(asMover(other), member.yieldsTo(other));
        }
    for (const NearbyWalls::Segment& wall : member.walls.segments)
        if (area2(member.position, wall.p, wall.q) >= 0) planner.addSegment(wall.p, wall.q); // the wall faces the agent
    planner.sample(asMover(member), member.desiredSpeed, settings, member.newVelocity);
}

static Vector3f approach(const Vector3f& from, const Vector3f& to, float mostChange) {
    const float change = distance(from, to);
    return change <= mostChange ? to : pointAlong(from, to, mostChange / change);
}

void integrate(CrowdMember& member, float dt) {
    member.previousPosition = member.position;
    if (member.isOnConnector()) return;
    member.position += member.velocity * dt;

    const float mostChange = member.maxAcceleration * dt;
    if (!member.braking) {
        member.velocity = approach(member.velocity, member.newVelocity, mostChange);
        return;
    }
    if (SqrMagnitude(member.desiredVelocity) > SqrMagnitude(member.velocity)) // only speeding up is limited
        member.desiredVelocity = approach(member.velocity, member.desiredVelocity, mostChange);
    member.velocity = member.newVelocity = member.desiredVelocity;
}

// ---- collisions

void measureDisplacement(CrowdMember& member, const CrowdView& crowd, float dt) {
    constexpr float kSamePlace = 0.0001f, kSidestep = 0.01f; // seconds at the desired speed
    // Agents that have got into each other in a jam part smoothly, but a fast one pushes the others as far as it moves.
    // Obstacles, which may be vehicles, push them at once.
    float farthest = member.radius / 8;
    Vector3f sum;
    float count = 0;
    const auto pushFrom = [&](const auto& other, float share, ptrdiff_t index) {
        const Vector3f away = flatten(member.position - other.position);
        const float contact = member.radius + other.radius;
        if (SqrMagnitude(away) > square(contact)) return;
        ++count;
        if (const float apart = Magnitude(away); apart >= kSamePlace) {
            sum += away * ((contact - apart) * share * kRelaxation / apart);
            return;
        }
        Vector3f left{-member.desiredVelocity.z, 0, member.desiredVelocity.x};
        if (left == Vector3f()) left.x = 1; // two that stand must part as well
        sum += (index < &member - crowd.members ? left : -left) * kSidestep;
    };
    for (const Neighbour& neighbour : member.neighbours)
        if (neighbour.isObstacle) {
            pushFrom(crowd.obstacles[neighbour.slot], 1, std::ssize(crowd.activeMembers));
            farthest = FLT_MAX;
        } else {
            const CrowdMember& other = crowd.members[neighbour.slot];
            pushFrom(other, member.yieldsTo(other), neighbour.slot);
            farthest = std::max(farthest, Magnitude(other.velocity) * dt);
        }
    if (count > 0) sum /= count;
    const float push = Magnitude(sum);
    member.displacement = push > farthest ? sum * (farthest / push) : sum;
}

// ---- crossings

bool advanceCrossing(CrowdMember& member, ConnectorCrossing& crossing, float dt) {
    constexpr float kSpeedFactor = 2;
    constexpr float kLongestRunUp = 0.15f; // as a fraction of the length
    constexpr float kLeastLean = 0.01f; // per metre; less is rounding, which would turn an agent on an upright ladder
    const float length = distance(crossing.entry, crossing.exit);
    crossing.progress += kSpeedFactor * member.maxSpeed * dt;
    if (crossing.progress >= length) return false;

    const auto follow = [&](const Vector3f& from, const Vector3f& to, float fraction) {
        member.position = pointAlong(from, to, fraction);
        const bool hasHeading = distance2D(from, to) > kLeastLean * distance(from, to);
        member.velocity = hasHeading ? direction2D(to - from) * member.maxSpeed : Vector3f();
    };
    const float runUp = std::min(kConnectorReach * member.radius, kLongestRunUp * length);
    if (crossing.progress < runUp)
        follow(crossing.startPoint, crossing.entry, crossing.progress / runUp);
    else
        follow(crossing.entry, crossing.exit, (crossing.progress - runUp) / (length - runUp));
    return true;
}

} // namespace Nav
