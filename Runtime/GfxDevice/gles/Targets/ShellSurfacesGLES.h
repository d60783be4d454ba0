#pragma once
#include "Runtime/GfxDevice/RenderSurface.h"

/// A buffer that the shell made for colours or depth, by its name in the library. All 0: there is none, and what is
/// drawn into it is lost.
struct ShellBufferGLES {
    uint32_t texture = 0, renderBuffer = 0;
    int width = 0, height = 0;
    int samples = 1;
    bool isColor = true;
    bool isDeep = true; // 32 bits of colour and not 16, or 24 bits of depth with stencil
};

/// How the shell, which owns the screen, has the device draw into its buffers. Both OpenGL ES devices can.
class ShellSurfacesGLES {
public:
    /// Null makes a surface; one that this made before then stands for the new buffer.
    virtual RenderSurfaceHandle SetShellSurface(RenderSurfaceHandle surface, const ShellBufferGLES& buffer) = 0;
    virtual void DestroyShellSurface(RenderSurfaceHandle surface) = 0; // the buffer stays
    /// The framebuffer that the shell made of the two.
    virtual void SetShellFramebuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth, uint32_t framebuffer) = 0;
    /// From now on these two are the screen, and are drawn into.
    virtual void SetBackBuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth) = 0;

protected:
    ~ShellSurfacesGLES() = default;
};
