#include "Runtime/Textures/PixelScaler.h"
#include <algorithm>
#include <bit>
#include <cstring>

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
    uint32_t pixel = 0;
    memcpy(&pixel, from, bytes);
    return pixel;
}

/// Calls f with the number as a constant, so that it copies pixels in registers.
void WithPixelSize(int bytesPerPixel, auto f) {
    switch (bytesPerPixel) {
    case 1: return f.template operator()<1>();
    case 2: return f.template operator()<2>();
    case 3: return f.template operator()<3>();
    case 4: return f.template operator()<4>();
    }
}

/// Of all four bytes, rounded down.
uint32_t AverageBytes(uint32_t a, uint32_t b) { return (a & b) + ((a ^ b) >> 1 & 0x7F7F7F7F); }

/// Half as wide, out of two rows. Most scaling is this, for mip maps.
template <int bytes> void HalveRow(uint8_t* to, int count, const uint8_t* row, const uint8_t* nextRow) {
    for (int i = 0; i < count; ++i, to += bytes, row += 2 * bytes, nextRow += 2 * bytes) {
        uint32_t top = AverageBytes(ReadPixel<bytes>(row), ReadPixel<bytes>(row + bytes));
        uint32_t bottom = AverageBytes(ReadPixel<bytes>(nextRow), ReadPixel<bytes>(nextRow + bytes));
        uint32_t pixel = AverageBytes(top, bottom);
        memcpy(to, &pixel, bytes);
    }
}
} // namespace

void SampleRow(uint8_t* to, const uint8_t* source, int bytesPerPixel, int count, PixelSteps x) {
    WithPixelSize(bytesPerPixel, [&]<int bytes> {
        for (int i = 0; i < count; ++i, to += bytes, x.start += x.step)
            memcpy(to, source + (x.start >> 16) * bytes, bytes);
    });
}

BilinearScaler::BilinearScaler(const PixelLayout& layout) : m_BytesPerPixel(layout.bytesPerPixel) {
    bool isDeviceLayout = IsDeviceLayout(layout) && layout.bytesPerPixel > 1;
    if (isDeviceLayout) // weights have as many bits as most channels
        m_Weights = layout.bytesPerPixel > 2 ? 0xFF00 : layout.alpha == 0xF000 ? 0xF000 : 0xF800;
    for (uint32_t mask : {layout.red, layout.green, layout.blue, layout.alpha}) {
        if (!mask) continue;
        int bits = std::popcount(mask), low = std::countr_zero(mask);
        if (isDeviceLayout && bits == 1)
            m_Kept = mask;
        else
            m_Channels[m_ChannelCount++] = {mask >> low, low, isDeviceLayout ? 0 : 8 - bits};
        m_HasByteChannels &= bits == 8 && low % 8 == 0;
    }
}

uint32_t BilinearScaler::Mix(const uint32_t (&pixels)[4], uint32_t x, uint32_t y) const {
    uint32_t mixed = pixels[0] & m_Kept;
    for (int i = 0; i < m_ChannelCount; ++i) {
        const Channel& channel = m_Channels[i];
        auto get = [&](int index) { return (pixels[index] >> channel.low & channel.mask) << channel.widen; };
        auto mix = [](uint32_t a, uint32_t b, uint32_t fraction) {
            return (a * (0x10000 - fraction) + b * fraction) >> 16;
        };
        uint32_t value = mix(mix(get(0), get(1), x), mix(get(2), get(3), x), y);
        mixed |= value >> channel.widen << channel.low;
    }
    return mixed;
}

template <int bytes> void BilinearScaler::ScaleRow(uint8_t* to, int count, PixelSteps x, const uint8_t* row,
                                                   const uint8_t* nextRow, int sourceWidth, uint32_t fraction) const {
    if (m_HasByteChannels && x.step == 0x20000 && fraction == 0x8000) return HalveRow<bytes>(to, count, row, nextRow);
    for (int i = 0; i < count; ++i, to += bytes, x.start += x.step) {
        int64_t left = x.start >> 16, right = std::min<int64_t>(left + 1, sourceWidth - 1);
        uint32_t pixel = Mix({ReadPixel<bytes>(row + left * bytes), ReadPixel<bytes>(row + right * bytes),
                              ReadPixel<bytes>(nextRow + left * bytes), ReadPixel<bytes>(nextRow + right * bytes)},
                             uint32_t(x.start) & m_Weights, fraction & m_Weights);
        memcpy(to, &pixel, bytes);
    }
}

void BilinearScaler::ScaleRow(uint8_t* to, int count, PixelSteps x, const uint8_t* row, const uint8_t* nextRow,
                              int sourceWidth, uint32_t fraction) const {
    WithPixelSize(m_BytesPerPixel,
                  [&]<int bytes> { ScaleRow<bytes>(to, count, x, row, nextRow, sourceWidth, fraction); });
}
