/*
 * Picks a velocity for one agent by scoring candidates, four at a time, against the discs and
 * walls it was given. Each search in sample first lets prepare work out what depends on the agent,
 * and buildPattern renew the cached sample points if their layout changed. Then each pass hands
 * batches to score, which asks timeToWalls for the walls' share, and the cheapest candidate
 * becomes the centre of the next pass. Scoring reads the fields that prepare fills, so that order
 * must hold.
 */
#include "Runtime/Nav/Crowd/VelocityPlanner.h"
#include "Runtime/Nav/Geometry.h"
#include <numbers>

namespace Nav {

using Simd::Float4;
static constexpr int kLanes = 4;

// These match the scalar functions bit for bit in each lane.
static Float4 splat(float value) { return Float4{value, value, value, value}; }
static Float4 lesser(Float4 a, Float4 b) { return b < a ? b : a; }
static Float4 greater(Float4 a, Float4 b) { return a < b ? b : a; }
static Float4 squareRoot(Float4 v) {
#ifdef __SSE__
    return __builtin_ia32_sqrtps(v);
#else
    return Float4{std::sqrt(v[0]), std::sqrt(v[1]), std::sqrt(v[2]), std::sqrt(v[3])};
#endif
}

/// Four velocities in the x/z plane, one a lane.
struct VelocityPlanner::Batch {
    Float4 x, z;

    Batch operator-(const Vector3f& v) const { return {x - v.x, z - v.z}; }
    Float4 dot(const Vector3f& v) const { return x * v.x + z * v.z; }
    Float4 cross(const Vector3f& v) const { return z * v.x - x * v.z; } // cross2D for each lane
    Float4 sqrLength() const { return x * x + z * z; }
    Float4 length() const { return squareRoot(sqrLength()); }
};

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
        // Negative when the discs already overlap: with radii of 1, centres 3 apart give 9 - 4 =
        // 5, and centres 1 apart give 1 - 4 = -3.
        circle.clearance = dot2D(circle.offset, circle.offset) - square(other.radius + agent.radius);
        // At weight 1 this is the other's velocity, at 0.5 the mean of both, which leaves half of
        // the avoiding to the other.
        circle.apex = pointAlong(agent.velocity, other.velocity, circle.weight);

        Vector3f toward = circle.offset;
        // Movers on the same spot have no direction between them to normalize, so +x stands in.
        if (SqrMagnitude(toward) < kSamePlace) toward.x = 1;
        toward = circle.direction = Normalize(toward);
        const Vector3f left{-toward.z, 0, toward.x};
        // The normal points to the side that score penalizes, the one the other mover drifts to.
        // Nearly head on it is the left. The cross product is the same from either agent's view,
        // so both then veer right, not into each other.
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
            // Odd rings turn by half a step to fill the gaps: with 7 divisions, ring 0, the
            // outermost, starts at 0 degrees and ring 1 at about 25.7.
            const float angle = step * (float(k) + (ring % 2 ? 0.5f : 0));
            m_Pattern.push(Vector3f{std::cos(angle), 0, std::sin(angle)} * (float(rings - ring) / float(rings)));
        }
}

Float4 VelocityPlanner::timeToWalls(const Vector3f& position, const Batch& candidates, float horizon) const {
    constexpr float kParallel = 0.000001f;
    Float4 earliest = splat(horizon);
    for (const Segment& wall : m_Segments) {
        const Vector3f along = wall.q - wall.p, offset = position - wall.p;
        // Solves position + t * velocity = p + u * along. From the origin at velocity (1, 0), a
        // wall from (2, -1) to (2, 1) gives approach -2, t = -4 / -2 = 2 and u = -1 / -2 = 0.5.
        const Float4 approach = candidates.cross(along);
        // On the wall t would be 0 even for a step away from it, so the sign decides: heading left
        // of p to q, running parallel or standing still is blocked at once. The order of p and q
        // therefore matters.
        if (wall.isTouching) {
            earliest = approach >= 0 ? splat(0) : earliest;
            continue;
        }
        const Float4 t = cross2D(along, offset) / approach, u = candidates.cross(offset) / approach;
        // Parallel lanes have divided by almost nothing, and the first test drops their infinities
        // and NaNs.
        const auto hits = (greater(approach, -approach) >= kParallel) & (t >= 0) & (u >= 0) & (u <= 1);
        earliest = hits ? lesser(earliest, t) : earliest;
    }
    return earliest;
}

