#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/GfxDevice/gles/Textures/FormatsGLES30.h"
#include "Runtime/GfxDevice/gles/Textures/TextureUploadGLES.h"
#include <algorithm>

// Render targets and the framebuffers that they are attached to.

static FramebufferKeyGLES30 GetKey(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    return {1, {ToGLES30(color)}, ToGLES30(depth), -1};
}

RenderSurfaceHandle GfxDeviceGLES30::Register(RenderSurfaceGLES30* surface) {
    m_Surfaces.Add(surface->deviceNode);
    return surface;
}

static RenderSurfaceGLES30* CreateSurface(TextureID texture, TextureDimension dimension, uint32_t format, int width,
                                          int height, int samples) {
    const bool isCube = dimension == kTexDimCube;
    if (!isCube && dimension != kTexDim2D) return nullptr;
    if (texture != TextureID::None && samples < 2) {
        if (isCube) return new RenderTextureCubeGLES30(texture, format, width, height);
        return new RenderTexture2DGLES30(texture, format, width, height);
    }
    samples = std::clamp(samples, 1, std::max(gGraphicsCaps.maxSamples, 1));
    if (isCube) return new RenderBufferCubeGLES30(format, width, height, samples);
    return new RenderBufferGLES30(format, width, height, samples);
}

RenderSurfaceHandle GfxDeviceGLES30::CreateRenderColorSurface(TextureID texture, int width, int height, int samples,
                                                              int, TextureDimension dimension,
                                                              RenderTextureFormat format, uint32_t createFlags) {
    if (createFlags & kSurfaceNoTexture || IsDepthRTFormat(format))
        return Register(new DummyRenderSurfaceGLES30(width, height));
    uint32_t formatGL = createFlags & kSurfaceSRGB ? GL_SRGB8_ALPHA8 : GetGLES3RenderTextureInternalFormat(format);
    RenderSurfaceGLES30* surface = CreateSurface(texture, dimension, formatGL, width, height, samples);
    if (!surface) return nullptr;
    if (createFlags & kSurfaceMipMaps && surface->textureID != TextureID::None) {
        surface->flags = createFlags;
        GenerateMipMapsGLES(texture, dimension); // a texture that lacks levels samples as black
    }
    return Register(surface);
}

RenderSurfaceHandle GfxDeviceGLES30::CreateRenderDepthSurface(TextureID texture, int width, int height, int samples,
                                                              TextureDimension dimension, DepthBufferFormat format,
                                                              uint32_t createFlags) {
    if (createFlags & kSurfaceNoTexture || format == kDepthFormatNone)
        return Register(new DummyRenderSurfaceGLES30(width, height));
    const bool isShadowMap = createFlags & kSurfaceShadowCompare;
    uint32_t formatGL = isShadowMap ? GetGLES3DepthInternalFormat(format) : GetGLES3DepthStencilInternalFormat(format);
    RenderSurfaceGLES30* surface = CreateSurface(texture, dimension, formatGL, width, height, samples);
    if (!surface) return nullptr;
    if (isShadowMap && surface->textureID != TextureID::None) { // creating the surface left the texture bound
        GLenum target = dimension == kTexDimCube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D;
        gl.TexParameteri(target, GL_TEXTURE_COMPARE_MODE, GL_COMPARE_REF_TO_TEXTURE);
        gl.TexParameteri(target, GL_TEXTURE_COMPARE_FUNC, GL_LEQUAL);
    }
    return Register(surface);
}

void GfxDeviceGLES30::DestroyRenderSurface(RenderSurfaceHandle& surface) {
    if (!surface || surface->backBuffer) return;
    ForgetFramebuffersOf(ToGLES30(surface));
    delete ToGLES30(surface);
    surface = nullptr;
}

void GfxDeviceGLES30::ForgetFramebuffersOf(RenderSurfaceGLES30* surface) {
    if (m_Current->key.Holds(surface)) {
        FramebufferGLES30& backBuffer = GetBackBuffer();
        BindFramebuffer(backBuffer.key.Holds(surface) ? m_Framebuffers.Get(GetKey(&m_FirstColor, &m_FirstDepth))
                                                      : backBuffer);
    }
    m_Framebuffers.ForgetSurface(surface);
}

