#include "Runtime/GfxDevice/gles/GlesHelper.h"
#include "Platform/App/View.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Targets/CVTextureCache.h"
#include "Runtime/GfxDevice/gles/Targets/RenderingTargetBlit.h"
#include "Runtime/GfxDevice/gles/Targets/ShellSurfacesGLES.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"
#include "Runtime/Screen/Shell.h"
#include <algorithm>
#include <source_location>

// The framebuffers of a display. The system framebuffer holds the colours that the view's layer shows. When the engine
// renders at another size or with multisampling, it gets framebuffers of its own (target and MSAA), which are resolved
// and scaled into the system's.

namespace {
using Surface = UlmarDisplaySurfaceGLES;
Surface& ToGLES(UlmarDisplaySurfaceBase& surface) { return static_cast<Surface&>(surface); }

ShellSurfacesGLES* FindShellSurfaces() {
    return HasGfxDevice() ? dynamic_cast<ShellSurfacesGLES*>(&GetExecutingGfxDevice()) : nullptr;
}

bool IsES3(const Surface& surface) { return surface.context->GetAPI() > 2; }
/// Some OpenGL ES 2 drivers multisample only textures, and can't resolve a display's renderbuffer.
bool SupportsMSAA() {
    return gGraphicsCaps.hasMultiSample && (gl.BlitFramebuffer || gl.ResolveMultisampleFramebufferAPPLE);
}
int GetSampleCount(const Surface& surface) {
    return SupportsMSAA() ? std::clamp(surface.msaaSamples, 1, std::max(gGraphicsCaps.maxSamples, 1)) : 1;
}

/// Contexts don't share framebuffers and state, so the device can use only those of the main display. For other
/// displays it creates its own framebuffers.
bool IsDevicesContext(const Surface& surface) { return surface.context.get() == GetMainDisplayGLESContextObject(); }

/// The framebuffer that the engine renders into.
uint32_t GetRenderFramebuffer(const Surface& surface) {
    return surface.msaaFramebuffer     ? surface.msaaFramebuffer
           : surface.targetFramebuffer ? surface.targetFramebuffer
                                       : surface.systemFramebuffer;
}
/// The framebuffer that holds the picture once its samples are resolved.
uint32_t GetResolvedFramebuffer(const Surface& surface) {
    return surface.targetFramebuffer ? surface.targetFramebuffer : surface.systemFramebuffer;
}

/// Makes a display's context current for a scope, and logs the scope's GL errors at its end.
class WithContext {
public:
    explicit WithContext(Gles::Context* context, std::source_location where = std::source_location::current())
        : m_Before(Gles::Context::GetCurrent()),
          m_Where(where) {
        Gles::Context::SetCurrent(context);
    }
    ~WithContext() {
        while (GLenum error = gl.GetError())
            PrintToConsole("OpenGLES error 0x%04X in %s:%i\n", error, m_Where.file_name(), int(m_Where.line()));
        Gles::Context::SetCurrent(m_Before);
    }

private:
    Gles::Context* m_Before;
    std::source_location m_Where;
};

void DeleteFramebuffer(uint32_t& name) {
    if (name) gl.DeleteFramebuffers(1, &name);
    name = 0;
}
void DeleteRenderbuffer(uint32_t& name) {
    if (name) gl.DeleteRenderbuffers(1, &name);
    name = 0;
}

UlmarDisplaySurfaceBase* Create(App::View& view) {
    Gles::Context* main = GetMainEAGLContext();
    if (HasGfxDevice() && !FindShellSurfaces()) return nullptr; // the device doesn't use OpenGL ES
    auto context = main ? Gles::Context::Create(main->GetAPI(), main) : nullptr;
    if (!context || !view.GetLayer()) return nullptr;
    auto* surface = new Surface;
    surface->layer = view.GetLayer();
    surface->context = std::move(context);
    return surface;
}

// The system framebuffer

void DestroySystemSurfaceGLES(Surface& surface) {
    if (surface.systemColorRenderbuffer) surface.context->ReleaseStorage(*surface.layer);
    DeleteRenderbuffer(surface.systemColorRenderbuffer);
    DeleteFramebuffer(surface.systemFramebuffer);
}

void CreateSystemSurfaceGLES(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToGLES(base);
    WithContext with(surface.context.get());
    DestroySystemSurfaceGLES(surface);
    surface.layer->width = int(surface.systemWidth);
    surface.layer->height = int(surface.systemHeight);
    surface.layer->color32 = surface.use32BitColor;
    surface.layer->isPresentedByWorker = GetGfxDeviceCreationFlags() == kClientWithWorker;
    surface.colorFormat = surface.use32BitColor ? GL_RGBA8_OES : GL_RGB565;
    gl.GenRenderbuffers(1, &surface.systemColorRenderbuffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER, surface.systemColorRenderbuffer);
    surface.context->TakeStorage(*surface.layer);
    gl.GenFramebuffers(1, &surface.systemFramebuffer);
    gl.BindFramebuffer(GL_FRAMEBUFFER, surface.systemFramebuffer);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, surface.systemColorRenderbuffer);
}

