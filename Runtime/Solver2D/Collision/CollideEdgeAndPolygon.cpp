#include "Runtime/Solver2D/Collision/Clipping.h"
#include "Runtime/Solver2D/Collision/Collide.h"
#include "Runtime/Solver2D/Shapes/EdgeShape.h"

// Everything here happens in the edge's coordinates.

namespace Solver2D {

// A face of the polygon must be this much better than the edge to become the reference.
static constexpr float kRelativeHysteresis = 0.98f;
static constexpr float kAbsoluteHysteresis = 0.001f;

namespace {
struct Neighbour {
    bool exists = false;
    bool isConvex = false; // the shared corner is convex, seen from the front
    bool hasPolygonInFront = false;
    Vec2 normal;
};

struct Outline {
    Vec2 frontNormal; // of the edge
    bool hasPolygonInFront;
    Neighbour before = {}, after = {};
};

/// One side of the edge, and the fan of normals that the edge answers for there. Normals beyond it belong to a
/// neighbour: pushing along them is what makes a box catch on the joint of two edges.
struct NormalFan {
    bool isFront;
    Vec2 normal, lower, upper;

    bool Allows(Vec2 axis) const {
        const Vec2 limit = Dot(axis, LeftPerpendicular(normal)) >= 0 ? upper : lower;
        return Dot(axis - limit, normal) >= -angularSlop;
    }
};

struct PolygonAxis {
    int face = -1; // -1 if no face is allowed
    float separation = -largestFloat;
};

/// How far the polygon is out of the edge on one side, along the edge's normal and along one of its own.
struct Fit {
    NormalFan fan;
    float edgeSeparation = largestFloat;
    PolygonAxis axis = {};

    bool IsApart(float reach) const { return edgeSeparation > reach || axis.separation > reach; }
    bool IsByPolygon() const {
        return axis.face >= 0 && axis.separation > kRelativeHysteresis * edgeSeparation + kAbsoluteHysteresis;
    }
    float GetSeparation() const { return IsByPolygon() ? axis.separation : edgeSeparation; }
};
} // namespace

static Outline FindOutline(const EdgeShape& edge, Vec2 centroid) {
    const Vec2 direction = Normalized(edge.vertex2 - edge.vertex1);
    const Vec2 frontNormal = RightPerpendicular(direction);
    Outline outline{.frontNormal = frontNormal, .hasPolygonInFront = Dot(frontNormal, centroid - edge.vertex1) >= 0};
    if (edge.hasVertex0) {
        const Vec2 incoming = Normalized(edge.vertex1 - edge.vertex0);
        const Vec2 normal = RightPerpendicular(incoming);
        outline.before = {.exists = true,
                          .isConvex = Cross(incoming, direction) >= 0,
                          .hasPolygonInFront = Dot(normal, centroid - edge.vertex0) >= 0,
                          .normal = normal};
    }
    if (edge.hasVertex3) {
        const Vec2 outgoing = Normalized(edge.vertex3 - edge.vertex2);
        const Vec2 normal = RightPerpendicular(outgoing);
        outline.after = {.exists = true,
                         .isConvex = Cross(direction, outgoing) > 0,
                         .hasPolygonInFront = Dot(normal, centroid - edge.vertex2) >= 0,
                         .normal = normal};
    }
    return outline;
}

/// A convex corner has in front of it what either edge has, a concave one what both have.
static bool IsInFront(const Outline& outline) {
    bool isFront = outline.hasPolygonInFront;
    for (const Neighbour* neighbour : {&outline.before, &outline.after})
        if (neighbour->exists && !neighbour->isConvex) isFront = isFront && neighbour->hasPolygonInFront;
    for (const Neighbour* neighbour : {&outline.before, &outline.after})
        if (neighbour->exists && neighbour->isConvex) isFront = isFront || neighbour->hasPolygonInFront;
    return isFront;
}

static NormalFan MakeFan(const Outline& outline, bool isFront) {
    const float side = isFront ? 1 : -1;
    const Vec2 normal = side * outline.frontNormal;
    // The fan goes all around a free end, up to the neighbour's normal at a corner that is convex from this side, and
    // nowhere at a concave one.
    auto getLimit = [&](const Neighbour& neighbour) {
        if (!neighbour.exists) return -normal;
        return neighbour.isConvex == isFront ? side * neighbour.normal : normal;
    };
    return {.isFront = isFront,
            .normal = normal,
            .lower = getLimit(isFront ? outline.before : outline.after),
            .upper = getLimit(isFront ? outline.after : outline.before)};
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

static Fit FindFit(const EdgeShape& edge, const PolygonShape& polygon, const Transform& toEdge, const NormalFan& fan,
                   float reach) {
    Fit fit{.fan = fan};
    for (int i = 0; i < polygon.count; ++i)
        fit.edgeSeparation =
            std::min(fit.edgeSeparation, Dot(fan.normal, toEdge.Apply(polygon.vertices[i]) - edge.vertex1));
    if (fit.edgeSeparation <= reach) fit.axis = FindPolygonAxis(edge, polygon, toEdge, fan, reach);
    return fit;
}

void CollideEdgeAndPolygon(Manifold& manifold, const EdgeShape& a, const Transform& transformA, const PolygonShape& b,
                           const Transform& transformB, float polygonRadius) {
    manifold.pointCount = 0;
    const float reach = 2 * polygonRadius;
    const Transform toEdge = transformB.RelativeTo(transformA);
    const Outline outline = FindOutline(a, toEdge.Apply(b.centroid));
    const bool isFront = IsInFront(outline);
    Fit fit = FindFit(a, b, toEdge, MakeFan(outline, isFront), reach);
    if (fit.IsApart(reach)) return;
    // The middle of a long plank or truck may lie beyond the neighbours. These then may take it for the other side, and
    // would pull it through the ground.
    if (isFront != outline.hasPolygonInFront) {
        const Fit other = FindFit(a, b, toEdge, MakeFan(outline, !isFront), reach);
        if (other.GetSeparation() > fit.GetSeparation()) fit = other;
    }

    if (fit.IsByPolygon())
        ClipEdgeToPolygon(manifold, a, b, toEdge, fit.axis.face, reach);
    else
        ClipPolygonToEdge(manifold, a, b, toEdge, fit.fan, reach);
}

} // namespace Solver2D
