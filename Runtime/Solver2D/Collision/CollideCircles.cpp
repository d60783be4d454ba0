#include "Runtime/Solver2D/Collision/Collide.h"
#include "Runtime/Solver2D/Shapes/CircleShape.h"
#include "Runtime/Solver2D/Shapes/EdgeShape.h"
#include "Runtime/Solver2D/Shapes/PolygonShape.h"

namespace Solver2D {

void CollideCircles(Manifold& manifold, const CircleShape& a, const Transform& transformA, const CircleShape& b,
                    const Transform& transformB) {
    manifold.pointCount = 0;
    const float reach = a.radius + b.radius;
    if (SqrMagnitude(transformB.Apply(b.p) - transformA.Apply(a.p)) > reach * reach) return;
    manifold.SetReference(Manifold::kCircles, {}, a.p);
    manifold.AddPoint(b.p);
}

void CollidePolygonAndCircle(Manifold& manifold, const PolygonShape& a, const Transform& transformA,
                             const CircleShape& b, const Transform& transformB) {
    manifold.pointCount = 0;
    const Vec2 center = transformA.ApplyInverse(transformB.Apply(b.p));
    const float reach = a.radius + b.radius;

    int face = 0;
    float separation = -largestFloat;
    for (int i = 0; i < a.count; ++i) {
        const float distance = Dot(a.normals[i], center - a.vertices[i]);
        if (distance > reach) return;
        if (distance > separation) {
            separation = distance;
            face = i;
        }
    }

    // The Voronoi region of the centre: that of one of the face's ends, or the face's own, which includes the inside.
    const Vec2 from = a.vertices[face], to = a.vertices[a.Next(face)];
    const bool isBeforeFace = Dot(center - from, to - from) <= 0;
    const bool isAfterFace = Dot(center - to, from - to) <= 0;
    if (separation >= epsilon && (isBeforeFace || isAfterFace)) {
        const Vec2 corner = isBeforeFace ? from : to;
        if (SqrMagnitude(center - corner) > reach * reach) return;
        manifold.SetReference(Manifold::kFaceA, Normalized(center - corner), corner);
    } else {
        manifold.SetReference(Manifold::kFaceA, a.normals[face], Midpoint(from, to));
    }
    manifold.AddPoint(b.p);
}

void CollideEdgeAndCircle(Manifold& manifold, const EdgeShape& a, const Transform& transformA, const CircleShape& b,
                          const Transform& transformB) {
    manifold.pointCount = 0;
    const Vec2 center = transformA.ApplyInverse(transformB.Apply(b.p));
    const float reach = a.radius + b.radius;

    auto collideWithEnd = [&](uint8_t index, Vec2 end, bool hasGhost, Vec2 ghost) {
        if (SqrMagnitude(center - end) > reach * reach) return;
        if (hasGhost && Dot(ghost - end, center - end) > 0) return; // the neighbouring edge collides with it
        manifold.SetReference(Manifold::kCircles, {}, end);
        manifold.AddPoint(b.p, {.indexA = index});
    };

    // Barycentric weights of the nearest point of the edge's line, not yet normalised.
    const Vec2 edge = a.vertex2 - a.vertex1;
    const float weight1 = Dot(edge, a.vertex2 - center);
    const float weight2 = Dot(edge, center - a.vertex1);
    if (weight2 <= 0) return collideWithEnd(0, a.vertex1, a.hasVertex0, a.vertex0);
    if (weight1 <= 0) return collideWithEnd(1, a.vertex2, a.hasVertex3, a.vertex3);

    const Vec2 nearest = (weight1 * a.vertex1 + weight2 * a.vertex2) / SqrMagnitude(edge);
    if (SqrMagnitude(center - nearest) > reach * reach) return;
    const Vec2 left = Normalized(LeftPerpendicular(edge));
    manifold.SetReference(Manifold::kFaceA, Dot(left, center - a.vertex1) < 0 ? -left : left, a.vertex1);
    manifold.AddPoint(b.p, {.typeA = ContactFeature::kFace});
}

} // namespace Solver2D
