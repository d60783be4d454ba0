#include "Runtime/GfxDevice/gles/Targets/RenderSurfacesGLES20.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include "Runtime/GfxDevice/gles/Targets/FramebuffersGLES20.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"
#include "Runtime/Images/Image.h"
#include <algorithm>

namespace {
struct {
    // The screen. The shell's surfaces are copied here, since it may replace them at any time.
    RenderSurfaceGLES20 screenColor, screenDepth;
    RenderTextureFormat screenFormat = kRTFormatRGBA8;
    bool isScreenKnown = false;

    // Stand in for surfaces that the shell doesn't provide.
    RenderSurfaceGLES20 noColor, noDepth;

    RenderTargetSetGLES20 current; // the targets that the engine set last
    RenderTargetSetGLES20 bound;   // the targets that were bound last
    bool isBound = false;          // false: current has to be bound before the next draw call

    FramebuffersGLES20 framebuffers;
    RectInt viewport, scissor;
} s;

RenderSurfaceGLES20* ToGLES20(RenderSurfaceHandle surface) { return static_cast<RenderSurfaceGLES20*>(surface); }

RenderTargetSetGLES20 GetSet(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    return {{color ? ToGLES20(color) : &s.noColor}, depth ? ToGLES20(depth) : &s.noDepth};
}
RenderTargetSetGLES20 GetScreen() { return GetSet(&s.screenColor, &s.screenDepth); }

GLuint GetBoundFramebuffer() {
    GLint name = 0;
    gl.GetIntegerv(GL_FRAMEBUFFER_BINDING, &name);
    return GLuint(name);
}

int GetBits(GLenum name) {
    GLint bits = 0;
    gl.GetIntegerv(name, &bits);
    return bits;
}

RenderTextureFormat QueryColorFormat() {
    const int bits[] = {GetBits(GL_RED_BITS), GetBits(GL_GREEN_BITS), GetBits(GL_BLUE_BITS), GetBits(GL_ALPHA_BITS)};
    auto are = [&](int r, int g, int b, int a) { return bits[0] == r && bits[1] == g && bits[2] == b && bits[3] == a; };
    return are(4, 4, 4, 4)   ? kRTFormatRGBA4444
           : are(5, 5, 5, 1) ? kRTFormatRGBA5551
           : are(5, 6, 5, 0) ? kRTFormatRGB565
                             : kRTFormatRGBA8;
}

/// Until the shell sets a back buffer, the screen is the framebuffer that is bound when targets are first used.
void LookForScreen() {
    if (s.isScreenKnown) return;
    s.isScreenKnown = true;
    s.screenFormat = QueryColorFormat();
    s.framebuffers.Adopt(GetScreen(), GetBoundFramebuffer());
}

/// Tells the driver that contents are no longer needed. The targets have to be bound.
void Discard(const RenderTargetSetGLES20& targets, bool color, bool depth) {
    if (!gGraphicsCaps.hasDiscardFramebuffer) return;
    bool isDefaultFramebuffer = !GetBoundFramebuffer(); // the default framebuffer's attachments have other names
    GLenum attachments[kMaxRenderTargets + 2];
    int count = 0;
    if (color) attachments[count++] = isDefaultFramebuffer ? GL_COLOR_EXT : GL_COLOR_ATTACHMENT0;
    if (depth && targets.depth) {
        attachments[count++] = isDefaultFramebuffer ? GL_DEPTH_EXT : GL_DEPTH_ATTACHMENT;
        attachments[count++] = isDefaultFramebuffer ? GL_STENCIL_EXT : GL_STENCIL_ATTACHMENT;
    }
    if (count) gl.DiscardFramebufferEXT(GL_FRAMEBUFFER, count, attachments);
}

/// Clears a flag, and returns whether it was set.
bool TakeFlag(RenderSurfaceGLES20* surface, bool RenderSurfaceBase::*flag) {
    return surface && std::exchange(surface->*flag, false);
}

void DiscardPending() {
    bool color = TakeFlag(s.bound.colors[0], &RenderSurfaceBase::discardPending);
    bool depth = TakeFlag(s.bound.depth, &RenderSurfaceBase::discardPending);
    if (color || depth) Discard(s.bound, color, depth);
}

/// Clears discarded targets. Restores the render state, since a draw call may be prepared already.
void ClearPending() {
    bool color = TakeFlag(s.bound.colors[0], &RenderSurfaceBase::clearPending);
    bool depth = TakeFlag(s.bound.depth, &RenderSurfaceBase::clearPending);
    if (!color && !depth) return;
    GfxDevice& device = GetExecutingGfxDevice();
    KnownStateGLES before = gDeviceStateGLES ? gDeviceStateGLES->known : KnownStateGLES();
    if (before.scissor == 1) gl.Disable(GL_SCISSOR_TEST);
    device.Clear((color ? uint32_t(kClearColor) : 0) | (depth ? kClearDepth | kClearStencil : 0), {0, 0, 0, 1}, 1, 0);
    if (before.scissor == 1) gl.Enable(GL_SCISSOR_TEST);
    if (before.blend) device.SetBlendState(before.blend, gDeviceStateGLES->fixedFunction.alphaReference);
    if (before.depth) device.SetDepthState(before.depth);
    if (before.stencil) device.SetStencilState(before.stencil, before.stencilReference);
}

void SetCurrent(const RenderTargetSetGLES20& targets) {
    s.current = targets;
    s.isBound = false;
}

} // namespace

