/*
 * Creates textures in GL and moves pixels between them and the CPU. Create checks the shape before
 * the private constructor allocates storage: a renderbuffer for multisample textures, a GL texture
 * for the others. Writes enter through ReplaceRegion, which checks the region and the row length,
 * decodes PVRTC or swaps red and blue where the format needs it, and ends in Upload. GetBytes
 * takes the opposite way, through the read framebuffer. Failures are reported to the device's
 * Refuse.
 */
#include "Platform/Metal/Texture.h"
#include "Platform/Metal/Device.h"
#include "Platform/Metal/Emulation/Formats.h"
#include <GLES3/gl3.h>
#include <bit>
#include <vector>

namespace Mtl {
constexpr int kMaxTextureSize = 16384, kMaxSampleCount = 4, kCubeFaceCount = 6, kBlockSide = 4;

// Returns null when the shape is fine. The size has to be checked before the mip levels, whose
// limit is derived from a positive longest side.
static const char* FindFault(const TextureDescriptor& wanted) {
    const int longest = std::max({wanted.width, wanted.height, wanted.depth});
    if (std::min({wanted.width, wanted.height, wanted.depth}) < 1 || longest > kMaxTextureSize)
        return "a texture's size is out of range";
    // A full chain halves the longest side down to 1, which takes as many levels as that side has
    // bits: 256 allows 9 levels, from 256 to 1, and so does 300.
    if (wanted.mipmapLevelCount < 1 || wanted.mipmapLevelCount > int(std::bit_width(unsigned(longest))))
        return "a texture has more mip levels than its size allows";
    if (wanted.textureType != TextureType::Type3D && wanted.depth != 1) return "only a 3D texture has a depth";
    if (wanted.textureType == TextureType::TypeCube && wanted.width != wanted.height)
        return "a cube's faces are square";
    if (wanted.textureType != TextureType::Type2DMultisample)
        return wanted.sampleCount == 1 ? nullptr : "only a multisample texture has several samples";
    if (wanted.sampleCount < 2 || wanted.sampleCount > kMaxSampleCount) return "the sample count is not supported";
    return wanted.mipmapLevelCount == 1 ? nullptr : "a multisample texture has no mip levels";
}

std::shared_ptr<Texture> Texture::Create(const std::shared_ptr<Device>& device, const TextureDescriptor& descriptor) {
    const PixelFormatInfo* format = FindPixelFormatInfo(descriptor.pixelFormat);
    if (!format) return nullptr;
    if (const char* fault = FindFault(descriptor)) {
        device->Refuse(fault);
        return nullptr;
    }
    const Device::Scope scope(*device);
    std::shared_ptr<Texture> texture(new Texture(device, descriptor, *format));
    // GL keeps an error until it is read, so calls that may fail elsewhere have to clear theirs,
    // or this texture is refused for them.
    if (glGetError() == GL_NO_ERROR) return texture;
    device->Refuse("the driver has no texture of this format and shape");
    return nullptr;
}

Texture::Texture(std::shared_ptr<Device> device, const TextureDescriptor& descriptor, const PixelFormatInfo& format)
    : m_Device(std::move(device)),
      m_Descriptor(descriptor),
      m_Format(format) {
    // Without an internal format there is no GL object. The name stays 0, which the delete call in
    // the destructor ignores.
    if (!format.internalFormat) return;
    const int width = descriptor.width, height = descriptor.height, levels = descriptor.mipmapLevelCount;
    if (IsMultisampled()) {
        glGenRenderbuffers(1, &m_Name);
        glBindRenderbuffer(GL_RENDERBUFFER, m_Name);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, descriptor.sampleCount, format.internalFormat, width, height);
        return;
    }
    glGenTextures(1, &m_Name);
    Bind();
    if (descriptor.textureType == TextureType::Type3D)
        glTexStorage3D(GL_TEXTURE_3D, levels, format.internalFormat, width, height, descriptor.depth);
    else
        glTexStorage2D(GetTarget(), levels, format.internalFormat, width, height);
    // The single channel is stored as red, so sampling has to take alpha from there and hide red:
    // a stored 0.5 reads as red 0 and alpha 0.5. The swizzle belongs to the texture and needs
    // setting only once.
    if (descriptor.pixelFormat == PixelFormat::A8Unorm) {
        glTexParameteri(GetTarget(), GL_TEXTURE_SWIZZLE_R, GL_ZERO);
        glTexParameteri(GetTarget(), GL_TEXTURE_SWIZZLE_A, GL_RED);
    }
}

