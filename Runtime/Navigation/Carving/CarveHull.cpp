/*
 * Builds the planes round a turned box, grown for an agent, with their normals pointing outward:
 * six for its faces, then up to six along the world axes, so the list's twelve places are enough.
 */
#include "Runtime/Navigation/Carving/CarveHull.h"
#include "Runtime/Math/Geometry/Bounds.h"

MinMaxAABB CarveShape::GetWorldBox() const { return MinMaxAABB(TransformAABB({{}, halfExtents}, localToWorld)); }

CarveHull MakeCarveHull(const CarveShape& shape, const Vector3f& center, float agentRadius, float agentHeight) {
    constexpr float kShortestSqrAxis = 1e-8f, kNearlyParallel = 0.9848077f; // the cosine of 10 degrees
    CarveHull hull;
    const auto addPlane = [&](const Vector3f& normal, const Vector3f& point) {
        // Moves the plane out by the agent's extent along the normal: a face at x = 3 that looks
        // along +x, with a radius of 0.5, ends at x = 3.5.
        const Vector3f growth{normal.x < 0 ? -agentRadius : agentRadius, normal.y < 0 ? -agentHeight : 0,
                              normal.z < 0 ? -agentRadius : agentRadius};
        hull.push({normal, -Dot(normal, point + growth)});
    };

    const Vector3f middle = shape.localToWorld.GetPosition() - center;
    Vector3f alignment; // for each world axis, the largest cosine with an axis of the box
    for (int i = 0; i < 3; ++i) {
        const Vector3f axis = shape.localToWorld.GetAxis(i), reach = axis * shape.halfExtents[i];
        if (!(SqrMagnitude(axis) >= kShortestSqrAxis) || !std::isfinite(SqrMagnitude(middle + reach))) return {};
        const Vector3f normal = Normalize(axis);
        addPlane(-normal, middle - reach);
        addPlane(normal, middle + reach);
        alignment = Max(alignment, Abs(normal));
    }

    // Growing a turned box makes its corners stick out too far: bevel them.
    const MinMaxAABB box = shape.GetWorldBox();
    for (int i = 0; i < 3; ++i) {
        // A face this close to the axis already does the bevel's work. A box turned by 45 degrees
        // about y has cosines of 0.71, 1 and 0.71, so it gets four bevels.
        if (alignment[i] > kNearlyParallel) continue;
        Vector3f normal;
        normal[i] = 1;
        addPlane(-normal, box.min - center);
        addPlane(normal, box.max - center);
    }
    return hull;
}
