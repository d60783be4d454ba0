#include "Runtime/Images/Blit/PixelBlitFloat.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Images/Blit/PixelConverter.h"
#include "Runtime/Images/Blit/PixelScaler.h"
#include "Runtime/Images/HalfFloat.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Simd.h"
#include <algorithm>
#include <bit>
#include <cstring>
#include <functional>
#include <span>

using DeviceLayouts::A8R8G8B8;

namespace {
constexpr int kStripLength = 64; // how many pixels are converted at a time

/// Calls f for each channel of the layout, with its offset in a pixel and the member of ColorRGBAf for it.
template <class Element> void ForEachElement(const PixelLayout& layout, auto f) {
    auto visit = [&](uint32_t mask, float ColorRGBAf::*channel) {
        if (mask) f(size_t(std::countr_zero(mask)) * sizeof(Element), channel);
    };
    visit(layout.red, &ColorRGBAf::r);
    visit(layout.green, &ColorRGBAf::g);
    visit(layout.blue, &ColorRGBAf::b);
    visit(layout.alpha, &ColorRGBAf::a);
}

template <class Element>
void ReadElements(const PixelLayout& layout, const uint8_t* from, std::span<ColorRGBAf> colors, auto toFloat) {
    std::ranges::fill(colors, ColorRGBAf{1, 1, 1, 1});
    ForEachElement<Element>(layout, [&](size_t offset, float ColorRGBAf::*channel) {
        const uint8_t* at = from + offset;
        for (ColorRGBAf& color : colors) {
            Element element;
            memcpy(&element, at, sizeof element);
            color.*channel = toFloat(element);
            at += layout.bytesPerPixel;
        }
    });
    if (layout.isGrey)
        for (ColorRGBAf& color : colors) color.r = color.g = color.b;
}

template <class Element>
void WriteElements(const PixelLayout& layout, uint8_t* to, std::span<const ColorRGBAf> colors, auto fromFloat) {
    ForEachElement<Element>(layout, [&](size_t offset, float ColorRGBAf::*channel) {
        uint8_t* at = to + offset;
        for (const ColorRGBAf& color : colors) {
            Element element = fromFloat(color.*channel);
            memcpy(at, &element, sizeof element);
            at += layout.bytesPerPixel;
        }
    });
}

/// Converts pixels through floating-point colours. Layouts of integers are converted to or from A8R8G8B8 on the way.
class ColorConverter {
public:
    ColorConverter(const PixelLayout& to, const PixelLayout& from)
        : m_To(to),
          m_From(from),
          m_Bytes(to.component == PixelLayout::kInteger ? to : A8R8G8B8,
                  from.component == PixelLayout::kInteger ? from : A8R8G8B8) {}

    void ConvertStrip(uint8_t* to, const uint8_t* from, int count) const {
        ColorRGBAf strip[kStripLength];
        std::span colors(strip, size_t(count));
        Read(from, colors);
        if (m_To.isGrey && !m_From.isGrey)
            for (ColorRGBAf& color : colors) color.b = color.r * 0.299f + (color.g * 0.587f + color.b * 0.114f);
        Write(to, colors);
    }

private:
    void Read(const uint8_t* from, std::span<ColorRGBAf> colors) const {
        if (m_From.component == PixelLayout::kHalf)
            return ReadElements<uint16_t>(m_From, from, colors, [](uint16_t half) { return HalfToFloat(half); });
        if (m_From.component == PixelLayout::kFloat) return ReadElements<float>(m_From, from, colors, std::identity());
        ColorRGBA32 bytes[kStripLength];
        m_Bytes.ConvertRow(&bytes->r, from, int(colors.size()));
        for (size_t i = 0; i < colors.size(); ++i) {
            std::swap(bytes[i].r, bytes[i].b);
            colors[i] = bytes[i].ToColorRGBAf();
        }
    }
    void Write(uint8_t* to, std::span<const ColorRGBAf> colors) const {
        if (m_To.component == PixelLayout::kHalf)
            return WriteElements<uint16_t>(m_To, to, colors, [](float value) { return FloatToHalf(value); });
        if (m_To.component == PixelLayout::kFloat) return WriteElements<float>(m_To, to, colors, std::identity());
        ColorRGBA32 bytes[kStripLength];
        for (size_t i = 0; i < colors.size(); ++i) {
            bytes[i] = ColorRGBA32::FromColorRGBAf(colors[i]);
            std::swap(bytes[i].r, bytes[i].b);
        }
        m_Bytes.ConvertRow(to, &bytes->r, int(colors.size()));
    }

    PixelLayout m_To, m_From;
    PixelConverter m_Bytes;
};

void ConvertThroughFloats(const BlitSurface& to, const BlitSurface& from) {
    ColorConverter converter(to.layout, from.layout);
    int width = std::min(to.width, from.width), height = std::min(to.height, from.height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; x += kStripLength)
            converter.ConvertStrip(to.GetPixel(x, y), from.GetPixel(x, y), std::min(kStripLength, width - x));
}

/// Scales images with four floats per pixel.
void ScaleFloatsBilinear(const BlitSurface& to, const BlitSurface& from) {
    using namespace Simd;
    PixelSteps columns = PixelSteps::Bilinear(from.width, to.width),
               rows = PixelSteps::Bilinear(from.height, to.height);
    for (int i = 0; i < to.height; ++i) {
        int64_t y = rows.Get(i);
        int row = int(y >> 16), nextRow = std::min(row + 1, from.height - 1);
        float down = float(y & 0xFFFF) * 0x1p-16f;
        for (int j = 0; j < to.width; ++j) {
            int64_t x = columns.Get(j);
            int left = int(x >> 16), right = std::min(left + 1, from.width - 1);
            float across = float(x & 0xFFFF) * 0x1p-16f;
            auto mix = [&](int atRow) {
                return Load(from.GetPixel(left, atRow)) * (1 - across) + Load(from.GetPixel(right, atRow)) * across;
            };
            Store(to.GetPixel(j, i), mix(row) * (1 - down) + mix(nextRow) * down);
        }
    }
}

/// A temporary image.
struct ScratchImage {
    TempVector<uint8_t> pixels;
    BlitSurface surface;

    ScratchImage(int width, int height, const PixelLayout& layout)
        : pixels(size_t(width) * size_t(height) * size_t(layout.bytesPerPixel)),
          surface{width, height, width * layout.bytesPerPixel, layout, pixels.data()} {}
};
} // namespace

void BlitFloat(const BlitSurface& to, const BlitSurface& from, bool scale) {
    if (!scale) return ConvertThroughFloats(to, from);

    bool fromIntegers = from.layout.component == PixelLayout::kInteger,
         toIntegers = to.layout.component == PixelLayout::kInteger;
    const PixelLayout &wanted = toIntegers ? from.layout : to.layout, &given = fromIntegers ? to.layout : from.layout;
    if (!(wanted == given))
        return ReportError("Bilinear floating-point blitter is not supported for different pixel formats");
    if (wanted.component != PixelLayout::kFloat || wanted.bytesPerPixel != 16)
        return ReportError("Bilinear floating-point blitter is only supported for RGBA float formats");

    if (fromIntegers) {
        ScratchImage floats(from.width, from.height, wanted);
        ConvertThroughFloats(floats.surface, from);
        ScaleFloatsBilinear(to, floats.surface);
    } else if (toIntegers) {
        ScratchImage floats(to.width, to.height, wanted);
        ScaleFloatsBilinear(floats.surface, from);
        ConvertThroughFloats(to, floats.surface);
    } else {
        ScaleFloatsBilinear(to, from);
    }
}
