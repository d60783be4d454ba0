#pragma once
#include "Platform/Metal/Descriptors.h"
#include <algorithm>

namespace Mtl {
class Device;
struct PixelFormatInfo;

/// Multisampled and stencil textures can only be drawn into. The CPU's reads and writes happen at once, whatever
/// command buffers are waiting.
class Texture : public std::enable_shared_from_this<Texture> {
public:
    /// Null for an invalid pixel format, and with a refusal for a shape that no texture can have.
    static std::shared_ptr<Texture> Create(const std::shared_ptr<Device>& device, const TextureDescriptor& descriptor);
    ~Texture();

    const TextureDescriptor& GetDescriptor() const { return m_Descriptor; }
    PixelFormat GetPixelFormat() const { return m_Descriptor.pixelFormat; }
    int GetWidth(int level = 0) const { return std::max(m_Descriptor.width >> level, 1); }
    int GetHeight(int level = 0) const { return std::max(m_Descriptor.height >> level, 1); }
    bool Contains(const Region& region, int level, int slice) const;

    /// In compressed formats, bytesPerRow is that of a row of blocks. PVRTC takes only whole levels, with 0.
    bool ReplaceRegion(const Region& region, int level, int slice, const void* bytes, int bytesPerRow);
    bool GetBytes(void* bytes, int bytesPerRow, const Region& region, int level) const;

    std::string label;

    // For the layer's own objects, within a scope of the device.
    void Attach(unsigned framebufferTarget, unsigned attachment, int level, int slice) const;
    void Bind() const; // binds it to the active texture unit
    unsigned GetTarget() const;
    const PixelFormatInfo& GetFormatInfo() const { return m_Format; }

private:
    Texture(std::shared_ptr<Device> device, const TextureDescriptor& descriptor, const PixelFormatInfo& format);
    bool IsMultisampled() const { return m_Descriptor.textureType == TextureType::Type2DMultisample; }
    unsigned GetSliceTarget(int slice) const;
    bool CheckRow(int width, int bytesPerRow) const; // false after a refusal
    bool ReplacePVRTC(const Region& region, int level, int slice, const uint8_t* blocks, int bytesPerRow);
    bool Upload(const Region& region, int level, int slice, const void* bytes, int bytesPerRow);

    const std::shared_ptr<Device> m_Device;
    const TextureDescriptor m_Descriptor;
    const PixelFormatInfo& m_Format;
    unsigned m_Name = 0; // GL texture, or renderbuffer if multisampled
};
} // namespace Mtl