Texture::~Texture() {
    const Device::Scope scope(*m_Device);
    (IsMultisampled() ? glDeleteRenderbuffers : glDeleteTextures)(1, &m_Name);
}

unsigned Texture::GetTarget() const {
    if (m_Descriptor.textureType == TextureType::TypeCube) return GL_TEXTURE_CUBE_MAP;
    return m_Descriptor.textureType == TextureType::Type3D ? GL_TEXTURE_3D : GL_TEXTURE_2D;
}

// GL numbers the six faces consecutively from positive X, so slice 2 is the positive Y face. Other
// textures ignore the slice.
unsigned Texture::GetSliceTarget(int slice) const {
    return GetTarget() == GL_TEXTURE_CUBE_MAP ? GL_TEXTURE_CUBE_MAP_POSITIVE_X + unsigned(slice) : GetTarget();
}

void Texture::Bind() const { glBindTexture(GetTarget(), m_Name); }

// A renderbuffer has a single image, so level and slice don't matter for it.
void Texture::Attach(unsigned framebufferTarget, unsigned attachment, int level, int slice) const {
    if (IsMultisampled())
        glFramebufferRenderbuffer(framebufferTarget, attachment, GL_RENDERBUFFER, m_Name);
    else
        glFramebufferTexture2D(framebufferTarget, attachment, GetSliceTarget(slice), m_Name, level);
}

bool Texture::Contains(const Region& region, int level, int slice) const {
    // Subtracts instead of adding start and size, whose sum could overflow. With room for 256, a
    // start of 200 takes a size of 56 but not 57.
    auto isWithin = [](int start, int size, int room) { return start >= 0 && size >= 0 && size <= room - start; };
    const int sliceCount = m_Descriptor.textureType == TextureType::TypeCube ? kCubeFaceCount : 1;
    // The level has to be checked first, because the sizes after it are shifted by it, and a
    // negative or too large shift is undefined. In depth, a region covers the one layer at z.
    return isWithin(level, 1, m_Descriptor.mipmapLevelCount) && isWithin(slice, 1, sliceCount) &&
           isWithin(region.x, region.width, GetWidth(level)) && isWithin(region.y, region.height, GetHeight(level)) &&
           isWithin(region.z, 1, std::max(m_Descriptor.depth >> level, 1));
}

// Works in place and only for pixels of 4 bytes. Padding at the end of a row is left alone.
static void SwapRedAndBlue(uint8_t* pixels, const Region& region, int bytesPerRow) {
    for (int y = 0; y < region.height; ++y, pixels += bytesPerRow)
        for (int x = 0; x < region.width; ++x) std::swap(pixels[4 * x], pixels[4 * x + 2]);
}

// Rounds up, so 5 pixels need 2 blocks, and the smallest mip levels still fill a whole one.
static int CountBlocks(int pixels) { return (pixels + kBlockSide - 1) / kBlockSide; }

bool Texture::CheckRow(int width, int bytesPerRow) const {
    // Rows of blocks have to be packed tightly, since Upload gives GL no row length for them: 10
    // pixels are 3 blocks, or 48 bytes at 16 each. Other rows may have padding, but only in whole
    // pixels, as GL counts row lengths in those: 10 pixels of 4 bytes fit 64 bytes a row, but not
    // 42.
    const bool fits = m_Format.Is(PixelFormatInfo::kCompressed)
                          ? bytesPerRow == CountBlocks(width) * m_Format.bytes
                          : bytesPerRow >= width * m_Format.bytes && bytesPerRow % m_Format.bytes == 0;
    return fits || m_Device->Refuse("the bytes of a row don't fit the region and the pixel format");
}

bool Texture::ReplacePVRTC(const Region& region, int level, int slice, const uint8_t* blocks, int bytesPerRow) {
    if (bytesPerRow != 0 || region.width != GetWidth(level) || region.height != GetHeight(level))
        return m_Device->Refuse("PVRTC is replaced by whole levels, with 0 bytes a row");
    // For PVRTC the format's bytes are those of a decoded pixel, and the decoder's output has no
    // padding between rows.
    const int decodedRowBytes = region.width * m_Format.bytes;
    std::vector<uint8_t> pixels(size_t(decodedRowBytes) * size_t(region.height));
    // The decoder is optional; without one, PVRTC images are refused.
    if (!m_Device->decodePVRTC ||
        !m_Device->decodePVRTC(GetPixelFormat(), region.width, region.height, blocks, pixels.data()))
        return m_Device->Refuse("a PVRTC image can't be decoded");
    return Upload(region, level, slice, pixels.data(), decodedRowBytes);
}

