#pragma once
#include "Runtime/GfxDevice/gles/Targets/ShellSurfacesGLES.h"
#include "Runtime/Math/Geometry/Rect.h"

struct ImageView;

// What the OpenGL ES 2 device draws into. Its functions of the same names call these. Only one device has them at a
// time.
//
// A new set of targets is bound when something is drawn or read, so that changes in between cost nothing. Then what was
// discarded is cleared, and the texture that was left gets its smaller levels.

/// Starts anew, with the framebuffer that is bound as the screen. Gives the surfaces that stand for it.
void InitRenderSurfacesGLES20(RenderSurfaceHandle& color, RenderSurfaceHandle& depth);
void ForgetFramebuffersGLES20(); // the context is lost, and all names with it

RenderSurfaceHandle CreateRenderColorSurfaceGLES20(TextureID texture, int width, int height, int samples,
                                                   TextureDimension dimension, RenderTextureFormat format,
                                                   uint32_t createFlags);
RenderSurfaceHandle CreateRenderDepthSurfaceGLES20(TextureID texture, int width, int height, int samples,
                                                   DepthBufferFormat format, uint32_t createFlags);
void DestroyRenderSurfaceGLES20(RenderSurfaceHandle& surface); // the device's state has to be invalidated then

bool SetRenderTargetsGLES20(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth, int mipLevel,
                            int cubeFace); // false: they are the same as before
void BindPendingRenderTargetsGLES20();
void SetViewportGLES20(const RectInt& rect);
void SetScissorGLES20(const RectInt& rect);
void DiscardContentsGLES20(RenderSurfaceHandle surface);

RenderSurfaceHandle GetActiveRenderColorSurfaceGLES20();
RenderSurfaceHandle GetActiveRenderDepthSurfaceGLES20();
RenderTextureFormat GetCurrentTargetFormatGLES20();
RenderTextureFormat GetSurfaceFormatGLES20(RenderSurfaceHandle surface); // null for the screen
bool CurrentTargetHasColor();
bool IsCurrentTargetMultisampled();
DepthBufferFormat QueryBackBufferDepthFormatGLES20(); // of the bound framebuffer

// Frames.
void SetBackBufferCurrentGLES20(bool clear);
void DiscardBackBufferDepthGLES20();

// Reading what was drawn.
void ResolveColorSurfaceGLES20(RenderSurfaceHandle source, RenderSurfaceHandle destination);
void GrabIntoRenderTextureGLES20(RenderSurfaceHandle color, int x, int y, int width, int height);
bool ReadbackImageGLES20(ImageView& image, int left, int bottom, int width, int height, int destX, int destY);

// See ShellSurfacesGLES.
RenderSurfaceHandle SetShellSurfaceGLES20(RenderSurfaceHandle surface, const ShellBufferGLES& buffer);
void DestroyShellSurfaceGLES20(RenderSurfaceHandle surface);
void SetShellFramebufferGLES20(RenderSurfaceHandle color, RenderSurfaceHandle depth, uint32_t framebuffer);
void SetBackBufferGLES20(RenderSurfaceHandle color, RenderSurfaceHandle depth);
