#pragma once
#include "Runtime/Images/Blit/PixelLayout.h"

/// The positions in the source that the pixels of a scaled row or column are taken from, in units of 1/65536 pixel.
struct PixelSteps {
    int64_t start, step;

    static PixelSteps Nearest(int sourceSize, int size);
    /// Smaller images sample at the centres of their pixels. Larger ones keep the source's first and last pixel.
    static PixelSteps Bilinear(int sourceSize, int size);

    int64_t Get(int i) const { return start + i * step; }
};

/// Copies the pixel nearest to each position.
void SampleRow(uint8_t* destination, const uint8_t* source, int bytesPerPixel, int count, PixelSteps x);

/// Bilinear filtering for layouts of integers. Each interpolation is rounded down to the layout's precision.
class BilinearScaler {
public:
    explicit BilinearScaler(const PixelLayout& layout);

    /// Scales one row. `y` is its place between the two source rows, from 0 to 65535.
    void ScaleRow(uint8_t* destination, int count, PixelSteps x, const uint8_t* row, const uint8_t* nextRow,
                  int sourceWidth, int y) const;

private:
    struct Channel {
        uint32_t mask; // of the value, after it was shifted right by `low`
        int low;       // number of the channel's lowest bit
        int widen;     // how many bits the value is shifted left to have eight, while it is interpolated
    };

    template <int bytes> void ScaleRow(uint8_t* destination, int count, PixelSteps x, const uint8_t* row,
                                       const uint8_t* nextRow, int sourceWidth, int y) const;
    uint32_t MixPixels(const uint32_t (&pixels)[4], int x, int y) const;

    int m_BytesPerPixel;
    int m_ChannelCount = 0;
    Channel m_Channels[4];
    uint32_t m_LowestBits = 0;     // the lowest bit of each channel
    uint32_t m_Kept = 0;           // bits that aren't interpolated, but copied from the top left pixel
    int m_Weights = 0xFFFF;        // mask for the bits of a position's fraction that are used as the weight
    bool m_HasByteChannels = true; // every channel is a whole byte
    bool m_CanHalve;               // HalveRow gives the same result
};
