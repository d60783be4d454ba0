#pragma once
#include "Runtime/Camera/Deferred/PrePassContext.h"

// The two passes of deferred lighting that draw the objects.

/// Writes normals into the given buffer, depth and stencil into the camera's target. Objects whose shaders have no
/// passes for this path are appended to fallback.
void RenderPrePassBase(PrePassContext& context, RenderTexture& normals, RenderObjectList& fallback);
/// Writes the objects' depths once more, for a device that can't read the target's depth buffer while it is bound.
void RenderPrePassDepth(const PrePassContext& context, RenderTexture& depth);
/// Draws the lit surfaces into the camera's target. Without a light buffer, no light reaches them.
void RenderPrePassFinal(const PrePassContext& context, RenderTexture* lightBuffer);
