#pragma once
#include "Runtime/Images/Blit/PixelLayout.h"

/// Which pixels of a row or column a scaled image takes, in 1/65536 of a pixel.
struct PixelSteps {
    int64_t start, step;

    static PixelSteps Nearest(int sourceSize, int size);
    /// Smaller images look at the centres of their pixels; larger ones begin and end where the source does.
    static PixelSteps Bilinear(int sourceSize, int size);

    int64_t Get(int i) const { return start + i * step; }
};

/// Copies the nearest pixels.
void SampleRow(uint8_t* destination, const uint8_t* source, int bytesPerPixel, int count, PixelSteps x);

/// Mixes four neighbours into each pixel. Every step cuts off what is below the precision of the layout.
class BilinearScaler {
public:
    explicit BilinearScaler(const PixelLayout& layout); // of integers

    /// `y` is how far the pixels lie between the two rows, as part of 65536.
    void ScaleRow(uint8_t* destination, int count, PixelSteps x, const uint8_t* row, const uint8_t* nextRow,
                  int sourceWidth, int y) const;

private:
    struct Channel {
        uint32_t mask;  // of its value, once that is shifted down
        int low, widen; // its lowest bit, and how many bits it lacks to have eight
    };

    template <int bytes> void ScaleRow(uint8_t* destination, int count, PixelSteps x, const uint8_t* row,
                                       const uint8_t* nextRow, int sourceWidth, int y) const;
    uint32_t MixPixels(const uint32_t (&pixels)[4], int x, int y) const;

    int m_BytesPerPixel;
    int m_ChannelCount = 0;
    Channel m_Channels[4];
    uint32_t m_LowestBits = 0; // of all channels
    uint32_t m_Kept = 0;       // bits that are not mixed but taken from the first of the four pixels
    int m_Weights = 0xFFFF;    // the bits of a position that count
    bool m_HasByteChannels = true;
    bool m_CanHalve;
};
