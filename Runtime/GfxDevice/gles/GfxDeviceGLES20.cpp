#include "Runtime/GfxDevice/gles/GfxDeviceGLES20.h"
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/gles/Buffers/GLES2VBO.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Runtime/GfxDevice/gles/Targets/RenderSurfacesGLES20.h"
#include "Runtime/Screen/GlesContextGlue.h"

GfxDevice* CreateGfxDeviceGLES20() {
    if (!InitializeGLESContext()) return nullptr;
    gGraphicsCaps = {};
    InitGLES20Caps(gGraphicsCaps);
    return new GfxDeviceGLES20;
}

GfxDeviceGLES20::GfxDeviceGLES20() : GfxDeviceGLES(kGfxRendererOpenGLES20) {
    PrintToConsole("Creating OpenGLES2.0 graphics device\n");
    InvalidateState();
    RenderSurfaceHandle color, depth;
    InitRenderSurfacesGLES20(color, depth);
    SetBackBufferColorSurface(color);
    SetBackBufferDepthSurface(depth);
    m_TargetDepthFormat = QueryBackBufferDepthFormatGLES20();
}
GfxDeviceGLES20::~GfxDeviceGLES20() = default;

void GfxDeviceGLES20::InvalidateState() {
    GfxDeviceGLES::InvalidateState();
    if (HasGfxDevice()) BindPendingRenderTargetsGLES20();
}

void GfxDeviceGLES20::BeforePluginEvent() { BindPendingRenderTargetsGLES20(); }

void GfxDeviceGLES20::Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) {
    BindPendingRenderTargetsGLES20();
    GfxDeviceGLES::Clear(clearFlags, color, depth, stencil);
}

void GfxDeviceGLES20::SetViewport(const RectInt& rect) {
    m_State.viewport = rect;
    SetViewportGLES20(rect);
}
void GfxDeviceGLES20::SetScissorRect(const RectInt& rect) {
    if (m_State.known.scissor == 1 && rect == m_State.scissorRect) return;
    if (m_State.known.scissor != 1) gl.Enable(GL_SCISSOR_TEST);
    m_State.known.scissor = 1;
    m_State.scissorRect = rect;
    SetScissorGLES20(rect);
}

// Textures

void GfxDeviceGLES20::SetTexture(ShaderStage, int unit, int, TextureID texture, TextureDimension dimension, float) {
    if (dimension != kTexDim3D) BindTexture(unit, dimension, uint32_t(FindNativeTexture(texture)));
}

void GfxDeviceGLES20::SetTextureParams(TextureID texture, TextureDimension dimension, TextureFilterMode filter,
                                       TextureWrapMode wrap, int anisoLevel, bool hasMipMaps, int colorSpace) {
    GfxDeviceGLES::SetTextureParams(texture, dimension, filter, wrap, anisoLevel, hasMipMaps, colorSpace);
    BindTexture(0, kTexDim2D, 0);
}

void GfxDeviceGLES20::UploadTexture3D(TextureID, const uint8_t*, int, int, int, int, TextureFormat, int, uint32_t) {
    ReportError("3D textures are not supported by OpenGLES!");
}

// Drawing

VBO* GfxDeviceGLES20::CreateVBO() {
    auto* buffer = new GLES2VBO;
    RegisterVBO(buffer);
    return buffer;
}

void GfxDeviceGLES20::BeforeDrawCall(bool immediateMode) {
    BindPendingRenderTargetsGLES20();
    GfxDeviceGLES::BeforeDrawCall(immediateMode);
}

// Render targets