void InitRenderSurfacesGLES20(RenderSurfaceHandle& color, RenderSurfaceHandle& depth) {
    s = {};
    for (RenderSurfaceGLES20* surface : {&s.screenColor, &s.screenDepth, &s.noColor, &s.noDepth})
        surface->backBuffer = true;
    s.screenColor.colorSurface = s.noColor.colorSurface = true;
    s.current = s.bound = GetScreen();
    s.isBound = true;
    color = &s.screenColor;
    depth = &s.screenDepth;
}

void ForgetFramebuffersGLES20() {
    ++RenderSurfaceGLES20::s_LostContexts;
    s.framebuffers.ForgetAll();
    s.isScreenKnown = s.isBound = false;
}

// Surfaces

/// Switches to the screen if the surface is a target, and deletes all framebuffers that hold it.
static void LeaveSurface(RenderSurfaceGLES20* surface) {
    LookForScreen();
    if (s.current.Holds(surface)) SetCurrent(GetScreen());
    if (s.bound.Holds(surface)) {
        s.bound = GetScreen();
        s.isBound = false;
        gl.BindFramebuffer(GL_FRAMEBUFFER, s.framebuffers.Get(s.bound)); // deleting a bound framebuffer would bind 0
    }
    s.framebuffers.ForgetSurface(surface);
}

void DestroyRenderSurfaceGLES20(RenderSurfaceHandle& handle) {
    if (!handle || handle->backBuffer) return;
    RenderSurfaceGLES20* surface = ToGLES20(handle);
    if (s.current.Holds(surface))
        ReportError("RenderTexture warning: Destroying active render texture. Switching to main context.");
    LeaveSurface(surface);
    if (surface->textureID != TextureID::None) GetExecutingGfxDevice().DeleteTexture(surface->textureID);
    if (surface->renderbuffer &&
        surface->contextNumber == RenderSurfaceGLES20::s_LostContexts) // names of a lost context may be reused
        gl.DeleteRenderbuffers(1, &surface->renderbuffer);
    delete surface;
    handle = nullptr;
}

// Targets

bool SetRenderTargetsGLES20(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth, int mipLevel,
                            int cubeFace) {
    RenderTargetSetGLES20 targets{{}, ToGLES20(depth), std::clamp(count, 0, kMaxRenderTargets), mipLevel, cubeFace};
    std::transform(colors, colors + targets.count, targets.colors, ToGLES20);
    if (targets == s.current) return false;
    ++GetExecutingGfxDevice().GetLiveStats().renderTargetChanges;
    LookForScreen();
    DiscardPending();
    SetCurrent(targets);
    if (gGraphicsCaps.bindRenderTargetsImmediately) BindPendingRenderTargetsGLES20();
    return true;
}

void BindPendingRenderTargetsGLES20() {
    LookForScreen();
    if (s.isBound) return;
    s.isBound = true; // set first, since ClearPending calls this function again
    const RenderSurfaceGLES20* left = s.bound.colors[0];
    s.bound = s.current;
    for (RenderSurfaceGLES20* surface : {s.bound.colors[0], s.bound.depth})
        TakeFlag(surface, &RenderSurfaceBase::discardPending); // new contents are needed
    gl.BindFramebuffer(GL_FRAMEBUFFER, s.framebuffers.Get(s.bound));
    gl.Viewport(s.viewport.x, s.viewport.y, s.viewport.width, s.viewport.height);
    gl.Scissor(s.scissor.x, s.scissor.y, s.scissor.width, s.scissor.height);
    ClearPending();
    if (left && left->HasAutoMips()) GenerateMipMapsGLES(left->textureID, left->dimension);
}

