#pragma once
#include "Runtime/Camera/RenderingPath.h"
#include "Runtime/Camera/Scene/SceneNode.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Geometry/Plane.h"
#include "Runtime/Math/Matrix4x4.h"
#include <array>

struct CullResults;
namespace Occlusion {
class Query;
}

enum FrustumPlane : int { kPlaneLeft, kPlaneRight, kPlaneBottom, kPlaneTop, kPlaneNear, kPlaneFar, kFrustumPlaneCount };

enum LayerCullMode : int {
    kLayerCullNone,
    kLayerCullPlanar,    // layerCullDistances are distance terms for the normal of the far plane
    kLayerCullSpherical, // layerCullDistances are distances from the camera; 0 for no limit
};

/// Indices into one SceneNodeList, ascending.
using IndexList = Vector<int, MemLabel::Culling>;
using IndexLists = std::array<IndexList, kNodeListCount>;

/// What a cull tests, and against what: plain data in world space. The camera fills it; shadow casters are culled with
/// a copy that has other planes.
struct SceneCullingParameters {
    static constexpr int kMaxCullingPlanes = 10;

    // For the selection of detail levels
    Vector3f lodCameraPosition;
    float fieldOfView = 0; // degrees
    float orthographicSize = 0;
    int cameraPixelHeight = 0;
    bool isOrthographic = false;

    Plane cullingPlanes[kMaxCullingPlanes]; // facing inwards: those of FrustumPlane, then extra clip planes
    int cullingPlaneCount = 0;
    uint32_t cullingMask = 0;
    float layerCullDistances[kLayerCount] = {};
    LayerCullMode layerCullMode = kLayerCullNone;

    Vector3f lightDirection; // for CullShadowCastersWithOcclusion: where a directional light's rays travel to
    Matrix4x4f worldToClipMatrix;
    Vector3f cameraPosition;

    SceneNodeList nodeLists[kNodeListCount];
    std::span<const uint8_t> lodMasks; // for each LOD group, the levels that are shown

    bool useOcclusion = false, useOcclusionForShadows = false, useOcclusionForLights = false;
    bool excludeLightmappedCasters = false; // baked lights skip lightmapped casters: the lightmaps hold those shadows
    bool needsObjectLights = false;
    bool cullLightsAndShadows = false;
    RenderingPath renderPath = kRenderPathVertexLit;

    const CullResults* cullResults = nullptr; // the camera's, also while shadow casters are culled
    const Occlusion::Query* occlusionQuery = nullptr;

    std::span<const Plane> GetCullingPlanes() const { return {cullingPlanes, size_t(cullingPlaneCount)}; }
};