// The engine's own framebuffers

void DestroyTargetSurfaceGLES(Surface& surface) {
    if (surface.targetColorTexture && !surface.cvTextureCacheTexture) gl.DeleteTextures(1, &surface.targetColorTexture);
    surface.cvPixelBuffer.reset();
    surface.cvTextureCacheTexture.reset();
    surface.cvTextureCache.reset();
    surface.targetColorTexture = 0;
    DeleteFramebuffer(surface.targetFramebuffer);
    DeleteRenderbuffer(surface.msaaColorRenderbuffer);
    DeleteFramebuffer(surface.msaaFramebuffer);
}

void CreateTargetTexture(Surface& surface) {
    GLint textureBefore = 0; // restored below, since the device caches its bindings
    gl.GetIntegerv(GL_TEXTURE_BINDING_2D, &textureBefore);
    gl.GenTextures(1, &surface.targetColorTexture);
    gl.BindTexture(GL_TEXTURE_2D, surface.targetColorTexture);
    SetPlainSamplingGLES(GL_LINEAR);
    GLenum format = surface.use32BitColor ? GL_RGBA : GL_RGB;
    gl.TexImage2D(GL_TEXTURE_2D, 0, GLint(IsES3(surface) ? surface.colorFormat : format), GLsizei(surface.targetWidth),
                  GLsizei(surface.targetHeight), 0, format,
                  surface.use32BitColor ? GL_UNSIGNED_BYTE : GL_UNSIGNED_SHORT_5_6_5, nullptr);
    gl.BindTexture(GL_TEXTURE_2D, GLuint(textureBefore));
}

void CreateTargetPixelBuffer(Surface& surface) {
    surface.cvTextureCache = CreateCVTextureCache();
    surface.cvTextureCacheTexture = CreatePixelBufferTexture(surface.cvTextureCache.get(), int(surface.targetWidth),
                                                             int(surface.targetHeight), surface.cvPixelBuffer);
    surface.targetColorTexture = uint32_t(GetNativeTextureFromCVTexture(surface.cvTextureCacheTexture.get()));
}

void CreateTargetFramebuffer(Surface& surface) {
    if (surface.useCVTextureCache)
        CreateTargetPixelBuffer(surface);
    else
        CreateTargetTexture(surface);
    gl.GenFramebuffers(1, &surface.targetFramebuffer);
    gl.BindFramebuffer(GL_FRAMEBUFFER, surface.targetFramebuffer);
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, surface.targetColorTexture, 0);
}

/// Allocates the bound renderbuffer with the size and sample count of the target.
void AllocateForTarget(const Surface& surface, GLenum format) {
    auto width = GLsizei(surface.targetWidth), height = GLsizei(surface.targetHeight);
    if (int samples = GetSampleCount(surface); samples > 1)
        gl.RenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width, height);
    else
        gl.RenderbufferStorage(GL_RENDERBUFFER, format, width, height);
}

void CreateTargetSurfaceGLES(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToGLES(base);
    WithContext with(surface.context.get());
    DestroyTargetSurfaceGLES(surface);
    bool hasOwnSize = surface.targetWidth != surface.systemWidth || surface.targetHeight != surface.systemHeight;
    if (hasOwnSize || surface.useCVTextureCache) CreateTargetFramebuffer(surface);
    if (GetSampleCount(surface) < 2) return;
    gl.GenRenderbuffers(1, &surface.msaaColorRenderbuffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER, surface.msaaColorRenderbuffer);
    AllocateForTarget(surface, surface.colorFormat);
    gl.GenFramebuffers(1, &surface.msaaFramebuffer);
    gl.BindFramebuffer(GL_FRAMEBUFFER, surface.msaaFramebuffer);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, surface.msaaColorRenderbuffer);
}

