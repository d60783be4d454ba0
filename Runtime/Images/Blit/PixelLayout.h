#pragma once
#include "Runtime/Images/TextureFormat.h"
#include <cstddef>

/// Where the channels lie in a pixel that is read as one little-endian number. A conversion between two layouts needs
/// to know nothing else.
struct PixelLayout {
    enum Component : uint8_t { kInteger, kHalf, kFloat };

    int bytesPerPixel = 0;
    /// Masks. In layouts of halves and floats, bit n is set when the channel is element n of the pixel.
    uint32_t red = 0, green = 0, blue = 0, alpha = 0;
    Component component = kInteger;
    bool isGrey = false; // one channel for all three colours, kept as blue

    bool operator==(const PixelLayout&) const = default;
};

/// Empty for the formats that nothing here can read or write: the compressed ones and LuminanceAlpha16.
const PixelLayout& GetPixelLayout(TextureFormat format);

/// The layouts that graphics devices know by name, with the highest bits first.
namespace DeviceLayouts {
inline constexpr PixelLayout R3G3B2 = {1, 0xE0, 0x1C, 0x03, 0};
inline constexpr PixelLayout R5G6B5 = {2, 0xF800, 0x07E0, 0x001F, 0};
inline constexpr PixelLayout R8G8B8 = {3, 0xFF0000, 0xFF00, 0xFF, 0};
inline constexpr PixelLayout A1R5G5B5 = {2, 0x7C00, 0x03E0, 0x001F, 0x8000};
inline constexpr PixelLayout A4R4G4B4 = {2, 0x0F00, 0x00F0, 0x000F, 0xF000};
inline constexpr PixelLayout A8R8G8B8 = {4, 0xFF0000, 0xFF00, 0xFF, 0xFF000000};
} // namespace DeviceLayouts

/// Conversions between two of them repeat the bits of a short alpha, so that opaque stays opaque. All other widening
/// fills with zeros.
bool IsDeviceLayout(const PixelLayout& layout);
