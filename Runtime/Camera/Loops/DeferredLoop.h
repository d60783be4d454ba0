#pragma once
#include "Runtime/Camera/Loops/RenderObjectData.h"

class RenderTexture;
struct RenderLoop;

constexpr bool kHasDeferredLoop = false; // cameras that ask for it render forward

/// What the deferred loop leaves for the rest of the camera's render. The textures are the render loop's temporary
/// ones.
struct PrePassResults {
    RenderTexture* depthTarget = nullptr;
    RenderTexture* depthNormals = nullptr;  // when the camera asks for them
    RenderTexture* mainShadowMap = nullptr; // the main light's screen-space shadows
    bool hasSeparateDepth = false;          // depthTarget has a depth buffer of its own, not the camera's
};

/// Draws the opaque objects with deferred lighting. Those without pre-pass sub-shaders are appended to fallback.
PrePassResults RenderPrePass(RenderLoop& loop, RenderObjectList& opaque, RenderObjectList& fallback);