void SetViewportGLES20(const RectInt& rect) {
    s.viewport = rect;
    if (s.isBound) gl.Viewport(rect.x, rect.y, rect.width, rect.height);
}
void SetScissorGLES20(const RectInt& rect) {
    s.scissor = rect;
    if (s.isBound) gl.Scissor(rect.x, rect.y, rect.width, rect.height);
}

void DiscardContentsGLES20(RenderSurfaceHandle surface) {
    if (!surface) return;
    bool isCurrent = surface == (surface->colorSurface ? s.current.colors[0] : s.current.depth);
    surface->discardPending = isCurrent && gGraphicsCaps.hasDiscardFramebuffer;
    surface->clearPending = gGraphicsCaps.clearBackBufferAtFrameStart;
    if (isCurrent) s.isBound = false; // the next draw call binds and clears it again
}

RenderSurfaceHandle GetActiveRenderColorSurfaceGLES20() { return s.current.colors[0]; }
RenderSurfaceHandle GetActiveRenderDepthSurfaceGLES20() { return s.current.depth; }

RenderTextureFormat GetSurfaceFormatGLES20(RenderSurfaceHandle surface) {
    LookForScreen();
    return surface && !surface->backBuffer ? ToGLES20(surface)->colorFormat : s.screenFormat;
}
RenderTextureFormat GetCurrentTargetFormatGLES20() { return GetSurfaceFormatGLES20(s.current.colors[0]); }
bool CurrentTargetHasColor() { return !s.current.colors[0] || s.current.colors[0]->HasColor(); }
bool IsCurrentTargetMultisampled() { return s.current.colors[0] && s.current.colors[0]->samples > 1; }

DepthBufferFormat QueryBackBufferDepthFormatGLES20() {
    int bits = GetBits(GL_DEPTH_BITS);
    return bits == 0 ? kDepthFormatNone : bits <= 16 ? kDepthFormat16 : kDepthFormat24;
}

// Frames

void SetBackBufferCurrentGLES20(bool clear) {
    s.screenColor.clearPending = s.screenDepth.clearPending = clear;
    SetCurrent(GetScreen());
}

void DiscardBackBufferDepthGLES20() {
    if (s.isBound && s.bound.depth == &s.screenDepth) Discard(s.bound, false, true);
}

// Reading

/// Resolves multisampled colours into a surface with one sample per pixel.
static void Resolve(const RenderTargetSetGLES20& from, RenderSurfaceGLES20* to) {
    GLuint before = GetBoundFramebuffer();
    GLuint source = s.framebuffers.Get(from), destination = s.framebuffers.Get(GetSet(to, nullptr));
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER_APPLE, source);
    gl.BindFramebuffer(GL_DRAW_FRAMEBUFFER_APPLE, destination);
    gl.ResolveMultisampleFramebufferAPPLE();
    gl.BindFramebuffer(GL_FRAMEBUFFER, before);
    to->clearPending = false;
}

void ResolveColorSurfaceGLES20(RenderSurfaceHandle source, RenderSurfaceHandle destination) {
    if ((source && !source->colorSurface) || (destination && !destination->colorSurface)) {
        ReportWarning("RenderTexture: Resolving non-color surfaces.");
        return;
    }
    if (!source || !destination || !ToGLES20(source)->renderbuffer || !ToGLES20(destination)->GetTexture()) {
        ReportWarning("RenderTexture: Resolving NULL buffers.");
        return;
    }
    if (!gGraphicsCaps.hasAppleMSAA) return;
    BindPendingRenderTargetsGLES20();
    Resolve(s.bound.colors[0] == source ? s.bound : GetSet(source, nullptr), ToGLES20(destination));
}

namespace {
/// Binds the current target for reading while it lives; if that is multisampled, a resolved copy of it.
class ReadableTarget {
public:
    ReadableTarget() {
        BindPendingRenderTargetsGLES20();
        const RenderSurfaceGLES20* color = s.bound.colors[0];
        if (!IsCurrentTargetMultisampled() || !gGraphicsCaps.hasAppleMSAA) return;
        m_Copy = CreateRenderColorSurfaceGLES20(GetExecutingGfxDevice().CreateTextureID(), color->width, color->height,
                                                1, kTexDim2D, GetSurfaceFormatGLES20(s.bound.colors[0]), 0);
        if (!m_Copy) return;
        Resolve(s.bound, ToGLES20(m_Copy));
        gl.BindFramebuffer(GL_FRAMEBUFFER, s.framebuffers.Get(GetSet(m_Copy, nullptr)));
    }
    ~ReadableTarget() {
        gl.BindFramebuffer(GL_FRAMEBUFFER, s.framebuffers.Get(s.bound));
        DestroyRenderSurfaceGLES20(m_Copy);
    }

private:
    RenderSurfaceHandle m_Copy = nullptr;
};
} // namespace

