#include "Runtime/Navigation/Carving/ConvexSubtraction.h"
#include "Runtime/Nav/Geometry.h"

using Nav::PolygonCorners;

bool ConvexSubtraction::Subtract(const PolygonCorners& polygon, const CarveHull& hull) {
    m_Pieces.clear();
    if (!Intersect(polygon, hull)) return false;
    Triangulate(polygon, hull);
    MergePieces();
    return true;
}

// Sutherland-Hodgman clipping, which remembers where each edge of the result comes from.
bool ConvexSubtraction::Intersect(const PolygonCorners& polygon, const CarveHull& hull) {
    m_Inside.clear();
    for (uint8_t corner = 0; corner < polygon.count; ++corner) m_Inside.push_back({polygon[corner], corner});

    for (int plane = 0; plane < hull.count && !m_Inside.empty(); ++plane) {
        const auto distanceOf = [&](const TaggedPoint& vertex) {
            const float distance = hull[plane].GetDistance(vertex.point);
            return std::abs(distance) < m_Quantum ? 0 : distance;
        };
        const uint8_t planeTag = kOnPlane | plane;
        m_Clipped.clear();
        TaggedPoint previous = m_Inside.back();
        for (const TaggedPoint& current : m_Inside) {
            const float from = distanceOf(previous), to = distanceOf(current);
            // Both interpolate from the inner end, so that the polygon across the edge gets the very same point.
            if (to < 0 && from > 0)
                m_Clipped.push_back({Lerp(current.point, previous.point, -to / (from - to)), planeTag});
            if (from < 0 && to > 0)
                m_Clipped.push_back({Lerp(previous.point, current.point, -from / (to - from)), current.tag});
            if (to <= 0) m_Clipped.push_back({current.point, from > 0 && to == 0 ? planeTag : current.tag});
            previous = current;
        }
        m_Inside.swap(m_Clipped);
    }
    return !m_Inside.empty();
}

bool ConvexSubtraction::AddTriangle(const Vector3f& a, const Vector3f& b, const Vector3f& c) {
    const auto hasArea = [](const PolygonCorners& t) { return SqrMagnitude(Cross(t[1] - t[0], t[2] - t[0])) != 0; };
    const PolygonCorners snapped{{SnapToGrid(a, m_Quantum), SnapToGrid(b, m_Quantum), SnapToGrid(c, m_Quantum)}, 3};
    if (!hasArea({{a, b, c}, 3}) || !hasArea(snapped)) return false;
    m_Pieces.push_back(snapped);
    return true;
}

/// The polygon's corner that lies farthest in front of the plane, or -1 if none does.
static int FarthestInFront(const PolygonCorners& polygon, const Plane& plane) {
    int farthest = -1;
    float largest = 0;
    for (int corner = 0; corner < polygon.count; ++corner)
        if (const float distance = plane.GetDistance(polygon[corner]); distance > largest) {
            largest = distance;
            farthest = corner;
        }
    return farthest;
}

void ConvexSubtraction::Triangulate(const PolygonCorners& polygon, const CarveHull& hull) {
    const int count = int(m_Inside.size());
    const auto next = [&](int corner) { return (corner + 1) % polygon.count; };
    const auto previous = [&](int corner) { return (corner + polygon.count - 1) % polygon.count; };
    bool isCovered[Nav::NAV_POLY_MAX_VERTS] = {}; // the polygon's edge that ends at that corner needs no triangle
    for (const TaggedPoint& vertex : m_Inside)
        if (vertex.tag < kOnPlane) isCovered[vertex.tag] = true;

    if (count == 1) {
        for (int a = 0; a < polygon.count; ++a)
            if (!isCovered[a]) AddTriangle(m_Inside[0].point, polygon[a], polygon[next(a)]);
        return;
    }

    // Each edge on a plane of the hull gets a triangle with the polygon's corner that is farthest from that plane...
    TempVector<int> apexes(count, -1); // by the vertex where the edge ends; -1 without a triangle
    for (int i = 0; i < count; ++i) {
        if (m_Inside[i].tag < kOnPlane) continue;
        apexes[i] = FarthestInFront(polygon, hull[m_Inside[i].tag & ~kOnPlane]);
        if (apexes[i] >= 0) AddTriangle(m_Inside[i].point, m_Inside[(i + count - 1) % count].point, polygon[apexes[i]]);
    }
    // ...and a fan from each vertex closes the gap between the triangles of its two edges.
    for (int i = 0; i < count; ++i) {
        // False if the polygon's edge is covered already, or its triangle would have no area.
        const auto coverEdge = [&](int from, int to) {
            if (isCovered[to]) return false;
            isCovered[to] = AddTriangle(m_Inside[i].point, polygon[from], polygon[to]);
            return isCovered[to];
        };
        const int incoming = apexes[i], outgoing = apexes[(i + 1) % count];
        if (incoming >= 0)
            for (int corner = incoming; corner != outgoing; corner = next(corner))
                if (!coverEdge(corner, next(corner))) break;
        if (outgoing >= 0)
            for (int corner = outgoing; corner != incoming; corner = previous(corner))
                if (!coverEdge(previous(corner), corner)) break;
    }
}

/// Joins b to a along an edge that they share, if the result is small enough and clearly convex.
static bool MergePair(PolygonCorners& a, const PolygonCorners& b) {
    constexpr float kFlattestCorner = 0.01f; // twice the area of the corner's triangle
    if (a.count + b.count - 2 > Nav::NAV_POLY_MAX_VERTS) return false;
    const auto at = [](const PolygonCorners& polygon, int corner) { return polygon[corner % polygon.count]; };
    for (int i = 0; i < a.count; ++i)
        for (int j = 0; j < b.count; ++j) {
            if (a[i] != at(b, j + 1) || at(a, i + 1) != b[j]) continue;
            PolygonCorners merged;
            for (int k = 1; k < a.count; ++k) merged.push(at(a, i + k));
            for (int k = 1; k < b.count; ++k) merged.push(at(b, j + k));
            for (int k = 0; k < merged.count; ++k)
                if (Nav::area2(merged[k], at(merged, k + 1), at(merged, k + 2)) <= kFlattestCorner) return false;
            a = merged;
            return true;
        }
    return false;
}

void ConvexSubtraction::MergePieces() {
    for (size_t i = 0; i < m_Pieces.size(); ++i)
        for (size_t j = m_Pieces.size() - 1; j > i; --j)
            if (MergePair(m_Pieces[i], m_Pieces[j])) m_Pieces.erase(m_Pieces.begin() + j);
}
