#pragma once
#include "Runtime/Images/TextureFormat.h"
#include <cstddef>

/// The places of the channels in a pixel, which is read as one little-endian number.
struct PixelLayout {
    enum Component : uint8_t { kInteger, kHalf, kFloat };

    int bytesPerPixel = 0;
    /// Bit masks; 0 for absent channels. In layouts of halves and floats, the mask has bit n set if the channel is the
    /// pixel's element n.
    uint32_t red = 0, green = 0, blue = 0, alpha = 0;
    Component component = kInteger;
    bool isGrey = false; // the blue channel stands for all three colours

    bool operator==(const PixelLayout&) const = default;
};

/// The layout has no channels and no bytes for formats that can't be converted: compressed ones and LuminanceAlpha16.
const PixelLayout& GetPixelLayout(TextureFormat format);

/// Common pixel formats of graphics devices, named from the highest bits to the lowest.
namespace DeviceLayouts {
inline constexpr PixelLayout R3G3B2 = {1, 0xE0, 0x1C, 0x03, 0};
inline constexpr PixelLayout R5G6B5 = {2, 0xF800, 0x07E0, 0x001F, 0};
inline constexpr PixelLayout R8G8B8 = {3, 0xFF0000, 0xFF00, 0xFF, 0};
inline constexpr PixelLayout A1R5G5B5 = {2, 0x7C00, 0x03E0, 0x001F, 0x8000};
inline constexpr PixelLayout A4R4G4B4 = {2, 0x0F00, 0x00F0, 0x000F, 0xF000};
inline constexpr PixelLayout A8R8G8B8 = {4, 0xFF0000, 0xFF00, 0xFF, 0xFF000000};
} // namespace DeviceLayouts

/// Whether a layout is one of DeviceLayouts. Conversions between two of these widen alpha by repeating its bits, so
/// that opaque stays opaque. All other widening fills with zeros.
bool IsDeviceLayout(const PixelLayout& layout);
