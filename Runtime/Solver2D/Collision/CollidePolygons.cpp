#include "Runtime/Solver2D/Collision/Clipping.h"
#include "Runtime/Solver2D/Collision/Collide.h"

namespace Solver2D {

/// B's face must be this much better to become the reference, or resting boxes would change theirs with every step.
static constexpr float kReferenceFaceHysteresis = 0.1f * linearSlop;

namespace {
struct FaceSeparation {
    int face = 0;
    float separation = -largestFloat;
};
} // namespace

/// The polygon's face with the greatest separation from the other polygon.
static FaceSeparation FindMaxSeparation(const PolygonShape& polygon, const PolygonShape& other,
                                        const Transform& toOther) {
    FaceSeparation best;
    for (int i = 0; i < polygon.count; ++i) {
        const Vec2 normal = toOther.q.Apply(polygon.normals[i]);
        const Vec2 onFace = toOther.Apply(polygon.vertices[i]);
        float separation = largestFloat;
        for (int j = 0; j < other.count; ++j)
            separation = std::min(separation, Dot(normal, other.vertices[j] - onFace));
        if (separation > best.separation) best = {i, separation};
    }
    return best;
}

void CollidePolygons(Manifold& manifold, const PolygonShape& a, const Transform& transformA, const PolygonShape& b,
                     const Transform& transformB) {
    manifold.pointCount = 0;
    const float reach = a.radius + b.radius;
    const Transform aToB = transformA.RelativeTo(transformB);
    const FaceSeparation ofA = FindMaxSeparation(a, b, aToB);
    if (ofA.separation > reach) return;
    const Transform bToA = transformB.RelativeTo(transformA);
    const FaceSeparation ofB = FindMaxSeparation(b, a, bToA);
    if (ofB.separation > reach) return;

    // Clipping happens in the coordinates of the reference polygon.
    const bool isFaceB = ofB.separation > ofA.separation + kReferenceFaceHysteresis;
    const PolygonShape& reference = isFaceB ? b : a;
    const Transform& fromIncident = isFaceB ? aToB : bToA;
    const int from = isFaceB ? ofB.face : ofA.face;
    const int to = reference.Next(from);
    const ReferenceFace face{from, to, reference.vertices[from], reference.vertices[to], reference.normals[from]};

    ClipSegment segment;
    FindIncidentEdge(segment, isFaceB ? a : b, fromIncident, face.normal, from);
    if (!face.Clip(segment, reach)) return;

    manifold.SetReference(isFaceB ? Manifold::kFaceB : Manifold::kFaceA, face.normal, Midpoint(face.from, face.to));
    for (const ClipVertex& vertex : segment)
        if (face.GetSeparation(vertex.v) <= reach)
            manifold.AddPoint(fromIncident.ApplyInverse(vertex.v), isFaceB ? vertex.id.Swapped() : vertex.id);
}

} // namespace Solver2D
