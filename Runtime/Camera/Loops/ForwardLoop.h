#pragma once
#include <span>

struct RenderLoop;
class RenderTexture;
struct RenderObjectData;

struct ForwardLoopOptions {
    bool opaque = true;      // sorts by state and front to back, and has shadows; else back to front
    bool clearFirst = false; // clears the camera's target, once the shadow maps are rendered
    bool noBatching = false; // only static batches are drawn together: depths must match the deferred loop's
    RenderTexture* existingShadowMap = nullptr; // the main light's screen-space shadows, owned by the caller
};

/// Draws the objects with a base pass (main light, vertex lights, spherical harmonics) and one additive pass for each
/// further pixel light, and between them the camera renderables of the loop's queue range. The lights are those of the
/// loop's cull results. Leaves the shadow keywords cleared, sRGB writing off and the camera's view matrix loaded.
void RenderForwardLoop(RenderLoop& loop, std::span<const RenderObjectData> objects, const ForwardLoopOptions& options);
