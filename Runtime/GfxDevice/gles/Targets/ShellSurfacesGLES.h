#pragma once
#include "Runtime/GfxDevice/RenderSurface.h"

/// A colour or depth buffer that the shell owns. If both GL names are 0 there is none, and draws into it are lost.
struct ShellBufferGLES {
    uint32_t texture = 0, renderBuffer = 0;
    int width = 0, height = 0;
    int samples = 1;
    bool isColor = true;
    bool isDeep = true; // 32 bits of colour and not 16, or 24 bits of depth with stencil
};

/// Lets the shell, which owns the screen's buffers, have either OpenGL ES device draw into them.
class ShellSurfacesGLES {
public:
    /// Has a surface that this function returned before stand for the buffer, or creates one if surface is null.
    virtual RenderSurfaceHandle SetShellSurface(RenderSurfaceHandle surface, const ShellBufferGLES& buffer) = 0;
    virtual void DestroyShellSurface(RenderSurfaceHandle surface) = 0; // doesn't delete the buffer
    /// Has the device draw through the shell's own framebuffer when the two surfaces are its target.
    virtual void SetShellFramebuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth, uint32_t framebuffer) = 0;
    /// Makes the two surfaces the screen, and the current target.
    virtual void SetBackBuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth) = 0;

protected:
    ~ShellSurfacesGLES() = default;
};
