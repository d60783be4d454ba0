#pragma once
#include "Runtime/Math/Simd.h"
#include "Runtime/Math/Vector3.h"
#include "Runtime/Nav/Containers.h"

namespace Nav {

struct AvoidanceSettings {
    float velocityBias = 0.7f; // the share of the desired velocity that sampling starts from
    // Weights of a candidate's penalties
    float desiredVelocityWeight = 0.2f;
    float currentVelocityWeight = 0.1f;
    float sideWeight = 0.8f;    // penalty for passing on the wrong side
    float impactTimeWeight = 1; // penalty for an early impact
    float horizonTime = 2;      // seconds that it looks ahead
    // The sampling pattern
    uint8_t divisions = 7; // samples on a ring
    uint8_t rings = 3;
    uint8_t depth = 3; // passes; each centres the pattern on the best sample so far, at half the size
};

/// Velocity obstacles, by adaptive sampling in the x/z plane: of the velocities near the desired one, the one that
/// meets the given discs and walls latest. For one agent at a time: reset, add, sample.
class VelocityPlanner {
public:
    struct Mover {
        Vector3f position, velocity, desiredVelocity;
        float radius;
    };

    void reset() {
        m_Circles.clear();
        m_Segments.clear();
    }
    /// The weight is the agent's share of the avoidance: 0.5 between equals, 1 if the other doesn't give way. Only the
    /// first eight circles and the first eight segments count.
    void addCircle(const Mover& other, float weight);
    void addSegment(const Vector3f& p, const Vector3f& q) { m_Segments.push({p, q, false}); }

    /// Returns how many candidates it has scored.
    int sample(const Mover& agent, float speedLimit, const AvoidanceSettings& settings, Vector3f& newVelocity);

private:
    static constexpr int kMostDivisions = 32, kMostRings = 4, kMostPoints = 1 + kMostDivisions * kMostRings;
    struct Batch;
    struct Circle {
        Mover mover;
        float weight;
        // Relative to the agent, filled in by prepare
        Vector3f offset, direction, sideNormal;
        Vector3f apex;   // the tip of its velocity obstacle
        float clearance; // squared distance less the squared sum of the radii
    };
    struct Segment {
        Vector3f p, q;
        bool isTouching;
    };

    void prepare(const Mover& agent);
    void buildPattern(int divisions, int rings);
    Simd::Float4 timeToWalls(const Vector3f& position, const Batch& candidates, float horizon) const;
    Simd::Float4 score(const Batch& candidates, const Mover& agent, float speedLimit,
                       const AvoidanceSettings& settings) const;

    FixedList<Circle, 8> m_Circles;
    FixedList<Segment, 8> m_Segments;
    FixedList<Vector3f, kMostPoints> m_Pattern; // sample points in the unit circle, for a velocity along +x
    int m_PatternDivisions = 0, m_PatternRings = 0;
};

} // namespace Nav
