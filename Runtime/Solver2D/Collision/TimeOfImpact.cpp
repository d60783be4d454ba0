#include "Runtime/Solver2D/Collision/TimeOfImpact.h"
#include <cassert>

namespace Solver2D {

static constexpr int kMaxAxes = 20;
static constexpr int kMaxRootSteps = 50;
static constexpr float kTolerance = 0.25f * linearSlop;
static constexpr float kSkinOverlap = 3 * linearSlop;

namespace {
struct MovingProxy {
    const DistanceProxy* proxy;
    Sweep sweep;
};

/// The separation of two moving proxies along one axis, over time. The axis is the normal of a face of the first
/// proxy, and turns with it; or it joined two vertices, and stays as it is in the world.
class SeparationFunction {
public:
    struct Witnesses {
        Vec2 onFirst, onSecond; // each in its own coordinates
    };

    /// Takes the axis between the closest features at time t, which the cache names.
    SeparationFunction(const SimplexCache& cache, const MovingProxy& a, const MovingProxy& b, float t)
        : m_IsFace(cache.count > 1),
          m_First(a),
          m_Second(b) {
        const uint8_t *firstIndices = cache.indexA, *secondIndices = cache.indexB;
        if (m_IsFace && cache.indexA[0] == cache.indexA[1]) { // the face is B's
            std::swap(m_First, m_Second);
            std::swap(firstIndices, secondIndices);
        }
        const Transform first = m_First.sweep.GetTransform(t);
        const Vec2 from = m_First.proxy->vertices[firstIndices[0]];
        const Vec2 opposite = m_Second.sweep.GetTransform(t).Apply(m_Second.proxy->vertices[secondIndices[0]]);
        if (!m_IsFace) {
            m_Axis = Normalized(opposite - first.Apply(from));
            return;
        }
        const Vec2 to = m_First.proxy->vertices[firstIndices[1]];
        m_Axis = Normalized(RightPerpendicular(to - from));
        m_OnFace = Midpoint(from, to);
        if (Dot(opposite - first.Apply(m_OnFace), first.q.Apply(m_Axis)) < 0) m_Axis = -m_Axis;
    }

    /// The points that are deepest along the axis at time t.
    Witnesses FindDeepest(float t) const {
        const Rot first = m_First.sweep.GetTransform(t).q;
        const Rot second = m_Second.sweep.GetTransform(t).q;
        const Vec2 axis = GetWorldAxis(first);
        auto getSupport = [](const DistanceProxy& proxy, Vec2 direction) {
            return proxy.vertices[proxy.GetSupport(direction)];
        };
        return {m_IsFace ? m_OnFace : getSupport(*m_First.proxy, first.ApplyInverse(axis)),
                getSupport(*m_Second.proxy, second.ApplyInverse(-axis))};
    }

    float Evaluate(const Witnesses& points, float t) const {
        const Transform first = m_First.sweep.GetTransform(t);
        const Transform second = m_Second.sweep.GetTransform(t);
        return Dot(second.Apply(points.onSecond) - first.Apply(points.onFirst), GetWorldAxis(first.q));
    }

private:
    Vec2 GetWorldAxis(Rot first) const { return m_IsFace ? first.Apply(m_Axis) : m_Axis; }

    bool m_IsFace;
    MovingProxy m_First, m_Second;
    Vec2 m_Axis, m_OnFace;
};

struct Sample {
    float t, separation;
};
} // namespace

/// When the separation is the target, which lies between the two samples. Bisection, which is sure, takes turns with
/// the secant rule, which is fast. Without convergence the answer is the later sample's time.
static float FindRoot(const SeparationFunction& function, const SeparationFunction::Witnesses& points, float target,
                      Sample above, Sample below) {
    const float fallback = below.t;
    for (int step = 0; step < kMaxRootSteps; ++step) {
        const float t = step % 2 == 0 ? 0.5f * (above.t + below.t)
                                      : above.t + (target - above.separation) * (below.t - above.t) /
                                                      (below.separation - above.separation);
        const float separation = function.Evaluate(points, t);
        if (std::abs(separation - target) < kTolerance) return t;
        (separation > target ? above : below) = {t, separation};
    }
    return fallback;
}

/// Pulls the end of the interval back until no point is too deep along this axis. An unknown state means that it is
/// safe to advance to t, and to go on from there with a new axis.
static TOIOutput AdvanceAlongAxis(const SeparationFunction& function, float target, float start, float tMax) {
    float end = tMax;
    for (int pass = 0; pass < maxPolygonVertices; ++pass) {
        const SeparationFunction::Witnesses deepest = function.FindDeepest(end);
        const float atEnd = function.Evaluate(deepest, end);
        if (atEnd > target + kTolerance) return {TOIOutput::kSeparated, tMax};
        if (atEnd > target - kTolerance) return {TOIOutput::kUnknown, end};

        const float atStart = function.Evaluate(deepest, start);
        if (atStart < target - kTolerance) return {TOIOutput::kFailed, start};
        if (atStart <= target + kTolerance) return {TOIOutput::kTouching, start};
        end = FindRoot(function, deepest, target, {start, atStart}, {end, atEnd});
    }
    return {TOIOutput::kUnknown, start};
}

TOIOutput TimeOfImpact(const TOIInput& input) {
    assert(input.sweepA.alpha0 == input.sweepB.alpha0);
    MovingProxy a{&input.proxyA, input.sweepA}, b{&input.proxyB, input.sweepB};
    a.sweep.Normalize();
    b.sweep.Normalize();
    const float target = std::max(linearSlop, input.proxyA.radius + input.proxyB.radius - kSkinOverlap);

    SimplexCache cache;
    float t = 0;
    for (int axis = 0; axis < kMaxAxes; ++axis) {
        const DistanceInput cores{input.proxyA, input.proxyB, a.sweep.GetTransform(t), b.sweep.GetTransform(t), false};
        const float distance = Distance(cache, cores).distance;
        if (distance <= 0) return {TOIOutput::kOverlapped, 0};
        if (distance < target + kTolerance) return {TOIOutput::kTouching, t};

        const TOIOutput result = AdvanceAlongAxis(SeparationFunction(cache, a, b, t), target, t, input.tMax);
        if (result.state != TOIOutput::kUnknown) return result;
        t = result.t;
    }
    return {TOIOutput::kFailed, t};
}

} // namespace Solver2D