void GrabIntoRenderTextureGLES20(RenderSurfaceHandle destination, int x, int y, int width, int height) {
    if (!destination || destination->backBuffer) return;
    const RenderSurfaceGLES20* color = s.current.colors[0];
    bool isWhole = color && x == 0 && y == 0 && width == color->width && height == color->height;
    if (isWhole && IsCurrentTargetMultisampled() && gGraphicsCaps.hasAppleMSAA) {
        BindPendingRenderTargetsGLES20();
        Resolve(s.bound, ToGLES20(destination));
        return;
    }
    ReadableTarget source;
    BindTextureForUpload(destination->textureID, kTexDim2D);
    gl.CopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, x, y, width, height);
    destination->clearPending = false;
}

bool ReadbackImageGLES20(ImageView& image, int left, int bottom, int width, int height, int destX, int destY) {
    switch (image.format) {
    case Alpha8:
    case RGB24:
    case RGBA32:
    case ARGB32:
    case RGB565: break;
    default: return false;
    }
    ReadableTarget source;
    gl.PixelStorei(GL_PACK_ALIGNMENT, 1);
    bool isInPlace = image.format == RGBA32 && image.rowBytes == width * 4 && destX == 0 && destY >= 0 &&
                     destY + int64_t(height) <= image.height;
    ImageBuffer copy;
    if (!isInPlace) copy.SetSize(width, height, RGBA32);
    uint8_t* pixels = isInPlace ? image.GetPixel(0, destY) : copy.pixels;
    gl.ReadPixels(left, bottom, width, height, GL_RGBA, GL_UNSIGNED_BYTE, pixels);
    if (!isInPlace) image.BlitImageAt(destX, destY, copy);
    return true;
}

// The shell's surfaces

RenderSurfaceHandle SetShellSurfaceGLES20(RenderSurfaceHandle handle, const ShellBufferGLES& buffer) {
    RenderSurfaceGLES20* surface = handle ? ToGLES20(handle) : new RenderSurfaceGLES20;
    if (!handle) surface->textureID = GetExecutingGfxDevice().CreateTextureID();
    s.framebuffers.ForgetSurface(surface); // the old buffer is attached to them
    if (s.bound.Holds(surface)) s.isBound = false;
    SetNativeTexture(surface->textureID, buffer.texture);
    surface->renderbuffer = buffer.renderBuffer;
    surface->width = buffer.width;
    surface->height = buffer.height;
    surface->samples = buffer.samples;
    surface->colorSurface = buffer.isColor;
    surface->backBuffer = true;
    surface->colorFormat = buffer.isDeep ? kRTFormatRGBA8 : kRTFormatRGB565;
    surface->depthFormat = buffer.isDeep ? kDepthFormat24 : kDepthFormat16;
    surface->packedDepthStencil = !buffer.isColor && buffer.isDeep && gGraphicsCaps.hasPackedDepthStencil;
    return surface;
}

void DestroyShellSurfaceGLES20(RenderSurfaceHandle handle) {
    if (!handle) return;
    LeaveSurface(ToGLES20(handle));
    EraseNativeTexture(handle->textureID);
    delete ToGLES20(handle);
}

void SetShellFramebufferGLES20(RenderSurfaceHandle color, RenderSurfaceHandle depth, uint32_t framebuffer) {
    RenderTargetSetGLES20 targets = GetSet(color, depth);
    s.framebuffers.Adopt(targets, framebuffer);
    if (s.bound == targets) s.isBound = false; // the framebuffer's name has changed
}

void SetBackBufferGLES20(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    RenderTargetSetGLES20 targets = GetSet(color, depth);
    s.screenColor = *targets.colors[0];
    s.screenDepth = *targets.depth;
    s.screenFormat = s.screenColor.colorFormat;
    s.framebuffers.Adopt(GetScreen(), s.framebuffers.Get(targets));
    s.isScreenKnown = true;
    SetBackBufferCurrentGLES20(true);
}
