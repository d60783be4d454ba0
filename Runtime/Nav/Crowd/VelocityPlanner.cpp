#include "Runtime/Nav/Crowd/VelocityPlanner.h"
#include "Runtime/Nav/Geometry.h"
#include <numbers>

namespace Nav {

void VelocityPlanner::addCircle(const Mover& other, float weight) {
    Circle circle{};
    circle.mover = other;
    circle.weight = weight;
    m_Circles.push(circle);
}

void VelocityPlanner::prepare(const Mover& agent) {
    constexpr float kSamePlace = 0.00001f, kHeadOn = 0.01f, kTouching = 0.0001f;
    for (Circle& circle : m_Circles) {
        const Mover& other = circle.mover;
        circle.offset = other.position - agent.position;
        circle.clearance = dot2D(circle.offset, circle.offset) - square(other.radius + agent.radius);
        circle.apex = pointAlong(agent.velocity, other.velocity, circle.weight);

        Vector3f toward = circle.offset;
        if (SqrMagnitude(toward) < kSamePlace) toward.x = 1;
        toward = circle.direction = Normalize(toward);
        const Vector3f left{-toward.z, 0, toward.x};
        circle.sideNormal = cross2D(toward, other.desiredVelocity - agent.desiredVelocity) < kHeadOn ? left : -left;
    }
    for (Segment& wall : m_Segments)
        wall.isTouching = distanceToSegment2D(agent.position, wall.p, wall.q).squared < kTouching;
}

void VelocityPlanner::buildPattern(int divisions, int rings) {
    if (divisions == m_PatternDivisions && rings == m_PatternRings) return;
    m_PatternDivisions = divisions;
    m_PatternRings = rings;
    m_Pattern.clear();
    m_Pattern.push({});
    const float step = 2 * std::numbers::pi_v<float> / float(divisions);
    for (int ring = 0; ring < rings; ++ring)
        for (int k = 0; k < divisions; ++k) {
            const float angle = step * (float(k) + (ring % 2 ? 0.5f : 0));
            m_Pattern.push(Vector3f{std::cos(angle), 0, std::sin(angle)} * (float(rings - ring) / float(rings)));
        }
}

float VelocityPlanner::timeToWalls(const Vector3f& position, const Vector3f& candidate, float horizon) const {
    constexpr float kParallel = 0.000001f;
    float earliest = horizon;
    for (const Segment& wall : m_Segments) {
        const Vector3f along = wall.q - wall.p, offset = position - wall.p;
        const float approach = cross2D(candidate, along);
        if (wall.isTouching) {
            if (approach >= 0) return 0;
        } else if (std::abs(approach) >= kParallel) {
            const float t = cross2D(along, offset) / approach, u = cross2D(candidate, offset) / approach;
            if (t >= 0 && u >= 0 && u <= 1) earliest = std::min(earliest, t);
        }
    }
    return earliest;
}

float VelocityPlanner::score(const Vector3f& candidate, const Mover& agent, float speedLimit,
                             const AvoidanceSettings& settings, float toBeat) const {
    constexpr float kStill = 0.0001f, kImpactSoftness = 0.1f;
    float impact = settings.horizonTime, side = 0;
    const float deviation = settings.desiredVelocityWeight * distance2D(candidate, agent.desiredVelocity) +
                            settings.currentVelocityWeight * distance2D(candidate, agent.velocity);
    const auto penalty = [&](float time) {
        return deviation / speedLimit + settings.sideWeight * side +
               settings.impactTimeWeight / (time / settings.horizonTime + kImpactSoftness);
    };
    if (penalty(impact) >= toBeat) return toBeat; // even with nothing in its way

    for (const Circle& circle : m_Circles) {
        const Vector3f relative = candidate - circle.apex;
        const float toward = dot2D(circle.direction, relative), sideways = dot2D(circle.sideNormal, relative);
        side += std::clamp(std::min(0.5f * toward + 0.5f, 2 * sideways), 0.f, 1.f);

        // When do the discs touch?
        const float a = dot2D(relative, relative), b = dot2D(relative, circle.offset);
        const float discriminant = b * b - a * circle.clearance;
        if (a < kStill || discriminant < 0) continue;
        const float root = std::sqrt(discriminant);
        float t = (b - root) / a;
        if (t < 0 && b + root > 0) t = -t / 2; // they overlap already
        if (t >= 0) impact = std::min(impact, t);
    }
    if (!m_Circles.empty()) side /= float(m_Circles.count);

    const float withoutWalls = penalty(impact);
    if (m_Segments.empty() || withoutWalls >= toBeat) return withoutWalls; // walls can only add to it
    return penalty(std::min(impact, 2 * timeToWalls(agent.position, candidate, settings.horizonTime)));
}

int VelocityPlanner::sample(const Mover& agent, float speedLimit, const AvoidanceSettings& settings,
                            Vector3f& newVelocity) {
    constexpr float kStanding = 0.00001f, kSpeedTolerance = 0.001f;
    if (m_Circles.empty() && m_Segments.empty()) {
        newVelocity = agent.desiredVelocity;
        return 0;
    }
    newVelocity = {};
    if (speedLimit < kStanding) return 0;

    prepare(agent);
    buildPattern(std::clamp<int>(settings.divisions, 1, kMostDivisions),
                 std::clamp<int>(settings.rings, 1, kMostRings));
    Vector3f forward = direction2D(agent.desiredVelocity);
    if (forward == Vector3f()) forward.x = 1;
    const Vector3f left{-forward.z, 0, forward.x};

    Vector3f center = flatten(agent.desiredVelocity) * settings.velocityBias;
    float spread = speedLimit * (1 - settings.velocityBias);
    int scored = 0;
    for (int level = 0; level < settings.depth; ++level, spread /= 2) {
        Vector3f best;
        float bestPenalty = FLT_MAX;
        for (const Vector3f& point : m_Pattern) {
            const Vector3f candidate = center + (forward * point.x + left * point.z) * spread;
            if (dot2D(candidate, candidate) > square(speedLimit + kSpeedTolerance)) continue;
            ++scored;
            if (const float penalty = score(candidate, agent, speedLimit, settings, bestPenalty);
                penalty < bestPenalty) {
                bestPenalty = penalty;
                best = candidate;
            }
        }
        center = best;
    }
    newVelocity = center;
    return scored;
}

} // namespace Nav
