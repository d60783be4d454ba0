#include "Platform/Metal/Texture.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include "Runtime/GfxDevice/metal/Textures/PixelFormatsMTL.h"
#include "Runtime/Images/TextureFormat.h"

// Surfaces of render textures and of the shell, and the choice of the current targets.

static RenderSurfaceMTL* InitRenderSurfaceMTL(bool isColor, TextureID texture, int width, int height, int samples,
                                              uint32_t flags) {
    auto* surface = new RenderSurfaceMTL;
    const bool isPlaceholder = flags & kSurfaceNoTexture;
    surface->textureID = isPlaceholder ? TextureID::None : texture;
    surface->width = width;
    surface->height = height;
    surface->samples = isPlaceholder ? 1 : std::clamp(samples, 1, gGraphicsCaps.maxSamples);
    surface->flags = isPlaceholder ? kSurfaceNoTexture : flags;
    surface->colorSurface = isColor;
    return surface;
}

static Mtl::TextureDescriptor DescribeTexture(const RenderSurfaceMTL& surface, TextureDimension dimension,
                                              Mtl::PixelFormat format, int samples) {
    Mtl::TextureDescriptor shape = {.pixelFormat = format, .width = surface.width, .height = surface.height};
    if (dimension == kTexDimCube) {
        shape.textureType = Mtl::TextureType::TypeCube;
    } else if (samples > 1) {
        shape.textureType = Mtl::TextureType::Type2DMultisample;
        shape.sampleCount = samples;
    }
    if (surface.flags & kSurfaceMipMaps && shape.sampleCount == 1)
        shape.mipmapLevelCount = CalculateMipMapCount(surface.width, surface.height, 1);
    return shape;
}

RenderSurfaceHandle GfxDeviceMetal::CreateRenderColorSurface(TextureID texture, int width, int height, int samples, int,
                                                             TextureDimension dimension, RenderTextureFormat format,
                                                             uint32_t createFlags) {
    RenderSurfaceMTL* surface = InitRenderSurfaceMTL(true, texture, width, height, samples, createFlags);
    if (createFlags & kSurfaceNoTexture) return surface;
    const Mtl::PixelFormat pixelFormat = RenderTextureFormatToMetalPixelFormat(format, createFlags & kSurfaceSRGB);
    surface->texture =
        Mtl::Texture::Create(m_Device, DescribeTexture(*surface, dimension, pixelFormat, surface->samples));
    if (!surface->texture) return surface;
    if (surface->texture->GetDescriptor().sampleCount > 1)
        surface->secondTexture = Mtl::Texture::Create(m_Device, DescribeTexture(*surface, dimension, pixelFormat, 1));
    m_Textures.RegisterNativeTextureMTL(texture, surface->texture);
    return surface;
}

RenderSurfaceHandle GfxDeviceMetal::CreateRenderDepthSurface(TextureID texture, int width, int height, int samples,
                                                             TextureDimension dimension, DepthBufferFormat format,
                                                             uint32_t createFlags) {
    RenderSurfaceMTL* surface = InitRenderSurfaceMTL(false, texture, width, height, samples, createFlags);
    if (createFlags & kSurfaceNoTexture) return surface;
    auto create = [&](Mtl::PixelFormat pixelFormat) {
        return Mtl::Texture::Create(m_Device, DescribeTexture(*surface, dimension, pixelFormat, surface->samples));
    };
    surface->texture = create(DepthFormatToMetalPixelFormat(format));
    if (!surface->texture) return surface;
    surface->secondTexture = create(DepthFormatToMetalStencilFormat(format));
    m_Textures.RegisterNativeTextureMTL(texture, surface->texture);
    return surface;
}

void GfxDeviceMetal::DestroyRenderSurface(RenderSurfaceHandle& surface) {
    if (surface && !surface->backBuffer) DestroyRenderSurfaceMTL(ToMTL(std::exchange(surface, nullptr)));
}

void GfxDeviceMetal::DestroyRenderSurfaceMTL(RenderSurfaceMTL* surface) {
    m_Passes.ForgetSurface(surface);
    m_Textures.UnregisterNativeTextureMTL(surface->textureID);
    delete surface;
}