bool Texture::ReplaceRegion(const Region& region, int level, int slice, const void* bytes, int bytesPerRow) {
    // Also keeps formats of 0 bytes away from the divisions by that number in CheckRow and Upload.
    if (IsMultisampled() || !m_Format.bytes) return m_Device->Refuse("the CPU can't write this kind of texture");
    if (!Contains(region, level, slice)) return m_Device->Refuse("a region lies outside its texture");
    // Nothing to write counts as success, but only after the region was found to lie inside. The
    // row arithmetic below relies on a height of at least 1.
    if (!region.width || !region.height) return true;
    const auto* source = static_cast<const uint8_t*>(bytes);
    if (IsPVRTC(GetPixelFormat())) return ReplacePVRTC(region, level, slice, source, bytesPerRow);
    if (!CheckRow(region.width, bytesPerRow)) return false;
    if (!m_Format.Is(PixelFormatInfo::kSwapsRedAndBlue)) return Upload(region, level, slice, bytes, bytesPerRow);

    // The caller's last row may end right after its pixels, so the copy must not read a full row
    // there. A region of 2 by 3 pixels of 4 bytes, with 16 bytes a row, takes 2 * 16 + 8 = 40
    // bytes, not 48.
    const ptrdiff_t lastRow = ptrdiff_t(bytesPerRow) * (region.height - 1);
    std::vector<uint8_t> pixels(source, source + lastRow + region.width * m_Format.bytes);
    SwapRedAndBlue(pixels.data(), region, bytesPerRow);
    return Upload(region, level, slice, pixels.data(), bytesPerRow);
}

bool Texture::Upload(const Region& region, int level, int slice, const void* bytes, int bytesPerRow) {
    const Device::Scope scope(*m_Device);
    // Binds by position, so it depends on the order of Region's fields.
    const auto [x, y, width, height, z] = region;
    const bool isCompressed = m_Format.Is(PixelFormatInfo::kCompressed);
    Bind();
    // Set on each upload, since GL keeps the value of the previous one. CheckRow made sure that
    // the division leaves no remainder.
    glPixelStorei(GL_UNPACK_ROW_LENGTH, isCompressed ? 0 : bytesPerRow / m_Format.bytes);
    if (isCompressed)
        glCompressedTexSubImage2D(GetSliceTarget(slice), level, x, y, width, height, m_Format.internalFormat,
                                  bytesPerRow * CountBlocks(height), bytes);
    else if (GetTarget() == GL_TEXTURE_3D)
        glTexSubImage3D(GL_TEXTURE_3D, level, x, y, z, width, height, 1, m_Format.channels, m_Format.type, bytes);
    else
        glTexSubImage2D(GetSliceTarget(slice), level, x, y, width, height, m_Format.channels, m_Format.type, bytes);
    return glGetError() == GL_NO_ERROR || m_Device->Refuse("the driver can't replace this region");
}

// Reading goes through a framebuffer, hence the limit to renderable formats.
bool Texture::GetBytes(void* bytes, int bytesPerRow, const Region& region, int level) const {
    if (m_Descriptor.textureType != TextureType::Type2D || !m_Format.Is(PixelFormatInfo::kRenderable))
        return m_Device->Refuse("the CPU can't read this kind of texture");
    if (!Contains(region, level, 0)) return m_Device->Refuse("a region lies outside its texture");
    if (!CheckRow(region.width, bytesPerRow)) return false;

    const Device::Scope scope(*m_Device);
    Attach(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, level, 0);
    glPixelStorei(GL_PACK_ROW_LENGTH, bytesPerRow / m_Format.bytes);
    glReadPixels(region.x, region.y, region.width, region.height, m_Format.channels, m_Format.type, bytes);
    // Back to GL's default, or later reads in this context would space their rows by this length.
    glPixelStorei(GL_PACK_ROW_LENGTH, 0);
    // Done in the caller's memory, so that the bytes come out in the order that ReplaceRegion
    // takes.
    if (m_Format.Is(PixelFormatInfo::kSwapsRedAndBlue))
        SwapRedAndBlue(static_cast<uint8_t*>(bytes), region, bytesPerRow);
    return glGetError() == GL_NO_ERROR || m_Device->Refuse("the driver can't read this pixel format");
}
} // namespace Mtl
