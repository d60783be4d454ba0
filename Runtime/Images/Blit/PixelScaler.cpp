#include "Runtime/Images/Blit/PixelScaler.h"
#include <algorithm>
#include <bit>
#include <cassert>
#include <cstring>
#include <span>

PixelSteps PixelSteps::Nearest(int sourceSize, int size) {
    int64_t step = (int64_t(sourceSize) << 16) / size;
    return {step / 2, step};
}
PixelSteps PixelSteps::Bilinear(int sourceSize, int size) {
    if (size < sourceSize) {
        PixelSteps steps = Nearest(sourceSize, size);
        return {steps.start - 0x8000, steps.step};
    }
    return {0, (int64_t(sourceSize - 1) << 16) / std::max(size - 1, 1)};
}

namespace {
template <int bytes> uint32_t ReadPixel(const uint8_t* from) {
    if constexpr (bytes == 3) return uint32_t(from[0] | from[1] << 8 | from[2] << 16);
    uint32_t pixel = 0;
    memcpy(&pixel, from, bytes);
    return pixel;
}

/// Calls f with the number of bytes as a template argument, so that pixels are copied in registers.
void WithPixelSize(int bytesPerPixel, auto f) {
    switch (bytesPerPixel) {
    case 1: return f.template operator()<1>();
    case 2: return f.template operator()<2>();
    case 3: return f.template operator()<3>();
    case 4: return f.template operator()<4>();
    }
}

/// Averages two by two pixels, as for mip maps, which is the most common scaling. All channels are averaged at once and
/// rounded down: clearing the lowest bit of each channel's difference keeps the shift inside of the channel.
template <int bytes>
void HalveRow(uint8_t* to, int count, const uint8_t* row, const uint8_t* nextRow, uint32_t lowestBits) {
    auto average = [=](uint32_t a, uint32_t b) { return (a & b) + (((a ^ b) & ~lowestBits) >> 1); };
    auto averageTwo = [=](const uint8_t* from) {
        return average(ReadPixel<bytes>(from), ReadPixel<bytes>(from + bytes));
    };
    for (int i = 0; i < count; ++i, to += bytes, row += 2 * bytes, nextRow += 2 * bytes) {
        uint32_t pixel = average(averageTwo(row), averageTwo(nextRow));
        memcpy(to, &pixel, bytes);
    }
}

/// Linear interpolation with a fraction of 65536. Rounds down, also if b is less than a.
int Mix(int a, int b, int fraction) { return a + ((b - a) * fraction >> 16); }
} // namespace

void SampleRow(uint8_t* to, const uint8_t* source, int bytesPerPixel, int count, PixelSteps x) {
    WithPixelSize(bytesPerPixel, [&]<int bytes> {
        for (int i = 0; i < count; ++i, to += bytes, x.start += x.step)
            memcpy(to, source + (x.start >> 16) * bytes, bytes);
    });
}

BilinearScaler::BilinearScaler(const PixelLayout& layout) : m_BytesPerPixel(layout.bytesPerPixel) {
    assert(layout.component == PixelLayout::kInteger);
    bool isDeviceLayout = IsDeviceLayout(layout) && layout.bytesPerPixel > 1;
    if (isDeviceLayout) // weights are as precise as most channels of the layout
        m_Weights = layout.bytesPerPixel > 2 ? 0xFF00 : layout.alpha == 0xF000 ? 0xF000 : 0xF800;
    for (uint32_t mask : {layout.red, layout.green, layout.blue, layout.alpha}) {
        if (!mask) continue;
        int bits = std::popcount(mask), low = std::countr_zero(mask);
        m_LowestBits |= 1u << low;
        m_HasByteChannels &= bits == 8 && low % 8 == 0;
        if (isDeviceLayout && bits == 1)
            m_Kept = mask;
        else
            m_Channels[m_ChannelCount++] = {mask >> low, low, isDeviceLayout ? 0 : 8 - bits};
    }
    m_CanHalve = m_HasByteChannels || (isDeviceLayout && !m_Kept);
}

uint32_t BilinearScaler::MixPixels(const uint32_t (&pixels)[4], int x, int y) const {
    uint32_t mixed = pixels[0] & m_Kept;
    for (const Channel& channel : std::span(m_Channels, size_t(m_ChannelCount))) {
        auto get = [&](int i) { return int((pixels[i] >> channel.low & channel.mask) << channel.widen); };
        int value = Mix(Mix(get(0), get(1), x), Mix(get(2), get(3), x), y);
        mixed |= uint32_t(value) >> channel.widen << channel.low;
    }
    return mixed;
}

template <int bytes> void BilinearScaler::ScaleRow(uint8_t* to, int count, PixelSteps x, const uint8_t* row,
                                                   const uint8_t* nextRow, int sourceWidth, int y) const {
    if (m_CanHalve && x.step == 0x20000 && y == 0x8000) return HalveRow<bytes>(to, count, row, nextRow, m_LowestBits);
    for (int i = 0; i < count; ++i, to += bytes, x.start += x.step) {
        int64_t left = x.start >> 16, right = std::min<int64_t>(left + 1, sourceWidth - 1);
        int across = int(x.start) & m_Weights, down = y & m_Weights;
        const uint8_t* from[4] = {row + left * bytes, row + right * bytes, nextRow + left * bytes,
                                  nextRow + right * bytes};
        if (m_HasByteChannels) {
            for (int byte = 0; byte < bytes; ++byte)
                to[byte] = uint8_t(
                    Mix(Mix(from[0][byte], from[1][byte], across), Mix(from[2][byte], from[3][byte], across), down));
            continue;
        }
        uint32_t pixel = MixPixels({ReadPixel<bytes>(from[0]), ReadPixel<bytes>(from[1]), ReadPixel<bytes>(from[2]),
                                    ReadPixel<bytes>(from[3])},
                                   across, down);
        memcpy(to, &pixel, bytes);
    }
}

void BilinearScaler::ScaleRow(uint8_t* to, int count, PixelSteps x, const uint8_t* row, const uint8_t* nextRow,
                              int sourceWidth, int y) const {
    WithPixelSize(m_BytesPerPixel, [&]<int bytes> { ScaleRow<bytes>(to, count, x, row, nextRow, sourceWidth, y); });
}
