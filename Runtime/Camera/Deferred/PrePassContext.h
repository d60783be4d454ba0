#pragma once
#include "Runtime/Camera/Deferred/PrePassStencil.h"
#include "Runtime/Camera/Loops/RenderLoop.h"
#include "Runtime/Math/Geometry/AABB.h"
#include "Runtime/Textures/RenderBufferManager.h"

/// What the three passes of one camera's deferred lighting share.
struct PrePassContext {
    RenderLoop& loop;
    Camera& camera;
    RenderTexture& target;           // the camera's; its depth and stencil serve all passes
    const RenderObjectList& objects; // sorted
    LayerStencilBits layerBits;
    MinMaxAABB receiverBounds; // of the objects that receive shadows; the base pass grows it
};

/// As large as the camera's picture, linear and point-filtered, and created. The caller releases it. May be null.
RenderTexture* GetScreenBuffer(RenderTextureFormat colorFormat, DepthBufferFormat depthFormat = kDepthFormatNone,
                               uint32_t creationFlags = 0);

// For the device, about the targets that become active: what they hold need not be brought back from memory.
constexpr uint32_t kDontRestoreColor = 4, kDontRestoreDepth = 8;
/// Draws into the colours of one texture, tested against the depth and stencil of another.
void ActivateWithDepthOf(RenderTexture& colors, const RenderTexture& depth, uint32_t flags);
