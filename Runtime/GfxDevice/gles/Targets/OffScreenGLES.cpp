#include "Runtime/GfxDevice/gles/Targets/OffScreenGLES.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES20.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include <cassert>

OffScreenSurfaceGLES::OffScreenSurfaceGLES(int api, int width, int height) : m_Context(Gles::Context::Create(api)) {
    if (!m_Context || !Gles::Context::SetCurrent(m_Context.get())) return;
    if (api == kRenderingAPIOpenGLES2)
        LoadGLES20EntryPoints();
    else
        LoadGLES30EntryPoints();
    m_Layer.width = width;
    m_Layer.height = height;
    gl.GenRenderbuffers(1, &m_Color);
    gl.BindRenderbuffer(GL_RENDERBUFFER, m_Color);
    m_Context->TakeStorage(m_Layer);
    gl.GenRenderbuffers(1, &m_Depth);
    gl.BindRenderbuffer(GL_RENDERBUFFER, m_Depth);
    gl.RenderbufferStorage(GL_RENDERBUFFER, GL_DEPTH24_STENCIL8, width, height);
    gl.GenFramebuffers(1, &m_Framebuffer);
    gl.BindFramebuffer(GL_FRAMEBUFFER, m_Framebuffer);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, m_Color);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, m_Depth);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_Depth);
}

OffScreenSurfaceGLES::~OffScreenSurfaceGLES() { Gles::Context::SetCurrent(m_Previous); }

ScopedDeviceGLES::ScopedDeviceGLES() : m_Previous(HasGfxDevice() ? &GetGfxDevice() : nullptr) {
    assert(Gles::Context::GetCurrent());
    SetGfxDevice(nullptr);
    gGraphicsCaps = {};
    if (Gles::Context::GetCurrent()->GetAPI() == kRenderingAPIOpenGLES2) {
        InitGLES20Caps(gGraphicsCaps);
        m_Device = std::make_unique<GfxDeviceGLES20>();
    } else {
        InitGLES30Caps(gGraphicsCaps);
        m_Device = std::make_unique<GfxDeviceGLES30>();
    }
    SetGfxDevice(m_Device.get());
    UpdateDeferredLightingCap(gGraphicsCaps);
}

ScopedDeviceGLES::~ScopedDeviceGLES() {
    m_Device.reset();
    SetGfxDevice(m_Previous);
    gGraphicsCaps = m_PreviousCaps;
}
