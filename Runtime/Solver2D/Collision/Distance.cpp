#include "Runtime/Solver2D/Collision/Distance.h"
#include "Runtime/Solver2D/Shapes/ChainShape.h"
#include "Runtime/Solver2D/Shapes/CircleShape.h"
#include "Runtime/Solver2D/Shapes/PolygonShape.h"
#include <cassert>

namespace Solver2D {

static constexpr int kMaxSupportPoints = 20;
static constexpr float kOverlapDistance = 10 * epsilon;

void DistanceProxy::Set(const Shape& shape, int child) {
    auto setVertices = [&](std::span<const Vec2> points) {
        count = int(points.size());
        std::ranges::copy(points, vertices);
    };
    radius = shape.radius;
    if (shape.kind == Shape::kCircle) {
        setVertices({&static_cast<const CircleShape&>(shape).p, 1});
    } else if (shape.kind == Shape::kPolygon) {
        const auto& polygon = static_cast<const PolygonShape&>(shape);
        setVertices({polygon.vertices, size_t(polygon.count)});
    } else if (shape.kind == Shape::kChain) {
        setVertices({&static_cast<const ChainShape&>(shape).vertices[child], 2});
    } else {
        const auto& edge = static_cast<const EdgeShape&>(shape);
        const Vec2 ends[] = {edge.vertex1, edge.vertex2};
        setVertices(ends);
    }
}

int DistanceProxy::GetSupport(Vec2 direction) const {
    int best = 0;
    for (int i = 1; i < count; ++i)
        if (Dot(vertices[i], direction) > Dot(vertices[best], direction)) best = i;
    return best;
}

namespace {
/// A point w of the Minkowski difference B - A, whose distance from the origin is that between the two sets.
struct SimplexVertex {
    Vec2 wA, wB, w;
    float weight = 1; // barycentric, of the simplex's point nearest the origin
    int indexA = 0, indexB = 0;

    static SimplexVertex Make(const DistanceInput& input, int indexA, int indexB) {
        const Vec2 onA = input.transformA.Apply(input.proxyA.vertices[indexA]);
        const Vec2 onB = input.transformB.Apply(input.proxyB.vertices[indexB]);
        return {onA, onB, onB - onA, 1, indexA, indexB};
    }
};

/// The origin's barycentric weights on the line through two points, not normalised.
struct EdgeWeights {
    float from, to;

    EdgeWeights(Vec2 a, Vec2 b) : from(Dot(b, b - a)), to(-Dot(a, b - a)) {}
    bool IsBetween() const { return from > 0 && to > 0; }
};

class Simplex {
public:
    Simplex(const SimplexCache& cache, const DistanceInput& input) {
        for (int i = 0; i < cache.count; ++i) Add(SimplexVertex::Make(input, cache.indexA[i], cache.indexB[i]));
        const float metric = GetMetric();
        const bool isStale = metric < 0.5f * cache.metric || 2 * cache.metric < metric || metric < epsilon;
        if (m_Count > 1 && isStale) m_Count = 0;
        if (m_Count == 0) Add(SimplexVertex::Make(input, 0, 0));
    }

    void Add(const SimplexVertex& vertex) { m_Vertices[m_Count++] = vertex; }
    bool HoldsOrigin() const { return m_Count == 3; } // valid after Reduce

    SimplexCache ToCache() const {
        SimplexCache cache{GetMetric(), uint16_t(m_Count)};
        for (int i = 0; i < m_Count; ++i) {
            cache.indexA[i] = uint8_t(m_Vertices[i].indexA);
            cache.indexB[i] = uint8_t(m_Vertices[i].indexB);
        }
        return cache;
    }

    bool Has(const SimplexVertex& vertex) const {
        return std::any_of(m_Vertices, m_Vertices + m_Count, [&](const SimplexVertex& own) {
            return own.indexA == vertex.indexA && own.indexB == vertex.indexB;
        });
    }

    /// Keeps the vertex, edge or triangle whose Voronoi region holds the origin.
    void Reduce() {
        if (m_Count == 2) Solve2();
        if (m_Count == 3) Solve3();
    }

    Vec2 GetSearchDirection() const {
        if (m_Count == 1) return -W(0);
        const Vec2 edge = W(1) - W(0);
        return Cross(edge, -W(0)) > 0 ? LeftPerpendicular(edge) : RightPerpendicular(edge);
    }

    DistanceOutput GetWitnessPoints() const {
        DistanceOutput output;
        for (int i = 0; i < m_Count; ++i) {
            output.pointA += m_Vertices[i].weight * m_Vertices[i].wA;
            output.pointB += m_Vertices[i].weight * m_Vertices[i].wB;
        }
        if (HoldsOrigin()) output.pointB = output.pointA;
        output.distance = Magnitude(output.pointB - output.pointA);
        return output;
    }

private:
    Vec2 W(int index) const { return m_Vertices[index].w; }