RenderSurfaceHandle GfxDeviceGLES20::CreateRenderColorSurface(TextureID texture, int width, int height, int samples,
                                                              int, TextureDimension dimension,
                                                              RenderTextureFormat format, uint32_t createFlags) {
    // Scripts and files may state these placeholders.
    if (format == kRTFormatDefault) format = GetDefaultRenderTextureFormat();
    if (format == kRTFormatDefaultHDR) format = GetDefaultHDRRenderTextureFormat();
    return CreateRenderColorSurfaceGLES20(texture, width, height, samples, dimension, format, createFlags);
}
RenderSurfaceHandle GfxDeviceGLES20::CreateRenderDepthSurface(TextureID texture, int width, int height, int samples,
                                                              TextureDimension, DepthBufferFormat format,
                                                              uint32_t createFlags) {
    return CreateRenderDepthSurfaceGLES20(texture, width, height, samples, format, createFlags);
}
void GfxDeviceGLES20::DestroyRenderSurface(RenderSurfaceHandle& surface) {
    if (!surface) return;
    DestroyRenderSurfaceGLES20(surface);
    InvalidateState();
}
void GfxDeviceGLES20::SetRenderTargets(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth,
                                       int mipLevel, int cubeFace) {
    if (SetRenderTargetsGLES20(count, colors, depth, mipLevel, cubeFace)) ForgetBlendState();
}
void GfxDeviceGLES20::ResolveColorSurface(RenderSurfaceHandle source, RenderSurfaceHandle destination) {
    ResolveColorSurfaceGLES20(source, destination);
}
void GfxDeviceGLES20::DiscardContents(RenderSurfaceHandle& surface) { DiscardContentsGLES20(surface); }
RenderSurfaceHandle GfxDeviceGLES20::GetActiveRenderColorSurface(int) { return GetActiveRenderColorSurfaceGLES20(); }
RenderSurfaceHandle GfxDeviceGLES20::GetActiveRenderDepthSurface() { return GetActiveRenderDepthSurfaceGLES20(); }
bool GfxDeviceGLES20::HasTargetColor() { return CurrentTargetHasColor(); }
bool GfxDeviceGLES20::IsTargetMultisampled() { return IsCurrentTargetMultisampled(); }

RenderSurfaceHandle GfxDeviceGLES20::SetShellSurface(RenderSurfaceHandle surface, const ShellBufferGLES& buffer) {
    return SetShellSurfaceGLES20(surface, buffer);
}
void GfxDeviceGLES20::DestroyShellSurface(RenderSurfaceHandle surface) { DestroyShellSurfaceGLES20(surface); }
void GfxDeviceGLES20::SetShellFramebuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth, uint32_t framebuffer) {
    SetShellFramebufferGLES20(color, depth, framebuffer);
}
void GfxDeviceGLES20::SetBackBuffer(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    SetBackBufferGLES20(color, depth);
}

RenderTextureFormat GfxDeviceGLES20::GetDefaultRenderTextureFormat() {
    RenderTextureFormat format = GetCurrentTargetFormatGLES20();
    if (IsDepthRTFormat(format)) return kRTFormatRGBA8; // depth formats hold no colours
    return gGraphicsCaps.supportsRenderTextureFormat[format] ? format : kRTFormatRGBA8;
}
RenderTextureFormat GfxDeviceGLES20::GetDefaultHDRRenderTextureFormat() {
    return gGraphicsCaps.supportsRenderTextureFormat[kRTFormatRGBAHalf] ? kRTFormatRGBAHalf
                                                                        : GetDefaultRenderTextureFormat();
}

bool GfxDeviceGLES20::CaptureScreenshot(int left, int bottom, int width, int height, uint8_t* rgba) {
    BindPendingRenderTargetsGLES20();
    gl.PixelStorei(GL_PACK_ALIGNMENT, 1);
    gl.ReadPixels(left, bottom, width, height, GL_RGBA, GL_UNSIGNED_BYTE, rgba);
    return true;
}

bool GfxDeviceGLES20::ReadbackImage(ImageView& image, int left, int bottom, int width, int height, int destX,
                                    int destY) {
    return ReadbackImageGLES20(image, left, bottom, width, height, destX, destY);
}
void GfxDeviceGLES20::GrabIntoRenderTexture(RenderSurfaceHandle color, RenderSurfaceHandle, int x, int y, int width,
                                            int height) {
    GrabIntoRenderTextureGLES20(color, x, y, width, height);
}

// Frames

void GfxDeviceGLES20::BeginFrame() {
    m_InsideFrame = true;
    SetBackBufferCurrentGLES20(true);
}

void GfxDeviceGLES20::EndFrame() {
    DiscardBackBufferDepthGLES20();
    m_HasFinishedThisFrame = false;
    m_InsideFrame = false;
}

void GfxDeviceGLES20::RecreateResourcesAfterContextLoss() {
    // First forget all old names: new objects may get the same ones.
    EraseAllNativeTextures();
    MarkAllVBOsLost();
    m_QuadIndices.Forget();
    m_FixedFunctionPrograms.ForgetAll();
    GlslGpuProgramGLES::ForgetAll();
    ForgetFramebuffersGLES20();
    InvalidateState();
    RecreateGraphicsResources(kAllGraphicsResources);
    InvalidateState();
}
