#pragma once
#include "Runtime/Camera/Loops/RenderObjectData.h"

class RenderTexture;
struct RenderLoop;

/// What the deferred loop leaves for the rest of the camera's render. The render loop releases the textures.
struct PrePassResults {
    RenderTexture* depthTarget = nullptr;
    RenderTexture* depthNormals = nullptr;  // null unless the camera asks for it
    RenderTexture* mainShadowMap = nullptr; // the main light's screen-space shadows
    bool hasSeparateDepth = false;          // depthTarget has a depth buffer of its own, not the camera's
};

/// Light pre-pass rendering: the opaque objects write normals and depth, each light adds itself to a light buffer, and
/// the objects are drawn again with that light. Those without pre-pass sub-shaders are appended to fallback.
PrePassResults RenderPrePass(RenderLoop& loop, RenderObjectList& opaque, RenderObjectList& fallback);

bool ComparePrePassObjects(const RenderObjectData& a, const RenderObjectData& b); // whether a is drawn before b
