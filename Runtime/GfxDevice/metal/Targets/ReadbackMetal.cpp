#include "Platform/Metal/Texture.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include "Runtime/GfxDevice/metal/Textures/PixelFormatsMTL.h"
#include "Runtime/Images/Image.h"

// Copies of pixels from a target into a texture, or back to the CPU. Callers count rows from the bottom, and get the
// lowest row first, as on OpenGL ES. Targets that were drawn with the inverted projection have that order in memory;
// all others begin with the top row.

/// The part of a requested rectangle that lies within a target, as a region of a plain 2D texture.
struct GfxDeviceMetal::PixelSource {
    TextureMTL texture; // null when there is no such part
    Mtl::Region region;
    bool beginsAtTop = false;
    int left = 0, bottom = 0; // where the region lies within the requested rectangle
};

static TextureMTL NewTextureFor(const std::shared_ptr<Mtl::Device>& device, const Mtl::Region& region,
                                Mtl::PixelFormat format) {
    return Mtl::Texture::Create(device, {.pixelFormat = format, .width = region.width, .height = region.height});
}

static void CopyWithBlit(Mtl::CommandBuffer& commands, const TextureMTL& source, int slice, int level,
                         const Mtl::Region& region, const TextureMTL& destination) {
    Mtl::BlitCommandEncoder* blits = commands.NewBlitCommandEncoder();
    blits->CopyFromTexture(source, slice, level, region, destination);
    blits->EndEncoding();
}

/// Ends the open pass, so that its pixels can be read. The next pass loads them and goes on.
void GfxDeviceMetal::InterruptPassToRead() {
    const MetalRenderTargetSet& targets = m_Passes.GetTargets();
    for (RenderSurfaceMTL* each : {targets.colors[0], targets.depth})
        if (each) each->KeepContents();
    m_Passes.InterruptPass();
    InvalidateState();
}

GfxDeviceMetal::PixelSource GfxDeviceMetal::PreparePixelSource(RenderSurfaceMTL* surface, const RectInt& rect) {
    InterruptPassToRead();
    const TextureMTL texture = !surface ? nullptr : surface->secondTexture ? surface->secondTexture : surface->texture;
    if (!texture || texture->GetDescriptor().sampleCount > 1) return {};
    const MetalRenderTargetSet& targets = m_Passes.GetTargets();
    const Mtl::TextureDescriptor& shape = texture->GetDescriptor();
    const int level = surface == targets.colors[0] ? std::min(targets.mipLevel, shape.mipmapLevelCount - 1) : 0;
    const int height = texture->GetHeight(level);

    PixelSource source = {.texture = texture, .region = ClipToAreaMTL(rect, texture->GetWidth(level), height)};
    if (!source.region.width || !source.region.height) return {};
    source.left = source.region.x - rect.x;
    source.bottom = source.region.y - rect.y;
    source.beginsAtTop = surface->backBuffer || !m_InvertProjection;
    if (source.beginsAtTop) source.region.y = height - source.region.y - source.region.height;
    if (level == 0 && shape.textureType == Mtl::TextureType::Type2D) return source;

    source.texture = NewTextureFor(m_Device, source.region, shape.pixelFormat);
    const int slice = shape.textureType == Mtl::TextureType::TypeCube ? targets.slice : 0;
    if (source.texture)
        CopyWithBlit(m_Passes.EnsureCommandBufferMTL(), texture, slice, level, source.region, source.texture);
    source.region.x = source.region.y = 0;
    return source;
}

bool GfxDeviceMetal::ReadbackSurfaceMTL(RenderSurfaceMTL* surface, const RectInt& rect, const ImageView& image,
                                        int destX, int destY) {
    PixelSource source = PreparePixelSource(surface, rect);
    if (!source.texture) return false;
    if (Mtl::IsInteger(source.texture->GetPixelFormat())) {
        ReportError("The pixels of an integer render texture can't be read as colours.");
        return false;
    }
    if (!MetalPixelFormatToReadbackFormat(source.texture->GetPixelFormat())) {
        const Mtl::Region whole = {0, 0, source.region.width, source.region.height};
        const TextureMTL converted = NewTextureFor(m_Device, whole, Mtl::PixelFormat::RGBA8Unorm);
        if (!converted) return false;
        m_Quads.Copy(m_Passes.EnsureCommandBufferMTL(), {source.texture, converted, source.region, whole});
        source.texture = converted;
        source.region = whole;
    }
    m_Passes.CommitAndWait();

    const ImageBuffer pixels(source.region.width, source.region.height,
                             MetalPixelFormatToReadbackFormat(source.texture->GetPixelFormat()));
    if (!pixels.pixels || !source.texture->GetBytes(pixels.pixels, pixels.rowBytes, source.region, 0)) return false;
    if (source.beginsAtTop) pixels.FlipVertically();
    image.BlitImageAt(destX + source.left, destY + source.bottom, pixels);
    return true;
}

bool GfxDeviceMetal::CaptureScreenshot(int left, int bottom, int width, int height, uint8_t* rgba) {
    const ImageView image(width, height, GetRowBytes(width, RGBA32), RGBA32, rgba);
    return ReadbackSurfaceMTL(&m_BackBufferColor, {left, bottom, width, height}, image, 0, 0);
}

bool GfxDeviceMetal::ReadbackImage(ImageView& image, int left, int bottom, int width, int height, int destX,
                                   int destY) {
    return ReadbackSurfaceMTL(m_Passes.GetTargets().colors[0], {left, bottom, width, height}, image, destX, destY);
}

void GfxDeviceMetal::GrabIntoRenderTexture(RenderSurfaceHandle color, RenderSurfaceHandle, int x, int y, int width,
                                           int height) {
    const TextureMTL destination = color ? ToMTL(color)->texture : nullptr;
    if (!destination || destination->GetDescriptor().sampleCount > 1) return;
    const RectInt rect = {x, y, std::min(width, destination->GetWidth()), std::min(height, destination->GetHeight())};
    const PixelSource source = PreparePixelSource(m_Passes.GetTargets().colors[0], rect);
    if (!source.texture || source.texture == destination) return;

    Mtl::CommandBuffer& commands = m_Passes.EnsureCommandBufferMTL();
    const Mtl::PixelFormat from = source.texture->GetPixelFormat(), to = destination->GetPixelFormat();
    const Mtl::Region place = {source.left, source.bottom, source.region.width, source.region.height};
    if (from == to && !source.beginsAtTop && !place.x && !place.y)
        CopyWithBlit(commands, source.texture, 0, 0, source.region, destination);
    else if (!Mtl::IsInteger(from) && !Mtl::IsInteger(to))
        m_Quads.Copy(commands, {source.texture, destination, source.region, place, source.beginsAtTop});
    else
        ReportError("Integer pixels can be grabbed only from a render texture of the same format.");
    color->loadAction = 0; // the new contents are needed
}

void GfxDeviceMetal::BlitRenderingTargetMTL(const TextureMTL& texture, const RectInt& from, const RectInt& to) {
    const RenderSurfaceMTL* target = m_Passes.GetTargets().colors[0];
    if (!texture || !target || !target->texture) return;
    m_Passes.InterruptPass();
    m_Quads.Copy(
        m_Passes.EnsureCommandBufferMTL(),
        {texture, target->texture, {from.x, from.y, from.width, from.height}, {to.x, to.y, to.width, to.height}});
}
