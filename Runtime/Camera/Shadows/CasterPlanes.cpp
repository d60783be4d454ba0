#include "Runtime/Camera/Shadows/CasterPlanes.h"
#include "Runtime/Camera/Scene/SceneCullingParameters.h"
#include <optional>

namespace {
constexpr float kOnPlaneDistance = 0.01f; // a light this near to a plane makes no silhouette with it
constexpr float kShortestNormal = 0.001f; // for a shorter one, the light lies on the edge's line

constexpr Vector3f kClipSpaceNormals[6] = {{-1, 0, 0}, {1, 0, 0}, {0, -1, 0}, {0, 1, 0}, {0, 0, -1}, {0, 0, 1}};
constexpr FrustumPlane kSidesInTurn[4] = {kPlaneLeft, kPlaneBottom, kPlaneRight, kPlaneTop};

const Vector3f& GetCorner(const FrustumPoints& corners, const Vector3f& clip) {
    const size_t aroundSide = clip.y < 0 ? (clip.x < 0 ? 0 : 1) : (clip.x < 0 ? 3 : 2);
    return corners[aroundSide + (clip.z < 0 ? 0 : 4)];
}

/// Through the light and the edge that planes a and b share; that edge runs along the normal of plane c.
std::optional<Plane> MakeSilhouetteEdgePlane(const ReceiverFrustum& frustum, FrustumPlane a, FrustumPlane b,
                                             FrustumPlane c, bool isDirectional, const Vector3f& lightVector) {
    const Vector3f middle = kClipSpaceNormals[a] + kClipSpaceNormals[b];
    const Vector3f& start = GetCorner(frustum.corners, middle - kClipSpaceNormals[c]);
    const Vector3f edge = GetCorner(frustum.corners, middle + kClipSpaceNormals[c]) - start;
    const Vector3f alongLight = isDirectional ? lightVector : Normalize(lightVector - start);
    Vector3f normal = Cross(Normalize(edge), alongLight);
    const float length = Magnitude(normal);
    if (!(length >= kShortestNormal)) return {};
    normal /= length;
    if (Dot(normal, frustum.planes[a].normal + frustum.planes[b].normal) < 0) normal = -normal;
    return Plane{normal, -Dot(normal, start)};
}
} // namespace

CasterPlanes BuildShadowCasterPlanes(const ReceiverFrustum& frustum, bool isDirectional, const Vector3f& lightVector,
                                     unsigned skipMask) {
    auto isSkipped = [=](size_t plane) { return skipMask >> plane & 1; };
    CasterPlanes result;
    bool facesLight[6], isUsable[6];
    for (size_t i = 0; i < 6; ++i) {
        Plane plane = frustum.planes[i];
        if (isDirectional) {
            facesLight[i] = Dot(plane.normal, lightVector) < 0;
            isUsable[i] = true;
        } else {
            const float distance = plane.GetDistance(lightVector);
            facesLight[i] = distance > -kOnPlaneDistance;
            isUsable[i] = std::abs(distance) >= kOnPlaneDistance;
            if (distance < 0) plane.distance -= distance;
        }
        if (facesLight[i] && !isSkipped(i)) result.Add(plane);
    }

    auto addEdge = [&](FrustumPlane a, FrustumPlane b, FrustumPlane along) {
        if (isSkipped(a) || facesLight[a] == facesLight[b] || !isUsable[a] || !isUsable[b]) return;
        if (auto plane = MakeSilhouetteEdgePlane(frustum, a, b, along, isDirectional, lightVector)) result.Add(*plane);
    };
    for (size_t i = 0; i < 4; ++i) addEdge(kSidesInTurn[i], kSidesInTurn[(i + 1) % 4], kPlaneFar);
    for (FrustumPlane cap : {kPlaneNear, kPlaneFar})
        for (size_t i = 0; i < 4; ++i) addEdge(cap, kSidesInTurn[i], kSidesInTurn[(i + 1) % 4]);
    return result;
}
