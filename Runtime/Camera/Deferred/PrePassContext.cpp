/*
 * Gives the deferred passes their pooled textures of the camera's size, and binds the colours of
 * one texture together with the depth and stencil of another.
 */
#include "Runtime/Camera/Deferred/PrePassContext.h"
#include "Runtime/Textures/RenderTexture.h"

RenderTexture* GetScreenBuffer(RenderTextureFormat colorFormat, DepthBufferFormat depthFormat, uint32_t creationFlags) {
    RenderBufferManager& pool = GetRenderBufferManager();
    RenderTexture* buffer = pool.GetTempBuffer(pool.kCameraSize, pool.kCameraSize, depthFormat, colorFormat,
                                               creationFlags, pool.kLinearColors, 1);
    if (!buffer) return nullptr;
    buffer->SetFilterMode(kTexFilterPoint);
    // The pool may hand out a texture that can't be created. It goes back at once, so that a null
    // result leaves the caller nothing to release.
    if (buffer->EnsureCreated()) return buffer;
    pool.ReleaseTempBuffer(buffer);
    return nullptr;
}

void ActivateWithDepthOf(RenderTexture& colors, const RenderTexture& depth, uint32_t flags) {
    RenderTexture* const texture = &colors;
    const RenderSurfaceHandle surface = colors.GetColorSurface();
    RenderTexture::SetActiveTargets({&surface, 1}, depth.GetDepthSurface(), {&texture, 1}, 0, -1, flags);
}
