#include "Runtime/Camera/Lighting/ObjectLights.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Settings/QualitySettings.h"

namespace {
bool PointLightAffectsObject(const Light& light, const VisibleNode& node) {
    if (node.renderer->rendererType == kRendererSprite) return true;
    // The world matrix is a rotation and a uniform scale, so its transpose over the squared scale is its inverse.
    const Matrix4x4f& world = node.worldMatrix;
    const Vector3f offset = light.GetWorldPosition() - world.GetPosition();
    const Vector3f unscaled{Dot(offset, world.GetAxis(0)), Dot(offset, world.GetAxis(1)),
                            Dot(offset, world.GetAxis(2))};
    const Sphere local{unscaled * (node.inverseScale * node.inverseScale), light.GetRange() * node.inverseScale};
    return IntersectAABBSphere(node.localAABB, local);
}

bool SpotLightAffectsObject(const Light& light, const VisibleNode& node) {
    const float near = std::max(light.GetRange() * 0.00001f, 0.0001f);
    return IsLocalBoxInCone(node, light, near);
}

bool LightAffectsObject(const ActiveLight& active, const VisibleNode& node) {
    if (active.type == kLightDirectional) return true;
    if (!IntersectAABBAABB(node.worldAABB, active.bounds)) return false;
    return active.type == kLightSpot ? SpotLightAffectsObject(*active.light, node)
                                     : PointLightAffectsObject(*active.light, node);
}

/// skipBakedLights: the renderer gets the light of baked lights from lightmaps or probes.
void AddLightsOfNode(const VisibleNode& node, bool skipBakedLights, CullResults& results) {
    const uint32_t layerBit = 1u << (node.renderer->GetLayer() & (kLayerCount - 1));
    int index = 0;
    for (const ActiveLight& active : results.activeLights.lights) {
        const bool isBaked = skipBakedLights && active.lightmapMode == kLightmappingAuto;
        if (active.cullingMask & layerBit && !isBaked && LightAffectsObject(active, node))
            results.objectLightIndices.push_back(index);
        ++index;
    }
}
} // namespace

bool IsLocalBoxInCone(const TransformInfo& object, const Light& spot, float near) {
    // In this order, places far from the world's origin cancel out before they can drown the tiny near distance.
    const Matrix4x4f objectToClip =
        spot.GetSpotProjectionMatrix(near) * (spot.GetSpotViewMatrix() * object.worldMatrix);
    Plane localPlanes[kFrustumPlaneCount];
    ExtractProjectionPlanes(objectToClip, localPlanes);
    return IntersectAABBFrustum(object.localAABB, localPlanes);
}

void CollectObjectLights(CullResults& results) {
    results.objectLightIndices.clear();
    results.objectLightOffsets.clear();
    if (results.activeLights.lights.empty()) return;

    const RenderingPath path = results.sceneCullingParameters.renderPath;
    const LightmapSettings& lightmaps = GetLightmapSettings();
    // Forward passes show the lightmap of all light, unless a game's own shaders fade from the indirect one to it.
    const bool lightmapsHoldLights = !lightmaps.UseDualLightmapsInForward();
    const bool probesHoldLights = path != kRenderPathVertexLit && GetLightProbes() && !lightmaps.HasDualLightmaps();
    for (const VisibleNode& node : results.visibleNodes) {
        results.objectLightOffsets.push_back(int(results.objectLightIndices.size()));
        BaseRenderer& renderer = *node.renderer;
        if (renderer.isRemoved || (path == kRenderPathDeferred && !renderer.forwardInDeferred)) continue;
        const bool hasBakedLights =
            (lightmapsHoldLights && renderer.IsLightmapped()) || (probesHoldLights && AsLightProbeUser(renderer));
        AddLightsOfNode(node, hasBakedLights, results);
    }
    results.objectLightOffsets.push_back(int(results.objectLightIndices.size()));
}

void CollectShadowedLights(CullResults& results) {
    results.shadowedLights.clear();
    if (GetQualitySettings().GetCurrent().shadows == kShadowNone) return;
    const size_t count = results.activeLights.GetOnScreenCount();
    results.shadowedLights.reserve(count); // the lights keep pointers into it
    for (size_t i = 0; i < count; ++i) {
        ActiveLight& active = results.activeLights.lights[i];
        if (active.hasShadows && active.light->CastsShadows())
            active.shadowedLightSlot = &results.shadowedLights.emplace_back(int(i));
    }
}
