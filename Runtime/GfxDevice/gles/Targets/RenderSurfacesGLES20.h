#pragma once
#include "Runtime/GfxDevice/gles/Targets/ShellSurfacesGLES.h"
#include "Runtime/Math/Geometry/Rect.h"

struct ImageView;

// Render targets of the OpenGL ES 2 device, whose functions of the same names call these. Their state is global, so
// there can be only one such device at a time.
//
// A new set of targets is bound only when something is drawn or read, so that changes in between cost nothing.
// Discarded targets are cleared then, and the previous target gets its mip levels.

/// Resets everything, with the bound framebuffer as the screen. Returns the surfaces that stand for the screen.
void InitRenderSurfacesGLES20(RenderSurfaceHandle& color, RenderSurfaceHandle& depth);
void ForgetFramebuffersGLES20(); // after a context loss: drops the names without deleting them

RenderSurfaceHandle CreateRenderColorSurfaceGLES20(TextureID texture, int width, int height, int samples,
                                                   TextureDimension dimension, RenderTextureFormat format,
                                                   uint32_t createFlags);
RenderSurfaceHandle CreateRenderDepthSurfaceGLES20(TextureID texture, int width, int height, int samples,
                                                   DepthBufferFormat format, uint32_t createFlags);
void DestroyRenderSurfaceGLES20(RenderSurfaceHandle& surface); // invalidate the device's state afterwards

bool SetRenderTargetsGLES20(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth, int mipLevel,
                            int cubeFace); // returns false if these are the current targets
void BindPendingRenderTargetsGLES20();
void SetViewportGLES20(const RectInt& rect);
void SetScissorGLES20(const RectInt& rect);
void DiscardContentsGLES20(RenderSurfaceHandle surface);

RenderSurfaceHandle GetActiveRenderColorSurfaceGLES20();
RenderSurfaceHandle GetActiveRenderDepthSurfaceGLES20();
RenderTextureFormat GetCurrentTargetFormatGLES20();
RenderTextureFormat GetSurfaceFormatGLES20(RenderSurfaceHandle surface); // null stands for the screen
bool CurrentTargetHasColor();
bool IsCurrentTargetMultisampled();
DepthBufferFormat QueryBackBufferDepthFormatGLES20(); // queries the bound framebuffer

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
