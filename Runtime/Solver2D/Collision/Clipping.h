#pragma once
#include "Runtime/Solver2D/Collision/Manifold.h"
#include "Runtime/Solver2D/Shapes/PolygonShape.h"

// What the two routines for polygons share. Here the shape with the reference face is always A in an ID.

namespace Solver2D {

struct ClipVertex {
    Vec2 v;
    ContactID id;
};
using ClipSegment = ClipVertex[2];

/// Sutherland-Hodgman: keeps what has Dot(normal, v) <= offset. Returns the number of vertices left.
inline int ClipSegmentToLine(ClipSegment& out, const ClipSegment& in, Vec2 normal, float offset, int vertexIndexA) {
    const float distance0 = Dot(normal, in[0].v) - offset;
    const float distance1 = Dot(normal, in[1].v) - offset;
    int count = 0;
    if (distance0 <= 0) out[count++] = in[0];
    if (distance1 <= 0) out[count++] = in[1];
    if (distance0 * distance1 < 0)
        out[count++] = {in[0].v + distance0 / (distance0 - distance1) * (in[1].v - in[0].v),
                        {uint8_t(vertexIndexA), in[0].id.indexB, ContactFeature::kVertex, ContactFeature::kFace}};
    return count;
}

/// The edge of the polygon that faces most against the normal. The transform leads from the polygon's coordinates to
/// those of the normal and the result.
inline void FindIncidentEdge(ClipSegment& edge, const PolygonShape& polygon, const Transform& transform, Vec2 normal,
                             int referenceFace) {
    const Vec2 localNormal = transform.q.ApplyInverse(normal);
    int first = 0;
    float lowest = largestFloat;
    for (int i = 0; i < polygon.count; ++i)
        if (const float alignment = Dot(localNormal, polygon.normals[i]); alignment < lowest) {
            lowest = alignment;
            first = i;
        }
    auto makeVertex = [&](int index) {
        return ClipVertex{transform.Apply(polygon.vertices[index]),
                          {uint8_t(referenceFace), uint8_t(index), ContactFeature::kFace, ContactFeature::kVertex}};
    };
    edge[0] = makeVertex(first);
    edge[1] = makeVertex(polygon.Next(first));
}

/// A face from one vertex to the next, counter-clockwise around its shape.
struct ReferenceFace {
    int fromIndex, toIndex;
    Vec2 from, to, normal;

    /// Cuts off what lies more than margin beyond the face's ends. False when less than a segment is left.
    bool Clip(ClipSegment& segment, float margin) const {
        const Vec2 tangent = LeftPerpendicular(normal);
        ClipSegment half;
        return ClipSegmentToLine(half, segment, -tangent, -Dot(tangent, from) + margin, fromIndex) == 2 &&
               ClipSegmentToLine(segment, half, tangent, Dot(tangent, to) + margin, toIndex) == 2;
    }
    float GetSeparation(Vec2 point) const { return Dot(normal, point - from); }
};

} // namespace Solver2D