bool GfxDeviceGLES30::BindFramebuffer(FramebufferGLES30& framebuffer) {
    if (&framebuffer == m_Current) return false;
    for (const RenderSurfaceGLES30* left : m_Current->key.colors)
        if (left && left->HasAutoMips())
            GenerateMipMapsGLES(left->textureID,
                                left->kind == RenderSurfaceGLES30::kTextureCube ? kTexDimCube : kTexDim2D);
    m_Framebuffers.Bind(framebuffer);
    m_Current = &framebuffer;
    ForgetBlendState(); // its colour mask depends on whether the target has colours
    return true;
}

void GfxDeviceGLES30::SetRenderTargets(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth, int,
                                       int cubeFace) {
    FramebufferKeyGLES30 key;
    key.count = std::min(count, kMaxRenderTargets);
    std::transform(colors, colors + key.count, key.colors, ToGLES30);
    key.depth = ToGLES30(depth);
    key.cubeFace = cubeFace;
    if (BindFramebuffer(m_Framebuffers.Get(key))) ++m_Stats.renderTargetChanges;
}

RenderSurfaceHandle GfxDeviceGLES30::GetActiveRenderColorSurface(int index) {
    return index >= 0 && index < m_Current->key.count ? m_Current->key.colors[index] : nullptr;
}

void GfxDeviceGLES30::DiscardContents(RenderSurfaceHandle& surface) {
    if (!surface) return;
    RenderSurfaceGLES30* discarded = ToGLES30(surface);
    const FramebufferKeyGLES30& key = m_Current->key;
    GLenum attachments[kMaxRenderTargets + 1];
    int count = 0;
    for (int i = 0; i < key.count; ++i)
        if (key.colors[i] == discarded) attachments[count++] = GL_COLOR_ATTACHMENT0 + GLenum(i);
    if (key.depth == discarded) attachments[count++] = GL_DEPTH_STENCIL_ATTACHMENT;
    if (count)
        gl.InvalidateFramebuffer(GL_FRAMEBUFFER, count, attachments);
    else
        discarded->invalidatePending = true;
}

// The shell's surfaces

FramebufferGLES30& GfxDeviceGLES30::GetBackBuffer() {
    return m_Framebuffers.Get(GetKey(GetBackBufferColorSurface(), GetBackBufferDepthSurface()));
}

void GfxDeviceGLES30::TakeBoundFramebuffer() {
    GLint framebuffer = 0;
    gl.GetIntegerv(GL_FRAMEBUFFER_BINDING, &framebuffer);
    // The first surfaces are the target while the shell replaces its own. They have no buffers to attach, so their
    // framebuffer has to be adopted.
    m_Framebuffers.Adopt(GetKey(&m_FirstColor, &m_FirstDepth), GLuint(framebuffer));
    m_Current =
        &m_Framebuffers.Adopt(GetKey(GetBackBufferColorSurface(), GetBackBufferDepthSurface()), GLuint(framebuffer));
}

RenderSurfaceHandle GfxDeviceGLES30::SetShellSurface(RenderSurfaceHandle surface, const ShellBufferGLES& buffer) {
    if (surface) ForgetFramebuffersOf(ToGLES30(surface)); // the old buffer is attached to them
    auto* shellSurface = surface ? static_cast<ShellSurfaceGLES30*>(surface) : new ShellSurfaceGLES30;
    const uint32_t format = !buffer.isColor ? GL_DEPTH24_STENCIL8 : buffer.isDeep ? GL_RGBA8 : GL_RGB565;
    shellSurface->Update(buffer, format);
    return shellSurface;
}

void GfxDeviceGLES30::DestroyShellSurface(RenderSurfaceHandle surface) {
    if (!surface) return;
    if (surface == GetBackBufferColorSurface() || surface == GetBackBufferDepthSurface())
        SetBackBuffer(&m_FirstColor, &m_FirstDepth);
    ForgetFramebuffersOf(ToGLES30(surface));
    delete ToGLES30(surface);
}

void GfxDeviceGLES30::SetShellFramebuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth, uint32_t framebuffer) {
    FramebufferGLES30& adopted = m_Framebuffers.Adopt(GetKey(color, depth), framebuffer);
    if (&adopted == m_Current) m_Framebuffers.Bind(adopted); // the framebuffer's name has changed
}

void GfxDeviceGLES30::SetBackBuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    SetBackBufferColorSurface(color);
    SetBackBufferDepthSurface(depth);
    m_Current = &GetBackBuffer();
    m_Framebuffers.Bind(*m_Current); // the shell may have bound another
    ForgetBlendState();
}
