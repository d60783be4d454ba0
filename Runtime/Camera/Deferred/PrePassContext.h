#pragma once
#include "Runtime/Camera/Deferred/PrePassStencil.h"
#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Textures/RenderBufferManager.h"

/// What the three passes of one camera's deferred lighting share.
struct PrePassContext {
    RenderLoop& loop;
    Camera& camera;
    RenderTexture& target;           // the camera's target; all passes share its depth and stencil
    const RenderObjectList& objects; // sorted by ComparePrePassObjects
    LayerStencilBits layerBits;
    MinMaxAABB receiverBounds; // world bounds of the shadow receivers; the base pass finds them
};

/// A pooled texture of the camera's size, with linear colours and point filtering, or null. The caller releases it.
RenderTexture* GetScreenBuffer(RenderTextureFormat colorFormat, DepthBufferFormat depthFormat = kDepthFormatNone,
                               uint32_t creationFlags = 0);

/// Draws into the colours of one texture, tested against the depth and stencil of another. flags:
/// RenderTexture::ActivationFlags.
void ActivateWithDepthOf(RenderTexture& colors, const RenderTexture& depth, uint32_t flags);
