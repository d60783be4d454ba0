#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/Images/Image.h"
#include <algorithm>
#include <iterator>

// Copies of pixels from one render target to another, or back to the CPU.

GfxDeviceGLES30::ReadSource GfxDeviceGLES30::GetReadSource() {
    const int index = FirstColorAttachmentIndex(*m_Current);
    if (index < 0) return {.framebuffer = m_Current->name};
    const RenderSurfaceGLES30& color = *m_Current->key.colors[index];
    return {m_Current->name, index, color.glFormat, color.samples > 1};
}

/// Copies the rectangle to the lower left corner of the destination, and binds the current target again.
void GfxDeviceGLES30::Blit(const ReadSource& from, const RectInt& rect, uint32_t toFramebuffer, uint32_t bits) {
    if (IsScissorEnabled()) gl.Disable(GL_SCISSOR_TEST); // the scissor rectangle clips blits too
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, from.framebuffer);
    gl.BindFramebuffer(GL_DRAW_FRAMEBUFFER, toFramebuffer);
    if (from.attachment >= 0) gl.ReadBuffer(GL_COLOR_ATTACHMENT0 + GLenum(from.attachment));
    gl.BlitFramebuffer(rect.x, rect.y, rect.x + rect.width, rect.y + rect.height, 0, 0, rect.width, rect.height, bits,
                       GL_NEAREST);
    gl.BindFramebuffer(GL_FRAMEBUFFER, m_Current->name);
    if (IsScissorEnabled()) gl.Enable(GL_SCISSOR_TEST);
}

/// Resolves the multisampled colours into a scratch framebuffer. The size is used only where the target's own is
/// unknown, as for the framebuffer that was bound when the device was created.
GfxDeviceGLES30::ReadSource GfxDeviceGLES30::Resolve(const ReadSource& source, int width, int height) {
    const RenderSurfaceGLES30& color = *m_Current->key.colors[source.attachment];
    if (color.width > 0) {
        width = color.width;
        height = color.height;
    }
    const FramebufferGLES30& scratch = m_Framebuffers.GetScratch(source.format, 0, width, height);
    Blit(source, {0, 0, width, height}, scratch.name, GL_COLOR_BUFFER_BIT);
    return {.framebuffer = scratch.name, .attachment = 0, .format = source.format};
}

void GfxDeviceGLES30::ResolveColorSurface(RenderSurfaceHandle source, RenderSurfaceHandle destination) {
    if (!source || !destination) return;
    auto getFramebuffer = [this](RenderSurfaceHandle surface) {
        return surface == GetBackBufferColorSurface() ? GetBackBuffer().name
                                                      : m_Framebuffers.Get({1, {ToGLES30(surface)}}).name;
    };
    Blit({.framebuffer = getFramebuffer(source), .attachment = 0}, {0, 0, destination->width, destination->height},
         getFramebuffer(destination), GL_COLOR_BUFFER_BIT);
    ToGLES30(destination)->invalidatePending = false; // the new contents are needed
}

void GfxDeviceGLES30::ResolveDepthIntoTexture(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    if (!depth) return;
    const FramebufferGLES30& destination = m_Framebuffers.Get({1, {ToGLES30(color)}, ToGLES30(depth)});
    Blit({.framebuffer = m_Current->name}, {0, 0, depth->width, depth->height}, destination.name, GL_DEPTH_BUFFER_BIT);
    ToGLES30(depth)->invalidatePending = false;
}

static bool CanReadBytes(uint32_t format) {
    static constexpr uint32_t kFormats[] = {GL_RGB8, GL_RGBA4, GL_RGB5_A1, GL_RGBA8,        GL_RGB10_A2,
                                            GL_R8,   GL_RG8,   GL_SRGB8,   GL_SRGB8_ALPHA8, GL_RGB565};
    return std::find(std::begin(kFormats), std::end(kFormats), format) != std::end(kFormats);
}

static bool IsInteger(uint32_t format) { return format == GL_R32I || format == GL_RG32I || format == GL_RGBA32I; }

bool GfxDeviceGLES30::ReadBytes(ReadSource source, const RectInt& rect, uint8_t* rgba) {
    if (!CanReadBytes(source.format)) {
        ReportError("Active FBO is not compatible with screenshots");
        return false;
    }
    if (source.isMultisampled) source = Resolve(source, rect.x + rect.width, rect.y + rect.height);
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, source.framebuffer);
    gl.ReadBuffer(GL_COLOR_ATTACHMENT0 + GLenum(source.attachment));
    gl.ReadPixels(rect.x, rect.y, rect.width, rect.height, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, m_Current->name);
    return true;
}

bool GfxDeviceGLES30::CaptureScreenshot(int left, int bottom, int width, int height, uint8_t* rgba) {
    return ReadBytes(GetReadSource(), {left, bottom, width, height}, rgba);
}

/// Copies the colours of an HDR target as a screen would show them: from 0 to 1.
GfxDeviceGLES30::ReadSource GfxDeviceGLES30::ConvertToBytes(ReadSource source) {
    const RenderSurfaceGLES30& color = *m_Current->key.colors[source.attachment];
    if (source.isMultisampled) source = Resolve(source, color.width, color.height);
    const FramebufferGLES30& scratch = m_Framebuffers.GetScratch(GL_RGBA8, 0, color.width, color.height);
    Blit(source, {0, 0, color.width, color.height}, scratch.name, GL_COLOR_BUFFER_BIT);
    return {.framebuffer = scratch.name, .attachment = 0, .format = GL_RGBA8};
}

bool GfxDeviceGLES30::ReadbackImage(ImageView& image, int left, int bottom, int width, int height, int destX,
                                    int destY) {
    ReadSource source = GetReadSource();
    const bool isFloat = source.attachment >= 0 && !CanReadBytes(source.format) && !IsInteger(source.format);
    if (isFloat) source = ConvertToBytes(source);
    const RectInt rect = {left, bottom, width, height};
    // Read straight into the image if its rows are contiguous and as long as those of the rectangle.
    if (image.format == RGBA32 && destX == 0 && image.rowBytes == width * 4 && destY >= 0 &&
        height <= image.height - destY)
        return ReadBytes(source, rect, image.GetPixel(0, destY));
    ImageBuffer pixels(width, height, RGBA32);
    if (!ReadBytes(source, rect, pixels.pixels)) return false;
    image.BlitImageAt(destX, destY, pixels);
    return true;
}

void GfxDeviceGLES30::GrabIntoRenderTexture(RenderSurfaceHandle color, RenderSurfaceHandle, int x, int y, int width,
                                            int height) {
    if (!color) return;
    if (color->samples > 1)
        return ReportError("GrabIntoRenderTexture(): Grabbing to MSAA RenderSurfaces is not supported");
    ReadSource source = GetReadSource();
    if (source.attachment < 0) return;
    RenderSurfaceGLES30* destination = ToGLES30(color);
    if (IsInteger(source.format) != IsInteger(destination->glFormat))
        return ReportError("GrabIntoRenderTexture(): Conversion between integer and non-integer RenderSurfaces is not "
                           "supported");
    // Samples can be resolved only in place, and into the same format.
    if (source.isMultisampled && (source.format != destination->glFormat || x != 0 || y != 0))
        source = Resolve(source, x + width, y + height);
    Blit(source, {x, y, width, height}, m_Framebuffers.Get({1, {destination}}).name, GL_COLOR_BUFFER_BIT);
    destination->invalidatePending = false;
}