void CreateSharedDepthbufferGLES(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToGLES(base);
    WithContext with(surface.context.get());
    DeleteRenderbuffer(surface.depthRenderbuffer);
    bool hasStencil = surface.use24BitDepth && gGraphicsCaps.hasPackedDepthStencil;
    surface.depthFormat = hasStencil              ? GL_DEPTH24_STENCIL8_OES
                          : surface.use24BitDepth ? GL_DEPTH_COMPONENT24_OES
                                                  : GL_DEPTH_COMPONENT16;
    gl.GenRenderbuffers(1, &surface.depthRenderbuffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER, surface.depthRenderbuffer);
    AllocateForTarget(surface, surface.depthFormat);
}

/// Attaches the one depth buffer to the framebuffer that the engine renders into now.
void AttachDepth(const Surface& surface) {
    auto attach = [&](uint32_t framebuffer, uint32_t depth) {
        gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, depth);
        gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                                   surface.depthFormat == GL_DEPTH24_STENCIL8_OES ? depth : 0);
    };
    attach(surface.systemFramebuffer, 0);
    attach(GetRenderFramebuffer(surface), surface.depthRenderbuffer);
}

// Surfaces of the device

/// What the engine renders into: the multisampled buffer if there is one, else the texture, else the system's buffer.
ShellBufferGLES DescribeRenderBuffer(const Surface& surface) {
    ShellBufferGLES buffer;
    if (surface.msaaFramebuffer)
        buffer.renderBuffer = surface.msaaColorRenderbuffer;
    else if (surface.targetFramebuffer)
        buffer.texture = surface.targetColorTexture;
    else
        buffer.renderBuffer = surface.systemColorRenderbuffer;
    buffer.width = int(surface.targetWidth);
    buffer.height = int(surface.targetHeight);
    buffer.samples = GetSampleCount(surface);
    return buffer;
}

ShellBufferGLES DescribeSystemBuffer(const Surface& surface) {
    ShellBufferGLES buffer;
    buffer.renderBuffer = surface.systemColorRenderbuffer;
    buffer.width = int(surface.systemWidth);
    buffer.height = int(surface.systemHeight);
    return buffer;
}

/// Tells the device of a colour buffer, and of the depth buffer of the same size that goes with it.
void SetShellSurfaces(ShellSurfacesGLES& device, const Surface& surface, RenderSurfaceHandle& color,
                      RenderSurfaceHandle& depth, ShellBufferGLES buffer, uint32_t depthRenderbuffer,
                      uint32_t framebuffer) {
    buffer.isDeep = surface.use32BitColor;
    color = device.SetShellSurface(color, buffer);
    buffer.texture = 0;
    buffer.renderBuffer = depthRenderbuffer;
    buffer.isColor = false;
    buffer.isDeep = surface.use24BitDepth;
    depth = device.SetShellSurface(depth, buffer);
    if (IsDevicesContext(surface)) device.SetShellFramebuffer(color, depth, framebuffer);
}

void CreateEngineSurfacesGLES(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToGLES(base);
    ShellSurfacesGLES* device = FindShellSurfaces();
    if (!device) return;
    {
        WithContext with(surface.context.get());
        AttachDepth(surface);
    }

    WithContext with(GetMainDisplayGLESContextObject()); // old framebuffers are deleted in the device's own context
    SetShellSurfaces(*device, surface, surface.renderColorBuffer, surface.renderDepthBuffer,
                     DescribeRenderBuffer(surface), surface.depthRenderbuffer, GetRenderFramebuffer(surface));
    if (surface.msaaFramebuffer || surface.targetFramebuffer) {
        SetShellSurfaces(*device, surface, surface.systemColorBuffer, surface.systemDepthBuffer,
                         DescribeSystemBuffer(surface), 0, surface.systemFramebuffer);
    } else {
        device->DestroyShellSurface(std::exchange(surface.systemColorBuffer, nullptr));
        device->DestroyShellSurface(std::exchange(surface.systemDepthBuffer, nullptr));
    }
}

void Destroy(UlmarDisplaySurfaceBase* base) {
    Surface& surface = ToGLES(*base);
    if (ShellSurfacesGLES* device = FindShellSurfaces()) {
        for (RenderSurfaceHandle handle : {surface.renderColorBuffer, surface.systemColorBuffer,
                                           surface.renderDepthBuffer, surface.systemDepthBuffer})
            device->DestroyShellSurface(handle);
        WithContext with(surface.context.get());
        DestroySystemSurfaceGLES(surface);
        DestroyTargetSurfaceGLES(surface);
        DeleteRenderbuffer(surface.depthRenderbuffer);
    }
    delete base;
}

// Frames

void PrepareFrameRenderingGLES(UlmarDisplaySurfaceBase& main) {
    if (ShellSurfacesGLES* device = FindShellSurfaces())
        device->SetBackBuffer(main.renderColorBuffer, main.renderDepthBuffer);
}

