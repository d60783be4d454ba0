#include "Runtime/Images/Codecs/ETC2Block.h"
#include <algorithm>

namespace {
/// The eight bytes of a block as one big-endian number, whose bits are numbered as in the format's description.
struct Bits {
    uint64_t value = 0;

    explicit Bits(const uint8_t* block) {
        for (int i = 0; i < 8; ++i) value = value << 8 | block[i];
    }
    int Get(int lowest, int count) const { return int(value >> lowest & ((1u << count) - 1)); }
    int GetSigned(int lowest, int count) const { return (Get(lowest, count) ^ 1 << (count - 1)) - (1 << (count - 1)); }
};

struct Color {
    int r, g, b;

    Color operator+(int light) const { return {r + light, g + light, b + light}; }
    operator ColorRGBA32() const {
        auto clamp = [](int c) { return uint8_t(std::clamp(c, 0, 255)); };
        return {clamp(r), clamp(g), clamp(b), 255};
    }
};

int Widen4(int c) { return c * 17; }
int Widen5(int c) { return c << 3 | c >> 2; }
int Widen6(int c) { return c << 2 | c >> 4; }
int Widen7(int c) { return c << 1 | c >> 6; }

/// ETC numbers the pixels of a block column after column.
ColorRGBA32& GetPixel(ColorRGBA32* pixels, int number) { return pixels[number % 4 * 4 + number / 4]; }

using Palette = ColorRGBA32[4];

/// Writes all pixels by their 2-bit indices. Pixels whose bit is set in `secondHalf` use the second palette.
void Paint(Bits bits, const Palette& first, const Palette& second, uint32_t secondHalf, ColorRGBA32* pixels) {
    for (int i = 0; i < 16; ++i) {
        int index = bits.Get(16 + i, 1) << 1 | bits.Get(i, 1);
        GetPixel(pixels, i) = (secondHalf >> i & 1 ? second : first)[index];
    }
}

/// The individual and differential modes: each half of the block has a base colour and four shades of it. In a block
/// that may be transparent, two of the shades are replaced by the base colour and by transparent black.
void DecodeHalves(Bits bits, const Color (&colors)[2], bool isOpaque, ColorRGBA32* pixels) {
    static constexpr int kShades[8][2] = {{2, 8}, {5, 17}, {9, 29}, {13, 42}, {18, 60}, {24, 80}, {33, 106}, {47, 183}};
    Palette palettes[2];
    for (int i = 0; i < 2; ++i) {
        auto [little, much] = kShades[bits.Get(37 - 3 * i, 3)];
        Color color = colors[i];
        palettes[i][0] = isOpaque ? color + little : color;
        palettes[i][1] = color + much;
        palettes[i][2] = isOpaque ? color + -little : ColorRGBA32{};
        palettes[i][3] = color + -much;
    }
    bool isBelow = bits.Get(32, 1); // whether the second half lies below the first, not to its right
    Paint(bits, palettes[0], palettes[1], isBelow ? 0xCCCC : 0xFF00, pixels);
}

constexpr int kDistances[8] = {3, 6, 11, 16, 23, 32, 41, 64};

/// The T mode: one colour alone, and another in three shades.
void DecodeT(Bits bits, bool isOpaque, ColorRGBA32* pixels) {
    Color alone = {Widen4(bits.Get(59, 2) << 2 | bits.Get(56, 2)), Widen4(bits.Get(52, 4)), Widen4(bits.Get(48, 4))};
    Color shaded = {Widen4(bits.Get(44, 4)), Widen4(bits.Get(40, 4)), Widen4(bits.Get(36, 4))};
    int distance = kDistances[bits.Get(34, 2) << 1 | bits.Get(32, 1)];
    Palette palette = {alone, shaded + distance, isOpaque ? shaded : ColorRGBA32{}, shaded + -distance};
    Paint(bits, palette, palette, 0, pixels);
}

/// The H mode: two colours in two shades each. The order of the colours encodes the lowest bit of the distance.
void DecodeH(Bits bits, bool isOpaque, ColorRGBA32* pixels) {
    int r1 = bits.Get(59, 4), g1 = bits.Get(56, 3) << 1 | bits.Get(52, 1), b1 = bits.Get(51, 1) << 3 | bits.Get(47, 3);
    int r2 = bits.Get(43, 4), g2 = bits.Get(39, 4), b2 = bits.Get(35, 4);
    bool isOrdered = (r1 << 8 | g1 << 4 | b1) >= (r2 << 8 | g2 << 4 | b2);
    int distance = kDistances[bits.Get(34, 1) << 2 | bits.Get(32, 1) << 1 | isOrdered];
    Color first = {Widen4(r1), Widen4(g1), Widen4(b1)}, second = {Widen4(r2), Widen4(g2), Widen4(b2)};
    Palette palette = {first + distance, first + -distance, isOpaque ? second + distance : ColorRGBA32{},
                       second + -distance};
    Paint(bits, palette, palette, 0, pixels);
}

/// The planar mode: a linear gradient, defined by the colours of three corners.
void DecodePlanar(Bits bits, ColorRGBA32* pixels) {
    Color origin = {Widen6(bits.Get(57, 6)), Widen7(bits.Get(56, 1) << 6 | bits.Get(49, 6)),
                    Widen6(bits.Get(48, 1) << 5 | bits.Get(43, 2) << 3 | bits.Get(39, 3))};
    Color right = {Widen6(bits.Get(34, 5) << 1 | bits.Get(32, 1)), Widen7(bits.Get(25, 7)), Widen6(bits.Get(19, 6))};
    Color below = {Widen6(bits.Get(13, 6)), Widen7(bits.Get(6, 7)), Widen6(bits.Get(0, 6))};
    for (int i = 0; i < 16; ++i) {
        auto slope = [x = i % 4, y = i / 4](int o, int h, int v) {
            return (x * (h - o) + y * (v - o) + 4 * o + 2) >> 2;
        };
        pixels[i] = Color{slope(origin.r, right.r, below.r), slope(origin.g, right.g, below.g),
                          slope(origin.b, right.b, below.b)};
    }
}

void DecodeColors(Bits bits, bool mayBeTransparent, ColorRGBA32* pixels) {
    // Set in the differential mode. In a format with transparency, which always uses that mode, it marks opaque blocks.
    bool flag = bits.Get(33, 1);
    bool isOpaque = !mayBeTransparent || flag;
    if (!mayBeTransparent && !flag) {
        Color halves[2];
        for (int i = 0; i < 2; ++i)
            halves[i] = {Widen4(bits.Get(60 - 4 * i, 4)), Widen4(bits.Get(52 - 4 * i, 4)),
                         Widen4(bits.Get(44 - 4 * i, 4))};
        return DecodeHalves(bits, halves, true, pixels);
    }

    int r = bits.Get(59, 5), g = bits.Get(51, 5), b = bits.Get(43, 5);
    int r2 = r + bits.GetSigned(56, 3), g2 = g + bits.GetSigned(48, 3), b2 = b + bits.GetSigned(40, 3);
    auto isColor = [](int c) { return c >= 0 && c < 32; };
    // A sum out of range selects one of the other modes.
    if (!isColor(r2)) return DecodeT(bits, isOpaque, pixels);
    if (!isColor(g2)) return DecodeH(bits, isOpaque, pixels);
    if (!isColor(b2)) return DecodePlanar(bits, pixels); // always opaque
    DecodeHalves(bits, {{Widen5(r), Widen5(g), Widen5(b)}, {Widen5(r2), Widen5(g2), Widen5(b2)}}, isOpaque, pixels);
}

void DecodeAlpha(Bits bits, ColorRGBA32* pixels) {
    static constexpr int8_t kModifiers[16][8] = {
        {-3, -6, -9, -15, 2, 5, 8, 14}, {-3, -7, -10, -13, 2, 6, 9, 12}, {-2, -5, -8, -13, 1, 4, 7, 12},
        {-2, -4, -6, -13, 1, 3, 5, 12}, {-3, -6, -8, -12, 2, 5, 7, 11},  {-3, -7, -9, -11, 2, 6, 8, 10},
        {-4, -7, -8, -11, 3, 6, 7, 10}, {-3, -5, -8, -11, 2, 4, 7, 10},  {-2, -6, -8, -10, 1, 5, 7, 9},
        {-2, -5, -8, -10, 1, 4, 7, 9},  {-2, -4, -8, -10, 1, 3, 7, 9},   {-2, -5, -7, -10, 1, 4, 6, 9},
        {-3, -4, -7, -10, 2, 3, 6, 9},  {-1, -2, -3, -10, 0, 1, 2, 9},   {-4, -6, -8, -9, 3, 5, 7, 8},
        {-3, -5, -7, -9, 2, 4, 6, 8},
    };
    uint8_t alphas[8];
    for (int i = 0; i < 8; ++i)
        alphas[i] = uint8_t(std::clamp(bits.Get(56, 8) + kModifiers[bits.Get(48, 4)][i] * bits.Get(52, 4), 0, 255));
    for (int i = 0; i < 16; ++i) GetPixel(pixels, i).a = alphas[bits.Get(45 - 3 * i, 3)];
}
} // namespace

void DecodeETC2Block(TextureFormat format, const uint8_t* block, ColorRGBA32* pixels) {
    bool hasAlpha = format == ETC2_RGBA8;
    DecodeColors(Bits(block + 8 * hasAlpha), format == ETC2_RGBA1, pixels);
    if (hasAlpha) DecodeAlpha(Bits(block), pixels);
}
