#pragma once
#include <span>

class Camera;
class Light;
class RenderTexture;
struct RenderObjectData;
struct ShadowMap;

/// An object within the shadow range. One that receives no shadows still hides what lies behind it.
struct ShadowCollectorObject {
    const RenderObjectData* object;
    int subShaderIndex;
};

struct ShadowCollectionOptions {
    bool soft = false;          // soft shadows are allowed
    bool dualLightmaps = false; // dual lightmaps fade the shadows out themselves
    bool clearDepth = true;     // else a depth buffer that is shared with the camera's target keeps what it holds
};

/// Resolves a directional light's cascades into a texture of the camera's size, by drawing the objects with their
/// shadow-collector passes. Releases the map's texture. The caller releases the result, which is null when there can't
/// be one, and restores its render target.
RenderTexture* CollectScreenSpaceShadows(Camera& camera, std::span<const ShadowCollectorObject> objects,
                                         const Light& light, const ShadowMap& map,
                                         const ShadowCollectionOptions& options);
