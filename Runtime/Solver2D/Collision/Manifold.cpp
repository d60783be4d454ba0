#include "Runtime/Solver2D/Collision/Manifold.h"

namespace Solver2D {

void WorldManifold::Initialize(const Manifold& manifold, const Transform& transformA, float radiusA,
                               const Transform& transformB, float radiusB) {
    if (manifold.pointCount == 0) return;
    auto setPoint = [&](int index, Vec2 onReference, Vec2 onIncident) {
        points[index] = Midpoint(onReference, onIncident);
        separations[index] = Dot(onIncident - onReference, normal);
    };

    if (manifold.type == Manifold::kCircles) {
        const Vec2 centerA = transformA.Apply(manifold.localPoint);
        const Vec2 centerB = transformB.Apply(manifold.points[0].localPoint);
        normal = GetNormalBetween(centerA, centerB);
        setPoint(0, centerA + radiusA * normal, centerB - radiusB * normal);
        return;
    }

    const bool isFaceA = manifold.type == Manifold::kFaceA;
    const Transform& reference = isFaceA ? transformA : transformB;
    const Transform& incident = isFaceA ? transformB : transformA;
    const float referenceRadius = isFaceA ? radiusA : radiusB;
    const float incidentRadius = isFaceA ? radiusB : radiusA;
    const Vec2 onFace = reference.Apply(manifold.localPoint);
    normal = reference.q.Apply(manifold.localNormal);
    for (int i = 0; i < manifold.pointCount; ++i) {
        const Vec2 point = incident.Apply(manifold.points[i].localPoint);
        setPoint(i, point + (referenceRadius - Dot(point - onFace, normal)) * normal, point - incidentRadius * normal);
    }
    if (!isFaceA) normal = -normal;
}

} // namespace Solver2D
