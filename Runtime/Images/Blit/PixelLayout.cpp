#include "Runtime/Images/Blit/PixelLayout.h"
#include <array>

const PixelLayout& GetPixelLayout(TextureFormat format) {
    using namespace DeviceLayouts;
    static constexpr auto kLayouts = [] {
        std::array<PixelLayout, RGBAHalf + 1> layouts;
        layouts[Alpha8] = {.bytesPerPixel = 1, .alpha = 0xFF, .isGrey = true};
        layouts[ARGB4444] = A4R4G4B4;
        layouts[RGB24] = {3, 0xFF, 0xFF00, 0xFF0000, 0};
        layouts[RGBA32] = {4, 0xFF, 0xFF00, 0xFF0000, 0xFF000000};
        layouts[ARGB32] = {4, 0xFF00, 0xFF0000, 0xFF000000, 0xFF};
        layouts[ARGBFloat] = {16, 1 << 1, 1 << 2, 1 << 3, 1 << 0, PixelLayout::kFloat};
        layouts[RGB565] = R5G6B5;
        layouts[BGR24] = R8G8B8;
        layouts[RGBA4444] = {2, 0xF000, 0x0F00, 0x00F0, 0x000F};
        layouts[BGRA32] = A8R8G8B8;
        layouts[RGBAHalf] = {8, 1 << 0, 1 << 1, 1 << 2, 1 << 3, PixelLayout::kHalf};
        return layouts;
    }();
    return kLayouts[size_t(format) < kLayouts.size() ? size_t(format) : 0];
}

bool IsDeviceLayout(const PixelLayout& layout) {
    using namespace DeviceLayouts;
    for (const PixelLayout& known : {R3G3B2, R5G6B5, R8G8B8, A1R5G5B5, A4R4G4B4, A8R8G8B8})
        if (layout == known) return true;
    return false;
}