// Whether a candidate meets a disc is too irregular for the branch predictor, so all is computed and then selected.
Float4 VelocityPlanner::score(const Batch& candidates, const Mover& agent, float speedLimit,
                              const AvoidanceSettings& settings) const {
    constexpr float kStill = 0.0001f, kImpactSoftness = 0.1f;
    Float4 impact = splat(settings.horizonTime), side = splat(0);
    for (const Circle& circle : m_Circles) {
        const Batch relative = candidates - circle.apex;
        const Float4 toward = relative.dot(circle.direction), sideways = relative.dot(circle.sideNormal);
        side += lesser(greater(lesser(0.5f * toward + 0.5f, 2 * sideways), splat(0)), splat(1));

        // The time at which the discs touch, by the quadratic formula.
        const Float4 a = relative.sqrLength(), b = relative.dot(circle.offset);
        // With a disc 5 ahead, radii that add up to 1 and a speed of 2, a = 4, b = 10 and
        // clearance = 24, so root = 2 and entry = 8 / 4 = 2.
        const Float4 discriminant = b * b - a * circle.clearance;
        const Float4 root = squareRoot(greater(discriminant, splat(0)));
        const Float4 entry = (b - root) / a;
        const auto overlaps = (entry < 0) & (b + root > 0);
        // In an overlap the entry lies in the past, and half its age counts. With centres 1 apart
        // and radii that add up to 2, leaving at speed 1 gives 1.5 and closing in gives 0.5, so
        // moving apart is cheaper.
        const Float4 t = overlaps ? -entry / 2 : entry;
        const auto hits = (a >= kStill) & (discriminant >= 0) & (t >= 0);
        impact = hits ? lesser(impact, t) : impact;
    }
    if (!m_Circles.empty()) side /= float(m_Circles.count);
    // Doubling makes walls less urgent than discs: one that is 0.8 seconds away counts as 1.6.
    impact = lesser(impact, 2 * timeToWalls(agent.position, candidates, settings.horizonTime));

    const Float4 deviation = settings.desiredVelocityWeight * (candidates - agent.desiredVelocity).length() +
                             settings.currentVelocityWeight * (candidates - agent.velocity).length();
    return deviation / speedLimit + settings.sideWeight * side +
           settings.impactTimeWeight / (impact / settings.horizonTime + kImpactSoftness);
}

/// The first of equals, or -1 if no value is below FLT_MAX.
static int indexOfLowest(std::span<const float> values) {
    int index = -1;
    float lowest = FLT_MAX;
    for (int i = 0; i < int(values.size()); ++i) {
        index = values[i] < lowest ? i : index;
        lowest = std::min(lowest, values[i]);
    }
    return index;
}

int VelocityPlanner::sample(const Mover& agent, float speedLimit, const AvoidanceSettings& settings,
                            Vector3f& newVelocity) {
    constexpr float kStanding = 0.00001f, kSpeedTolerance = 0.001f;
    if (m_Circles.empty() && m_Segments.empty()) {
        newVelocity = agent.desiredVelocity;
        return 0;
    }
    newVelocity = {};
    // This also keeps score from dividing by a limit of zero.
    if (speedLimit < kStanding) return 0;

    prepare(agent);
    buildPattern(std::clamp<int>(settings.divisions, 1, kMostDivisions),
                 std::clamp<int>(settings.rings, 1, kMostRings));
    Vector3f forward = direction2D(agent.desiredVelocity);
    if (forward == Vector3f()) forward.x = 1;
    const Vector3f left{-forward.z, 0, forward.x};

    Vector3f center = flatten(agent.desiredVelocity) * settings.velocityBias;
    // With a limit and desired speed of 2 and a bias of 0.7, the centre is at 1.4 and the spread
    // is 0.6, so the foremost point of the outer ring is the desired velocity itself.
    // kSpeedTolerance keeps rounding from dropping it.
    float spread = speedLimit * (1 - settings.velocityBias);
    int scored = 0;
    for (int level = 0; level < settings.depth; ++level, spread /= 2) {
        float x[kMostPoints + kLanes], z[kMostPoints + kLanes], penalties[kMostPoints + kLanes];
        int count = 0;
        for (const Vector3f& point : m_Pattern) {
            const Vector3f candidate = center + (forward * point.x + left * point.z) * spread;
            x[count] = candidate.x;
            z[count] = candidate.z;
            // A candidate above the limit doesn't advance the count, so the next one overwrites
            // it.
            count += dot2D(candidate, candidate) <= square(speedLimit + kSpeedTolerance);
        }
        Simd::Store(x + count, splat(0)); // fills the last batch's spare lanes
        Simd::Store(z + count, splat(0));
        for (int i = 0; i < count; i += kLanes)
            Simd::Store(penalties + i, score({Simd::Load(x + i), Simd::Load(z + i)}, agent, speedLimit, settings));

        const int best = indexOfLowest(std::span(penalties, count));
        // If every candidate was too fast, the agent stands still.
        center = best < 0 ? Vector3f() : Vector3f{x[best], 0, z[best]};
        scored += count;
    }
    newVelocity = center;
    return scored;
}

} // namespace Nav
