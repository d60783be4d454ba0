#pragma once
#include "Runtime/Math/Geometry/FrustumGeometry.h"
#include "Runtime/Math/Geometry/Plane.h"
#include <span>

// Whatever can throw a shadow into a view frustum lies in that frustum extruded towards the light. That volume is
// bounded by the frustum's planes that have the light on their inner side, and by one plane through the light for each
// edge of the frustum's silhouette. Everything here is in world space.

struct ReceiverFrustum {
    std::array<Plane, 6> planes; // in the order of FrustumPlane
    FrustumPoints corners;
};

/// Up to kCapacity of those planes. Further ones are dropped, which only culls less.
struct CasterPlanes {
    static constexpr size_t kCapacity = 10;
    std::array<Plane, kCapacity> planes;
    size_t count = 0;

    void Add(const Plane& plane) {
        if (count < kCapacity) planes[count++] = plane;
    }
    std::span<const Plane> Get() const { return {planes.data(), count}; }
};

/// lightVector: where a directional light shines to, or where any other is. skipMask: a bit for each FrustumPlane that
/// is left out, together with its edges.
CasterPlanes BuildShadowCasterPlanes(const ReceiverFrustum& frustum, bool isDirectional, const Vector3f& lightVector,
                                     unsigned skipMask = 0);
