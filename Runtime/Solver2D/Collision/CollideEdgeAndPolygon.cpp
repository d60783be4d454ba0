#include "Runtime/Solver2D/Collision/Clipping.h"
#include "Runtime/Solver2D/Collision/Collide.h"
#include "Runtime/Solver2D/Shapes/EdgeShape.h"

// Everything here happens in the edge's coordinates.

namespace Solver2D {

// A face of the polygon must be this much better than the edge to become the reference.
static constexpr float kRelativeHysteresis = 0.98f;
static constexpr float kAbsoluteHysteresis = 0.001f;

namespace {
/// The side of the edge that the polygon is on, and the fan of normals that the edge answers for there. Normals beyond
/// it belong to a neighbour: pushing along them is what makes a box catch on the joint of two edges.
struct NormalFan {
    bool isFront;
    Vec2 normal, lower, upper;

    bool Allows(Vec2 axis) const {
        const Vec2 limit = Dot(axis, LeftPerpendicular(normal)) >= 0 ? upper : lower;
        return Dot(axis - limit, normal) >= -angularSlop;
    }
};

struct Neighbour {
    bool exists = false;
    bool isConvex = false; // the shared corner is convex, seen from the front
    bool hasPolygonInFront = false;
    Vec2 normal;
};

struct PolygonAxis {
    int face = -1; // -1 if no face is allowed
    float separation = -largestFloat;
};
} // namespace

/// A convex corner has in front of it what either edge has, a concave one what both have.
static bool IsInFront(bool isInFrontOfEdge, const Neighbour& before, const Neighbour& after) {
    bool isFront = isInFrontOfEdge;
    for (const Neighbour* neighbour : {&before, &after})
        if (neighbour->exists && !neighbour->isConvex) isFront = isFront && neighbour->hasPolygonInFront;
    for (const Neighbour* neighbour : {&before, &after})
        if (neighbour->exists && neighbour->isConvex) isFront = isFront || neighbour->hasPolygonInFront;
    return isFront;
}

static NormalFan FindNormalFan(const EdgeShape& edge, Vec2 centroid) {
    const Vec2 direction = Normalized(edge.vertex2 - edge.vertex1);
    const Vec2 frontNormal = RightPerpendicular(direction);
    Neighbour before, after;
    if (edge.hasVertex0) {
        const Vec2 incoming = Normalized(edge.vertex1 - edge.vertex0);
        const Vec2 normal = RightPerpendicular(incoming);
        before = {.exists = true,
                  .isConvex = Cross(incoming, direction) >= 0,
                  .hasPolygonInFront = Dot(normal, centroid - edge.vertex0) >= 0,
                  .normal = normal};
    }
    if (edge.hasVertex3) {
        const Vec2 outgoing = Normalized(edge.vertex3 - edge.vertex2);
        const Vec2 normal = RightPerpendicular(outgoing);
        after = {.exists = true,
                 .isConvex = Cross(direction, outgoing) > 0,
                 .hasPolygonInFront = Dot(normal, centroid - edge.vertex2) >= 0,
                 .normal = normal};
    }

    const bool isFront = IsInFront(Dot(frontNormal, centroid - edge.vertex1) >= 0, before, after);
    const float side = isFront ? 1 : -1;
    const Vec2 normal = side * frontNormal;
    // The fan goes all around a free end, up to the neighbour's normal at a corner that is convex from this side, and
    // nowhere at a concave one.
    auto getLimit = [&](const Neighbour& neighbour) {
        if (!neighbour.exists) return -normal;
        return neighbour.isConvex == isFront ? side * neighbour.normal : normal;
    };
    return {.isFront = isFront,
            .normal = normal,
            .lower = getLimit(isFront ? before : after),
            .upper = getLimit(isFront ? after : before)};
}

/// The face with the greatest separation from the edge, among those whose axes the fan allows. A separation above reach
/// ends the search with any face, as the shapes are then apart.
static PolygonAxis FindPolygonAxis(const EdgeShape& edge, const PolygonShape& polygon, const Transform& toEdge,
                                   const NormalFan& fan, float reach) {
    PolygonAxis best;
    for (int i = 0; i < polygon.count; ++i) {
        const Vec2 axis = -toEdge.q.Apply(polygon.normals[i]);
        const Vec2 onFace = toEdge.Apply(polygon.vertices[i]);
        const float separation = std::min(Dot(axis, onFace - edge.vertex1), Dot(axis, onFace - edge.vertex2));
        if (separation > reach) return {i, separation};
        if (separation > best.separation && fan.Allows(axis)) best = {i, separation};
    }
    return best;
}

static void ClipPolygonToEdge(Manifold& manifold, const EdgeShape& edge, const PolygonShape& polygon,
                              const Transform& toEdge, const NormalFan& fan, float reach) {
    const ReferenceFace face = fan.isFront ? ReferenceFace{0, 1, edge.vertex1, edge.vertex2, fan.normal}
                                           : ReferenceFace{1, 0, edge.vertex2, edge.vertex1, fan.normal};
    ClipSegment segment;
    FindIncidentEdge(segment, polygon, toEdge, face.normal, 0);
    if (!face.Clip(segment, 0)) return;
    manifold.SetReference(Manifold::kFaceA, face.normal, face.from);
    for (const ClipVertex& vertex : segment)
        if (face.GetSeparation(vertex.v) <= reach) manifold.AddPoint(toEdge.ApplyInverse(vertex.v), vertex.id);
}

static void ClipEdgeToPolygon(Manifold& manifold, const EdgeShape& edge, const PolygonShape& polygon,
                              const Transform& toEdge, int from, float reach) {
    const int to = polygon.Next(from);
    const ReferenceFace face{from, to, toEdge.Apply(polygon.vertices[from]), toEdge.Apply(polygon.vertices[to]),
                             toEdge.q.Apply(polygon.normals[from])};
    const ContactID id{0, uint8_t(from), ContactFeature::kVertex, ContactFeature::kFace};
    ClipSegment segment = {{edge.vertex1, id}, {edge.vertex2, id}};
    if (!face.Clip(segment, 0)) return;
    manifold.SetReference(Manifold::kFaceB, polygon.normals[from], polygon.vertices[from]);
    for (const ClipVertex& vertex : segment)
        if (face.GetSeparation(vertex.v) <= reach) manifold.AddPoint(vertex.v, vertex.id.Swapped());
}

void CollideEdgeAndPolygon(Manifold& manifold, const EdgeShape& a, const Transform& transformA, const PolygonShape& b,
                           const Transform& transformB, float polygonRadius) {
    manifold.pointCount = 0;
    const float reach = 2 * polygonRadius;
    const Transform toEdge = transformB.RelativeTo(transformA);
    const NormalFan fan = FindNormalFan(a, toEdge.Apply(b.centroid));

    float edgeSeparation = largestFloat;
    for (int i = 0; i < b.count; ++i)
        edgeSeparation = std::min(edgeSeparation, Dot(fan.normal, toEdge.Apply(b.vertices[i]) - a.vertex1));
    if (edgeSeparation > reach) return;
    const PolygonAxis axis = FindPolygonAxis(a, b, toEdge, fan, reach);
    if (axis.separation > reach) return;

    if (axis.face >= 0 && axis.separation > kRelativeHysteresis * edgeSeparation + kAbsoluteHysteresis)
        ClipEdgeToPolygon(manifold, a, b, toEdge, axis.face, reach);
    else
        ClipPolygonToEdge(manifold, a, b, toEdge, fan, reach);
}

} // namespace Solver2D
