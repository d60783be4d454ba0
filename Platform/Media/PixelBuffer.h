#pragma once
#include <cstdint>
#include <memory>
#include <vector>

namespace Media {
/// A video frame in memory: blue, green, red and alpha bytes, the top row first.
struct PixelBuffer {
    static constexpr int kBytesPerPixel = 4;
    static constexpr size_t kRowAlignment = 64; // in bytes; decoders write whole vector registers
    PixelBuffer(int width, int height)
        : width(width),
          height(height),
          bytesPerRow((size_t(width) * kBytesPerPixel + kRowAlignment - 1) / kRowAlignment * kRowAlignment),
          bytes(bytesPerRow * size_t(height) + kRowAlignment) {}

    uint8_t* GetRow(int row) { return bytes.data() + size_t(row) * bytesPerRow; }
    const uint8_t* GetRow(int row) const { return bytes.data() + size_t(row) * bytesPerRow; }

    const int width, height;
    const size_t bytesPerRow;
    std::vector<uint8_t> bytes;
};

struct SampleBuffer {
    std::shared_ptr<PixelBuffer> image; // null at the end of a track
    double presentationTime = 0;        // seconds
};
} // namespace Media
