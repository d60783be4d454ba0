#include "Runtime/Images/Codecs/DXTBlock.h"
#include <cstring>

namespace {
ColorRGBA32 Mix(ColorRGBA32 a, int partsOfA, ColorRGBA32 b, int partsOfB) {
    auto mix = [&](int x, int y) { return uint8_t((x * partsOfA + y * partsOfB) / (partsOfA + partsOfB)); };
    return {mix(a.r, b.r), mix(a.g, b.g), mix(a.b, b.b), 255};
}

void DecodeColors(const uint8_t* block, bool mayBeTransparent, ColorRGBA32* pixels) {
    uint32_t first = uint32_t(block[0] | block[1] << 8), second = uint32_t(block[2] | block[3] << 8), indices;
    memcpy(&indices, block + 4, 4);
    ColorRGBA32 colors[4] = {ExpandRGB565(first), ExpandRGB565(second)};
    if (mayBeTransparent && first <= second) {
        colors[2] = Mix(colors[0], 1, colors[1], 1); // colors[3] stays transparent black
    } else {
        colors[2] = Mix(colors[0], 2, colors[1], 1);
        colors[3] = Mix(colors[0], 1, colors[1], 2);
    }
    for (int i = 0; i < 16; ++i) pixels[i] = colors[indices >> 2 * i & 3];
}

void DecodeSmoothAlpha(const uint8_t* block, ColorRGBA32* pixels) {
    int first = block[0], second = block[1], steps = first > second ? 7 : 5;
    uint8_t alphas[8] = {block[0], block[1], 0, 0, 0, 0, 0, 255};
    for (int i = 1; i < steps; ++i) alphas[i + 1] = uint8_t((first * (steps - i) + second * i) / steps);
    uint64_t indices = 0;
    memcpy(&indices, block + 2, 6);
    for (int i = 0; i < 16; ++i) pixels[i].a = alphas[indices >> 3 * i & 7];
}
} // namespace

void DecodeDXTBlock(TextureFormat format, const uint8_t* block, ColorRGBA32* pixels) {
    if (format == DXT1) return DecodeColors(block, true, pixels);
    DecodeColors(block + 8, false, pixels);
    if (format == DXT5) return DecodeSmoothAlpha(block, pixels);
    for (int i = 0; i < 16; ++i) pixels[i].a = uint8_t((block[i / 2] >> i % 2 * 4 & 15) * 17);
}