/// Resolves the multisampled colours.
void Resolve(const Surface& surface) {
    auto width = GLint(surface.targetWidth), height = GLint(surface.targetHeight);
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER_APPLE, surface.msaaFramebuffer);
    gl.BindFramebuffer(GL_DRAW_FRAMEBUFFER_APPLE, GetResolvedFramebuffer(surface));
    bool scissor = gl.IsEnabled(GL_SCISSOR_TEST); // the scissor rectangle clips blits too
    if (scissor) gl.Disable(GL_SCISSOR_TEST);
    if (IsES3(surface))
        gl.BlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    else
        gl.ResolveMultisampleFramebufferAPPLE();
    if (scissor) gl.Enable(GL_SCISSOR_TEST);
}

/// Tells the driver that only the system framebuffer's colours are still needed.
void Discard(const Surface& surface) {
    // Colours come last, so that a shorter count keeps them.
    constexpr GLenum kAttachments[] = {GL_DEPTH_ATTACHMENT, GL_STENCIL_ATTACHMENT, GL_COLOR_ATTACHMENT0};
    auto discard = IsES3(surface) ? gl.InvalidateFramebuffer : gl.DiscardFramebufferEXT;
    if (!discard) return;
    for (uint32_t framebuffer : {surface.msaaFramebuffer, surface.targetFramebuffer, surface.systemFramebuffer}) {
        if (!framebuffer) continue;
        gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        discard(GL_FRAMEBUFFER, framebuffer == surface.systemFramebuffer ? 2 : 3, kAttachments);
    }
}

void PreparePresentGLES(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToGLES(base);
    if (!surface.systemFramebuffer) return;
    {
        WithContext with(surface.context.get());
        if (surface.msaaFramebuffer) Resolve(surface);
        if (surface.cvPixelBuffer) {
            gl.BindFramebuffer(GL_FRAMEBUFFER, surface.targetFramebuffer);
            ReadFramebufferIntoPixelBuffer(*surface.cvPixelBuffer);
        }
        if (surface.allowScreenshot && gPendingScreenshot) {
            gl.BindFramebuffer(GL_FRAMEBUFFER, GetResolvedFramebuffer(surface));
            gPendingScreenshot();
            if (surface.msaaFramebuffer) Resolve(surface); // a large one has drawn the scene again
        }
    }
    NotifyFrameResolved();
    WithContext with(surface.context.get());
    if (surface.targetColorTexture) {
        gl.BindFramebuffer(GL_FRAMEBUFFER, surface.systemFramebuffer);
        BlitRenderingTargetGLES(surface.targetColorTexture, int(surface.systemWidth), int(surface.systemHeight));
        if (IsDevicesContext(surface)) GetExecutingGfxDevice().InvalidateState();
    }
    Discard(surface);
}

void PresentGLES(UlmarDisplaySurfaceBase& base) {
    Surface& surface = ToGLES(base);
    if (!surface.systemColorRenderbuffer) return;
    WithContext with(surface.context.get());
    gl.BindRenderbuffer(GL_RENDERBUFFER, surface.systemColorRenderbuffer);
    surface.context->Present(*surface.layer);
}

constexpr auto DoNothing = [](UlmarDisplaySurfaceBase&) {};

constexpr DisplaySurfaceRoutines kRoutines = {
    .initRendering = ForgetRenderingTargetBlitGLES,
    .create = Create,
    .supportsMSAA = SupportsMSAA,
    .hasSystemSurface =
        [](const UlmarDisplaySurfaceBase& surface) {
            return static_cast<const Surface&>(surface).systemFramebuffer != 0;
        },
    .createSystemSurface = CreateSystemSurfaceGLES,
    .createTargetSurface = CreateTargetSurfaceGLES,
    .createSharedDepthbuffer = CreateSharedDepthbufferGLES,
    .createEngineSurfaces = CreateEngineSurfacesGLES,
    .destroy = Destroy,
    .prepareFrame = PrepareFrameRenderingGLES,
    .acquireDrawable = DoNothing,
    .releaseDrawable = DoNothing,
    .teardownFrame = DoNothing,
    .preparePresent = PreparePresentGLES,
    .present = PresentGLES,
};
} // namespace

void RegisterDisplaySurfacesGLES() {
    SetDisplaySurfaceRoutines(kRenderingAPIOpenGLES2, &kRoutines);
    SetDisplaySurfaceRoutines(kRenderingAPIOpenGLES3, &kRoutines);
}
