/*
 * Times work on pixels: copying, converting between formats, flipping, making mip levels, scaling
 * and decoding compressed blocks. The images come from MakeImage and are made before the loops, so
 * filling them isn't measured.
 */
#include "Runtime/Images/Codecs/ImageDecoder.h"
#include "Runtime/Images/Image.h"
#include "Runtime/Threads/JobScheduler.h"
#include <benchmark/benchmark.h>
#include <cstring>
#include <random>

// All images have one megapixel. Rates count the bytes of the larger format, so that conversions can be compared with
// the plain copy.

namespace {
constexpr int kSize = 1024;

// Fills the image with random bytes as RGBA32 and converts it afterwards. Random bits put straight
// into a floating-point format could be NaN or infinite. The generator has its default seed, so
// every run gets the same pixels.
ImageBuffer MakeImage(TextureFormat format, int width = kSize, int height = kSize) {
    ImageBuffer image(width, height, RGBA32);
    std::mt19937 random;
    for (int i = 0; i < image.rowBytes * height; ++i) image.pixels[i] = uint8_t(random());
    image.ReformatImage(width, height, format);
    return image;
}

void Copy(benchmark::State& state) {
    ImageBuffer source = MakeImage(RGBA32), destination = MakeImage(RGBA32);
    for (auto _ : state) {
        memcpy(destination.pixels, source.pixels, kSize * kSize * 4);
        benchmark::ClobberMemory();
    }
    state.SetBytesProcessed(state.iterations() * kSize * kSize * 4);
}
BENCHMARK(Copy);

void Convert(benchmark::State& state, TextureFormat from, TextureFormat to) {
    ImageBuffer source = MakeImage(from), destination = MakeImage(to);
    for (auto _ : state) {
        destination.BlitImage(source);
        benchmark::ClobberMemory();
    }
    // From RGB24 to RGBA32 this counts the four bytes of a destination pixel, not the three that
    // are read.
    state.SetBytesProcessed(state.iterations() * kSize * std::max(source.rowBytes, destination.rowBytes));
}
BENCHMARK_CAPTURE(Convert, ARGB32_RGBA32, ARGB32, RGBA32);
BENCHMARK_CAPTURE(Convert, RGB24_RGBA32, RGB24, RGBA32);
BENCHMARK_CAPTURE(Convert, RGBA32_RGB24, RGBA32, RGB24);
BENCHMARK_CAPTURE(Convert, Alpha8_RGBA32, Alpha8, RGBA32);
BENCHMARK_CAPTURE(Convert, RGBA32_RGB565, RGBA32, RGB565);
BENCHMARK_CAPTURE(Convert, ARGB4444_RGBA32, ARGB4444, RGBA32);
BENCHMARK_CAPTURE(Convert, RGB24_RGB565, RGB24, RGB565);
BENCHMARK_CAPTURE(Convert, RGBA32_ARGBFloat, RGBA32, ARGBFloat);
BENCHMARK_CAPTURE(Convert, RGBAHalf_RGBA32, RGBAHalf, RGBA32);

void Flip(benchmark::State& state) {
    ImageBuffer image = MakeImage(RGBA32);
    for (auto _ : state) image.FlipVertically();
    state.SetBytesProcessed(state.iterations() * kSize * kSize * 4);
}
BENCHMARK(Flip);

void MipMaps(benchmark::State& state, TextureFormat format) {
    // Each level has a quarter of the pixels of the one before, so all of them together stay below
    // 4/3 of the first. The 1,536 rows are more than the 1,366 this needs.
    ImageBuffer image = MakeImage(format, kSize, kSize * 3 / 2); // with room for the mip levels
    for (auto _ : state) CreateMipMaps(image.pixels, kSize, kSize, 1, format);
}
BENCHMARK_CAPTURE(MipMaps, RGBA32, RGBA32);
BENCHMARK_CAPTURE(MipMaps, RGB24, RGB24);
BENCHMARK_CAPTURE(MipMaps, RGB565, RGB565);
BENCHMARK_CAPTURE(MipMaps, RGBA4444, RGBA4444);

void Scale(benchmark::State& state, BlitMode mode) {
    // 700 to 1,024 isn't a whole ratio, so the sampling positions fall differently within the
    // source pixels along a row.
    ImageBuffer source = MakeImage(RGBA32, 700, 700), destination = MakeImage(RGBA32);
    for (auto _ : state) destination.BlitImage(source, mode);
}
BENCHMARK_CAPTURE(Scale, Nearest, kBlitNearest);
BENCHMARK_CAPTURE(Scale, Bilinear, kBlitBilinear);

/// On one processor, or on all of them.
void Decode(benchmark::State& state, TextureFormat format) {
    // Without a scheduler, the decoding stays on the calling thread.
    if (state.range(0)) CreateJobScheduler();
    // Alpha8 serves as a store of random bytes, one per pixel. That is exactly what DXT5 and
    // ETC2_RGBA8 take, while DXT1, at half a byte per pixel, needs only the first half.
    ImageBuffer pixels = MakeImage(RGBA32), blocks = MakeImage(Alpha8);
    for (auto _ : state) DecompressImage(format, kSize, kSize, blocks.pixels, kSize, kSize, pixels.pixels);
    DestroyJobScheduler();
}
// Real time, as the CPU time of the main thread would leave out what the workers do.
#define DECODE(format) BENCHMARK_CAPTURE(Decode, format, format)->ArgName("all")->Arg(0)->Arg(1)->UseRealTime()
DECODE(PVRTC_RGB2);
DECODE(PVRTC_RGBA4);
DECODE(ETC2_RGB);
DECODE(ETC2_RGBA8);
DECODE(DXT1);
DECODE(DXT5);
} // namespace
