#include "Runtime/GfxDevice/gles/GlesHelper.h"
#include "Platform/App/View.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/ShellSurfacesGLES.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Screenshot/Screenshot.h"

// The screen's framebuffer: colours that a view's layer shows, and a depth buffer.

namespace {
UlmarDisplaySurfaceGLES& ToGLES(UlmarDisplaySurfaceBase& surface) {
    return static_cast<UlmarDisplaySurfaceGLES&>(surface);
}
/// Null for devices of other libraries.
ShellSurfacesGLES* FindShellSurfaces() { return dynamic_cast<ShellSurfacesGLES*>(&GetGfxDevice()); }
ShellSurfacesGLES& GetShellSurfaces() { return *FindShellSurfaces(); }

class WithContext {
public:
    explicit WithContext(Gles::Context* context) : m_Before(Gles::Context::GetCurrent()) {
        Gles::Context::SetCurrent(context);
    }
    ~WithContext() { Gles::Context::SetCurrent(m_Before); }

private:
    Gles::Context* m_Before;
};

UlmarDisplaySurfaceBase* CreateSurface(App::View& view) {
    if (HasGfxDevice() && !FindShellSurfaces()) return nullptr;
    Gles::Context* main = GetMainEAGLContext();
    auto context = main ? Gles::Context::Create(main->GetAPI(), main) : nullptr;
    if (!context || !view.GetLayer()) return nullptr;
    auto* surface = new UlmarDisplaySurfaceGLES;
    surface->layer = view.GetLayer();
    surface->context = std::move(context);
    return surface;
}

void DestroySystemSurface(UlmarDisplaySurfaceGLES& surface) {
    if (!surface.systemFramebuffer) return;
    surface.context->ReleaseStorage(*surface.layer);
    gl.DeleteRenderbuffers(1, &surface.systemColorRenderbuffer);
    gl.DeleteFramebuffers(1, &surface.systemFramebuffer);
    surface.systemColorRenderbuffer = surface.systemFramebuffer = 0;
}

void CreateSystemSurface(UlmarDisplaySurfaceBase& base) {
    UlmarDisplaySurfaceGLES& surface = ToGLES(base);
    WithContext with(surface.context.get());
    DestroySystemSurface(surface);
    surface.layer->color32 = surface.use32BitColor;
    gl.GenRenderbuffers(1, &surface.systemColorRenderbuffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER, surface.systemColorRenderbuffer);
    surface.context->TakeStorage(*surface.layer);
    gl.GenFramebuffers(1, &surface.systemFramebuffer);
    gl.BindFramebuffer(GL_FRAMEBUFFER, surface.systemFramebuffer);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, surface.systemColorRenderbuffer);
}

void DestroyDepth(UlmarDisplaySurfaceGLES& surface) {
    if (surface.depthRenderbuffer) gl.DeleteRenderbuffers(1, &surface.depthRenderbuffer);
    surface.depthRenderbuffer = 0;
}

void CreateDepth(UlmarDisplaySurfaceBase& base) {
    UlmarDisplaySurfaceGLES& surface = ToGLES(base);
    WithContext with(surface.context.get());
    DestroyDepth(surface);
    gl.GenRenderbuffers(1, &surface.depthRenderbuffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER, surface.depthRenderbuffer);
    gl.RenderbufferStorage(GL_RENDERBUFFER, surface.use24BitDepth ? GL_DEPTH24_STENCIL8 : GL_DEPTH_COMPONENT16,
                           GLsizei(surface.systemWidth), GLsizei(surface.systemHeight));
    gl.BindFramebuffer(GL_FRAMEBUFFER, surface.systemFramebuffer);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, surface.depthRenderbuffer);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                               surface.use24BitDepth ? surface.depthRenderbuffer : 0);
}

void CreateEngineSurfaces(UlmarDisplaySurfaceBase& base) {
    UlmarDisplaySurfaceGLES& surface = ToGLES(base);
    WithContext with(surface.context.get());
    ShellSurfacesGLES& device = GetShellSurfaces();
    ShellBufferGLES buffer;
    buffer.width = int(surface.systemWidth);
    buffer.height = int(surface.systemHeight);
    buffer.renderBuffer = surface.systemColorRenderbuffer;
    buffer.isDeep = surface.use32BitColor;
    surface.renderColorBuffer = device.SetShellSurface(surface.renderColorBuffer, buffer);
    buffer.renderBuffer = surface.depthRenderbuffer;
    buffer.isColor = false;
    buffer.isDeep = surface.use24BitDepth;
    surface.renderDepthBuffer = device.SetShellSurface(surface.renderDepthBuffer, buffer);
    device.SetShellFramebuffer(surface.renderColorBuffer, surface.renderDepthBuffer, surface.systemFramebuffer);
}

void DestroySurface(UlmarDisplaySurfaceBase* base) {
    UlmarDisplaySurfaceGLES& surface = ToGLES(*base);
    if (HasGfxDevice()) {
        WithContext with(surface.context.get());
        DestroySystemSurface(surface);
        DestroyDepth(surface);
        GetShellSurfaces().DestroyShellSurface(surface.renderColorBuffer);
        GetShellSurfaces().DestroyShellSurface(surface.renderDepthBuffer);
    }
    delete base;
}

void PrepareFrame(UlmarDisplaySurfaceBase& main) {
    GetShellSurfaces().SetBackBuffer(main.renderColorBuffer, main.renderDepthBuffer);
}

void PreparePresent(UlmarDisplaySurfaceBase& base) {
    UlmarDisplaySurfaceGLES& surface = ToGLES(base);
    if (surface.allowScreenshot && IsScreenshotPending()) {
        WithContext with(surface.context.get());
        gl.BindFramebuffer(GL_FRAMEBUFFER, surface.systemFramebuffer);
        TakePendingScreenshot();
    }
    NotifyFrameResolved();
}

void Present(UlmarDisplaySurfaceBase& base) {
    UlmarDisplaySurfaceGLES& surface = ToGLES(base);
    if (!surface.systemColorRenderbuffer) return;
    WithContext with(surface.context.get());
    gl.BindRenderbuffer(GL_RENDERBUFFER, surface.systemColorRenderbuffer);
    surface.context->Present(*surface.layer);
}

constexpr auto DoNothing = [](UlmarDisplaySurfaceBase&) {};

constexpr DisplaySurfaceRoutines kRoutines = {
    .initRendering = [] {},
    .create = CreateSurface,
    .supportsMSAA = [] { return false; },
    .hasSystemSurface =
        [](const UlmarDisplaySurfaceBase& surface) {
            return static_cast<const UlmarDisplaySurfaceGLES&>(surface).systemFramebuffer != 0;
        },
    .createSystemSurface = CreateSystemSurface,
    .createTargetSurface = DoNothing,
    .createSharedDepthbuffer = CreateDepth,
    .createEngineSurfaces = CreateEngineSurfaces,
    .destroy = DestroySurface,
    .prepareFrame = PrepareFrame,
    .acquireDrawable = DoNothing,
    .releaseDrawable = DoNothing,
    .teardownFrame = DoNothing,
    .preparePresent = PreparePresent,
    .present = Present,
};
} // namespace

void RegisterDisplaySurfacesGLES() {
    SetDisplaySurfaceRoutines(kRenderingAPIOpenGLES2, &kRoutines);
    SetDisplaySurfaceRoutines(kRenderingAPIOpenGLES3, &kRoutines);
}
