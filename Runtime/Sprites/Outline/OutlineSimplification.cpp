// Removes vertices from an OutlinePath. The neighbours of a vertex V are P and N, and theirs are P2 and N2.
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Sprites/Outline/OutlinePath.h"
#include <bit>
#include <numeric>
#include <utility>

static constexpr size_t kFewestToReduce = 5; // vertices
static constexpr float kEpsilon = 1e-5f;
static constexpr int32_t kNormalToleranceULPs = 10;

void OutlinePath::Simplify(float fractionToDrop) {
    points = m_UnreducedPoints;
    if (points.size() >= kFewestToReduce) {
        const auto target = FloatToInt<size_t>(float(points.size()) * (1 - std::clamp(fractionToDrop, 0.f, 1.f)));
        const size_t limit = std::max(kFewestToReduce, target);
        m_WorkList.resize(points.size());
        std::iota(m_WorkList.begin(), m_WorkList.end(), size_t(0));
        do { UpdateCosts(); } while (RemoveCheapestVertex() && points.size() >= limit);
    }
    if (!isHole) ClipToBounds();
}

// ---- Costs

void OutlinePath::UpdateCosts() {
    for (size_t index : m_WorkList) {
        ComputeVertexNormal(points, index);
        ComputeSide(index);
    }
    for (size_t index : m_WorkList) {
        if (points[index].isConcave)
            ComputeTriangleCost(index);
        else
            ComputePushOutCost(index);
    }
    m_WorkList.clear();
}

void OutlinePath::ComputeSide(size_t index) {
    const Vector2f p = GetPosition(index, -1), chord = GetPosition(index, 1) - p;
    const float side = Cross(chord, GetPosition(index) - p);
    const bool tieBreak = chord.y == 0 ? chord.x < 0 : chord.y > 0;
    points[index].isConcave = side > 0 || (side == 0 && tieBreak);
}

void OutlinePath::ComputeTriangleCost(size_t index) {
    const Vector2f p = GetPosition(index, -1);
    const float doubleArea = Cross(GetPosition(index, 1) - p, GetPosition(index) - p);
    points[index].cost = doubleArea >= 0 ? doubleArea : OutlinePoint::kNotRemovable;
}

/// False for normals that are parallel, or at a right angle or more.
static bool CanPushOutAlong(Vector2f normalP, Vector2f normalN) {
    const auto cosine = std::bit_cast<int32_t>(Dot(normalP, normalN)); // positive floats compare like their bits
    return cosine > kNormalToleranceULPs && std::abs(cosine - std::bit_cast<int32_t>(1.f)) > kNormalToleranceULPs;
}

/// The smallest positive root of e s^2 - f s + g; negative or NaN when there is none.
static float SolvePushOut(float e, float f, float g) {
    if (std::abs(e) < kEpsilon) return std::abs(f) <= kEpsilon ? -1 : g / f;
    const float discriminant = f * f - 4 * e * g;
    if (discriminant < 0) return -1;
    const float root = std::sqrt(discriminant);
    const float first = 0.5f / e * (f + root), second = 0.5f / e * (f - root);
    return first > 0 && second > 0 ? std::min(first, second) : std::max(first, second);
}

void OutlinePath::ComputePushOutCost(size_t index) {
    OutlinePoint& vertex = points[index];
    vertex.cost = OutlinePoint::kNotRemovable;
    const Vector2f normalP = points[Wrap(index, -1)].normal, normalN = points[Wrap(index, 1)].normal;
    if (!CanPushOutAlong(normalP, normalN)) return;

    // The distance at which the line through the pushed neighbours meets the vertex.
    const Vector2f v = vertex.position, p = GetPosition(index, -1), n = GetPosition(index, 1);
    const float distance = SolvePushOut(Cross(normalN, normalP),
                                        Cross(p - n, normalP) + Cross(normalN - normalP, v - p), Cross(p - n, v - p));
    if (!(distance >= 0)) return;

    // The four triangles between the old chain and the new one.
    const Vector2f p2 = GetPosition(index, -2), n2 = GetPosition(index, 2);
    const Vector2f newP = p + normalP * distance, newN = n + normalN * distance;
    vertex.cost =
        Cross(newN - v, n - v) + Cross(v - newP, p - newP) + Cross(newP - p2, p - p2) + Cross(n2 - newN, n - newN);
    vertex.pushOut = distance;
}

// ---- Removal

int OutlinePath::FindCheapestVertex() const {
    int cheapest = -1;
    float lowest = INFINITY;
    for (size_t i = 0; i < points.size(); ++i) {
        const float total = points[i].cost + points[i].accumulatedCost;
        if (points[i].cost >= 0 && total < lowest) {
            lowest = total;
            cheapest = int(i);
        }
    }
    return cheapest;
}

bool OutlinePath::RemoveCheapestVertex() {
    while (true) {
        const int index = FindCheapestVertex();
        if (index < 0) return false;
        if (TryToRemove(size_t(index))) return true;
        points[size_t(index)].cost = OutlinePoint::kNotRemovable;
    }
}

bool OutlinePath::TryToRemove(size_t index) {
    const OutlinePoint& vertex = points[index];
    OutlinePoint &p = points[Wrap(index, -1)], &n = points[Wrap(index, 1)];
    if (vertex.isConcave) {
        if (SegmentCrossesOutline(p.position, n.position)) return false;
        m_WorkList = {Wrap(index, -1), Wrap(index, 1)};
    } else {
        const Vector2f newP = p.position + p.normal * vertex.pushOut, newN = n.position + n.normal * vertex.pushOut;
        if (SegmentCrossesOutline(GetPosition(index, -2), newP) || SegmentCrossesOutline(newP, newN) ||
            SegmentCrossesOutline(newN, GetPosition(index, 2)))
            return false;
        p.position = newP;
        n.position = newN;
        m_WorkList = {Wrap(index, -2), Wrap(index, -1), Wrap(index, 1), Wrap(index, 2)};
    }
    p.accumulatedCost += vertex.cost;
    n.accumulatedCost += vertex.cost;

    points.erase(points.begin() + ptrdiff_t(index));
    for (size_t& listed : m_WorkList)
        if (listed > index) --listed;
    return true;
}

/// Touching counts as crossing, except for edges that share an end with the segment.
bool OutlinePath::SegmentCrossesOutline(Vector2f a, Vector2f b) const {
    Vector2f q = points.back().position;
    for (const OutlinePoint& point : points) {
        const Vector2f p = std::exchange(q, point.position);
        if (p == a || p == b || q == a || q == b) continue;
        const double determinant = Cross(b - a, q - p);
        if (std::abs(determinant) < kEpsilon) continue;
        const double alongEdge = Cross(b - a, a - p) / determinant, alongSegment = -Cross(a - p, q - p) / determinant;
        if (alongEdge >= 0 && alongEdge <= 1 && alongSegment >= 0 && alongSegment <= 1) return true;
    }
    return false;
}
