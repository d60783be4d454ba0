/*
 * Answers geometric queries about triangles, segments and convex outlines, each function on its
 * own and without shared state. The nearest point on a triangle is found in 3D, while the other
 * tests work in the x/z plane. Most outline loops walk the edges from corner j to corner i, with j
 * starting at the last corner so that the closing edge is included. Containment and clipping rely
 * on the clockwise order, which makes cross2D positive on the inner side.
 */
#include "Runtime/Nav/Geometry.h"

namespace Nav {

// By the Voronoi regions of the corners, the edges and the face.
Vector3f closestPointOnTriangle(const Vector3f& p, const Vector3f& a, const Vector3f& b, const Vector3f& c) {
    const Vector3f ab = b - a, ac = c - a;
    const float d1 = Dot(ab, p - a), d2 = Dot(ac, p - a);
    if (d1 <= 0 && d2 <= 0) return a;

    const float d3 = Dot(ab, p - b), d4 = Dot(ac, p - b);
    if (d3 >= 0 && d4 <= d3) return b;
    // vc, vb and va are the unscaled weights of c, b and a. One that is not positive puts p beyond
    // the opposite edge, and the nearest point then lies on it: d1 = 3 and d3 = -1 give 3 / 4 of
    // the way from a to b.
    const float vc = d1 * d4 - d3 * d2;
    if (vc <= 0 && d1 >= 0 && d3 <= 0) return a + ab * (d1 / (d1 - d3));

    const float d5 = Dot(ab, p - c), d6 = Dot(ac, p - c);
    if (d6 >= 0 && d5 <= d6) return c;
    const float vb = d5 * d2 - d1 * d6;
    if (vb <= 0 && d2 >= 0 && d6 <= 0) return a + ac * (d2 / (d2 - d6));

    const float va = d3 * d6 - d5 * d4;
    if (va <= 0 && d4 - d3 >= 0 && d5 - d6 >= 0) return pointAlong(b, c, (d4 - d3) / ((d4 - d3) + (d5 - d6)));

    const float sum = va + vb + vc;
    return a + ab * (vb / sum) + ac * (vc / sum);
}

bool heightOnTriangle(const Vector3f& p, const Vector3f& a, const Vector3f& b, const Vector3f& c, float& height) {
    constexpr float kTolerance = 0.0001f; // barycentric: no point falls between two triangles
    const Vector3f ac = c - a, ab = b - a, ap = p - a;
    const float area = cross2D(ac, ab);
    // u is the weight of c and v that of b. Dividing by the signed area makes the winding
    // irrelevant.
    const float u = cross2D(ap, ab) / area, v = cross2D(ac, ap) / area;
    // Written as a negation so that the NaNs of a triangle without area are rejected too.
    if (!(u >= -kTolerance && v >= -kTolerance && u + v <= 1 + kTolerance)) return false;
    height = a.y + ac.y * u + ab.y * v;
    return true;
}

bool isInsideConvex2D(const Vector3f& p, Outline polygon) {
    for (size_t i = 0, j = polygon.size() - 1; i < polygon.size(); j = i++)
        if (!(area2(polygon[j], polygon[i], p) >= 0)) return false;
    return true;
}

static bool hasOddCrossingNumber(const Vector3f& p, Outline polygon) {
    bool inside = false;
    for (size_t i = 0, j = polygon.size() - 1; i < polygon.size(); j = i++) {
        const Vector3f &a = polygon[i], &b = polygon[j];
        // Counts the edges that a ray toward +x crosses. The first test is half-open, so a corner
        // shared by two edges isn't counted twice, and it rules out a division by zero for level
        // edges.
        if ((a.z > p.z) != (b.z > p.z) && p.x < a.x + (p.z - a.z) * (b.x - a.x) / (b.z - a.z)) inside = !inside;
    }
    return inside;
}

Vector3f clampToPolygon2D(const Vector3f& p, Outline polygon) {
    if (hasOddCrossingNumber(p, polygon)) return p;
    Vector3f nearest = polygon[0];
    float best = FLT_MAX;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vector3f &a = polygon[i], &b = polygon[i + 1 < polygon.size() ? i + 1 : 0];
        const SegmentDistance edge = distanceToSegment2D(p, a, b);
        // Of equally near edges the first one stays.
        if (!(edge.squared < best)) continue;
        best = edge.squared;
        nearest = pointAlong(a, b, edge.t);
    }
    return nearest;
}

static bool hasSeparatingEdge(Outline edges, Outline other) {
    constexpr float kTouching = 0.0001f;
    for (size_t i = 0, j = edges.size() - 1; i < edges.size(); j = i++) {
        const auto project = [edge = edges[i] - edges[j]](Outline polygon) {
            float low = FLT_MAX, high = -FLT_MAX;
            for (const Vector3f& corner : polygon) {
                // The cross product measures along the edge's normal, scaled by the edge's length.
                low = std::min(low, cross2D(edge, corner));
                high = std::max(high, cross2D(edge, corner));
            }
            return std::pair(low, high);
        };
        const auto [ownLow, ownHigh] = project(edges);
        const auto [otherLow, otherHigh] = project(other);
        if (otherHigh < ownLow + kTouching || ownHigh - kTouching < otherLow) return true;
    }
    return false;
}

// The separating axis may belong to an edge of either polygon, so both have to be tried.
bool polygonsOverlap2D(Outline a, Outline b) { return !hasSeparatingEdge(a, b) && !hasSeparatingEdge(b, a); }

SegmentClip clipSegment2D(const Vector3f& from, const Vector3f& to, Outline polygon) {
    constexpr float kParallel = 1e-8f;
    SegmentClip clip;
    for (size_t i = 0, j = polygon.size() - 1; i < polygon.size(); j = i++) {
        const Vector3f edge = polygon[i] - polygon[j];
        const float depth = cross2D(edge, from - polygon[j]), approach = cross2D(to - from, edge);
        // A parallel segment stays on one side of this edge: outside, it misses the polygon;
        // inside, the edge sets no limit.
        if (std::abs(approach) < kParallel) {
            if (depth < 0) return clip;
            continue;
        }
        // The depth falls by approach over the whole segment, so a start 1 deep with an approach
        // of 4 leaves at 0.25. A negative approach means that the segment enters here.
        const float t = depth / approach;
        if (approach < 0)
            clip.tMin = std::max(clip.tMin, t);
        else if (t < clip.tMax) {
            clip.tMax = t;
            clip.leavingEdge = int(j);
        }
        if (clip.tMin > clip.tMax) return clip;
    }
    clip.hit = true;
    return clip;
}

} // namespace Nav