    float GetMetric() const {
        if (m_Count == 2) return Magnitude(W(0) - W(1));
        return m_Count == 3 ? Cross(W(1) - W(0), W(2) - W(0)) : 0;
    }

    void KeepVertex(int index) {
        m_Vertices[0] = m_Vertices[index];
        m_Vertices[0].weight = 1;
        m_Count = 1;
    }

    void KeepEdge(int first, float firstWeight, int second, float secondWeight) {
        const float scale = 1 / (firstWeight + secondWeight);
        m_Vertices[0] = m_Vertices[first];
        m_Vertices[1] = m_Vertices[second];
        m_Vertices[0].weight = firstWeight * scale;
        m_Vertices[1].weight = secondWeight * scale;
        m_Count = 2;
    }

    void Solve2() {
        const EdgeWeights edge(W(0), W(1));
        if (edge.to <= 0) return KeepVertex(0);
        if (edge.from <= 0) return KeepVertex(1);
        KeepEdge(0, edge.from, 1, edge.to);
    }

    void Solve3() {
        const EdgeWeights edge01(W(0), W(1)), edge02(W(0), W(2)), edge12(W(1), W(2));
        const float area = Cross(W(1) - W(0), W(2) - W(0));
        const float weights[] = {area * Cross(W(1), W(2)), area * Cross(W(2), W(0)), area * Cross(W(0), W(1))};

        if (edge01.to <= 0 && edge02.to <= 0) return KeepVertex(0);
        if (edge01.IsBetween() && weights[2] <= 0) return KeepEdge(0, edge01.from, 1, edge01.to);
        if (edge02.IsBetween() && weights[1] <= 0) return KeepEdge(0, edge02.from, 2, edge02.to);
        if (edge01.from <= 0 && edge12.to <= 0) return KeepVertex(1);
        if (edge02.from <= 0 && edge12.from <= 0) return KeepVertex(2);
        if (edge12.IsBetween() && weights[0] <= 0) return KeepEdge(2, edge12.to, 1, edge12.from);
        const float scale = 1 / (weights[0] + weights[1] + weights[2]);
        for (int i = 0; i < 3; ++i) m_Vertices[i].weight = weights[i] * scale;
    }

    SimplexVertex m_Vertices[3];
    int m_Count = 0;
};
} // namespace

static void ApplyRadii(DistanceOutput& output, float radiusA, float radiusB) {
    if (output.distance > radiusA + radiusB && output.distance > epsilon) {
        const Vec2 normal = Normalized(output.pointB - output.pointA);
        output.distance -= radiusA + radiusB;
        output.pointA += radiusA * normal;
        output.pointB -= radiusB * normal;
    } else {
        output.pointA = output.pointB = Midpoint(output.pointA, output.pointB);
        output.distance = 0;
    }
}

DistanceOutput Distance(SimplexCache& cache, const DistanceInput& input) {
    assert(input.proxyA.count > 0 && input.proxyB.count > 0);
    Simplex simplex(cache, input);
    int iterations = 0;
    while (true) {
        const Simplex unreduced = simplex;
        simplex.Reduce();
        if (simplex.HoldsOrigin() || iterations == kMaxSupportPoints) break;
        const Vec2 direction = simplex.GetSearchDirection();
        if (SqrMagnitude(direction) < epsilon * epsilon) break; // the origin lies on the simplex: the sets touch

        const int indexA = input.proxyA.GetSupport(input.transformA.q.ApplyInverse(-direction));
        const int indexB = input.proxyB.GetSupport(input.transformB.q.ApplyInverse(direction));
        const SimplexVertex support = SimplexVertex::Make(input, indexA, indexB);
        ++iterations;
        if (unreduced.Has(support)) break; // nothing lies nearer: the usual end
        simplex.Add(support);
    }

    cache = simplex.ToCache();
    DistanceOutput output = simplex.GetWitnessPoints();
    output.iterations = iterations;
    if (input.useRadii) ApplyRadii(output, input.proxyA.radius, input.proxyB.radius);
    return output;
}

bool TestOverlap(const Shape& a, int childA, const Shape& b, int childB, const Transform& transformA,
                 const Transform& transformB) {
    DistanceProxy proxyA, proxyB;
    proxyA.Set(a, childA);
    proxyB.Set(b, childB);
    SimplexCache cache;
    return Distance(cache, {proxyA, proxyB, transformA, transformB, true}).distance < kOverlapDistance;
}

} // namespace Solver2D
