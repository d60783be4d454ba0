#pragma once
#include "Platform/Gles/Context.h"
#include "Platform/Gles/Layer.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"

class GfxDevice;

// OpenGL ES without the application's shell, for tools and tests.

/// A context that is current while it lives, with a bound framebuffer of colour, depth and stencil.
class OffScreenSurfaceGLES {
public:
    OffScreenSurfaceGLES(int api, int width, int height);
    ~OffScreenSurfaceGLES();

    bool IsValid() const { return m_Framebuffer; } // false when this machine gives no such context
    unsigned GetFramebuffer() const { return m_Framebuffer; }
    std::vector<uint8_t> Read() { return m_Context->Read(m_Layer); } // RGBA, the lowest row first

protected:
    Gles::Layer m_Layer;

private:
    Gles::Context* const m_Previous = Gles::Context::GetCurrent();
    std::unique_ptr<Gles::Context> m_Context;
    unsigned m_Framebuffer = 0, m_Color = 0, m_Depth = 0;
};

/// The engine's device while it lives, drawing into the framebuffer that is bound in the current context.
class ScopedDeviceGLES {
public:
    ScopedDeviceGLES();
    ~ScopedDeviceGLES(); // restores the previous device and capabilities

private:
    GfxDevice* const m_Previous;
    const GraphicsCaps m_PreviousCaps = gGraphicsCaps;
    std::unique_ptr<GfxDevice> m_Device;
};
