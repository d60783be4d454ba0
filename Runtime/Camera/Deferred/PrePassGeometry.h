#pragma once
#include "Runtime/Camera/Deferred/PrePassContext.h"

// The two passes of deferred lighting that draw the objects.

/// Normals into the given buffer, depth and stencil into the camera's target. Objects whose shaders have no passes for
/// this path are appended to fallback.
void RenderPrePassBase(PrePassContext& context, RenderTexture& normals, RenderObjectList& fallback);
/// The same geometry once more, for a device that can't read the target's depth while it is bound.
void RenderPrePassDepth(const PrePassContext& context, RenderTexture& depth);
/// Surfaces and light into the camera's target.
void RenderPrePassFinal(const PrePassContext& context, RenderTexture* lightBuffer);