/// Samples are resolved when their pass ends, so the destination only takes over the resolved texture.
void GfxDeviceMetal::ResolveColorSurface(RenderSurfaceHandle source, RenderSurfaceHandle destination) {
    if (!source || !destination || !ToMTL(source)->secondTexture) return;
    if (m_Passes.GetTargets().Contains(ToMTL(source))) m_Passes.InterruptPass();
    ToMTL(destination)->texture = ToMTL(source)->secondTexture;
    m_Textures.RegisterNativeTextureMTL(destination->textureID, ToMTL(destination)->texture);
}

void GfxDeviceMetal::DiscardContents(RenderSurfaceHandle& surface) {
    if (surface) surface->loadAction = RenderSurfaceMTL::kDontLoad;
}

// The shell's surfaces

void GfxDeviceMetal::SetShellSurface(RenderSurfaceMTL& surface, const RenderSurfaceDescriptionMTL& description,
                                     TextureMTL texture, TextureMTL secondTexture) {
    const bool isOther = surface.texture != texture || surface.secondTexture != secondTexture;
    if (isOther && m_Passes.GetTargets().Contains(&surface)) m_Passes.InterruptPass();
    // With a threaded client the main thread may be reading these, so they are written only when they change.
    auto assign = [](auto& field, auto value) {
        if (field != value) field = value;
    };
    assign(surface.width, description.width);
    assign(surface.height, description.height);
    assign(surface.samples, std::max(description.samples, 1));
    assign(surface.backBuffer, description.backBuffer);
    surface.texture = std::move(texture);
    surface.secondTexture = std::move(secondTexture);
}

void GfxDeviceMetal::CopyShellSurface(RenderSurfaceMTL& copy, RenderSurfaceHandle surface) {
    const RenderSurfaceMTL none{}, &source = surface ? *ToMTL(surface) : none;
    SetShellSurface(copy, {source.width, source.height, source.samples, true}, source.texture, source.secondTexture);
}

void GfxDeviceMetal::SetBackBufferSurfacesMTL(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    SetBackBufferColorSurface(color);
    SetBackBufferDepthSurface(depth);
}

// Targets

void GfxDeviceMetal::SetRenderTargets(int count, const RenderSurfaceHandle colors[], RenderSurfaceHandle depth,
                                      int mipLevel, int cubeFace) {
    MetalRenderTargetSet targets = {.depth = ToMTL(depth),
                                    .colorCount = std::clamp(count, 0, kMaxRenderTargets),
                                    .mipLevel = std::max(mipLevel, 0),
                                    .slice = std::clamp(cubeFace, 0, 5)};
    std::transform(colors, colors + targets.colorCount, targets.colors, ToMTL);
    if (targets == m_Passes.GetTargets()) return;
    ++m_Stats.renderTargetChanges;
    InvalidateState();
    m_Passes.SetRenderTargetMTL(targets);
}

RenderSurfaceHandle GfxDeviceMetal::GetActiveRenderColorSurface(int index) {
    return index >= 0 && index < kMaxRenderTargets ? m_Passes.GetTargets().colors[index] : nullptr;
}

int GfxDeviceMetal::GetActiveTargetWidth() {
    const RenderSurfaceHandle color = GetActiveRenderColorSurface(0);
    return color ? color->width : 0;
}

int GfxDeviceMetal::GetActiveTargetHeight() {
    const RenderSurfaceHandle color = GetActiveRenderColorSurface(0);
    return color ? color->height : 0;
}

void GfxDeviceMetal::Clear(uint32_t clearFlags, const ColorRGBAf& color, float depth, int stencil) {
    const ClearValuesMTL clear = {clearFlags, color, depth, stencil};
    if (m_Passes.GetState() == MetalEncoderState::Pending) {
        m_Passes.BeginRenderPassMTL(clear);
    } else if (Mtl::RenderCommandEncoder* encoder = GetEncoder()) {
        m_Quads.Clear(*encoder, m_Passes.GetFormats(), m_Passes.GetTargetRect(), clear);
        m_Passes.ApplyViewport();
        ForgetEncoderState();
    }
}
