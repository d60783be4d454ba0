#include "Runtime/Math/PerlinNoise.h"
#include "Runtime/Math/FloatToInt.h"
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>

static constexpr std::array<uint8_t, 256> kPermutation = {
    151, 160, 137, 91,  90,  15,  131, 13,  201, 95,  96,  53,  194, 233, 7,   225, 140, 36,  103, 30,  69,  142,
    8,   99,  37,  240, 21,  10,  23,  190, 6,   148, 247, 120, 234, 75,  0,   26,  197, 62,  94,  252, 219, 203,
    117, 35,  11,  32,  57,  177, 33,  88,  237, 149, 56,  87,  174, 20,  125, 136, 171, 168, 68,  175, 74,  165,
    71,  134, 139, 48,  27,  166, 77,  146, 158, 231, 83,  111, 229, 122, 60,  211, 133, 230, 220, 105, 92,  41,
    55,  46,  245, 40,  244, 102, 143, 54,  65,  25,  63,  161, 1,   216, 80,  73,  209, 76,  132, 187, 208, 89,
    18,  169, 200, 196, 135, 130, 116, 188, 159, 86,  164, 100, 109, 198, 173, 186, 3,   64,  52,  217, 226, 250,
    124, 123, 5,   202, 38,  147, 118, 126, 255, 82,  85,  212, 207, 206, 59,  227, 47,  16,  58,  17,  182, 189,
    28,  42,  223, 183, 170, 213, 119, 248, 152, 2,   44,  154, 163, 70,  221, 153, 101, 155, 167, 43,  172, 9,
    129, 22,  39,  253, 19,  98,  108, 110, 79,  113, 224, 232, 178, 185, 112, 104, 218, 246, 97,  228, 251, 34,
    242, 193, 238, 210, 144, 12,  191, 179, 162, 241, 81,  51,  145, 235, 249, 14,  239, 107, 49,  192, 214, 31,
    181, 199, 106, 157, 184, 84,  204, 176, 115, 121, 50,  45,  127, 4,   150, 254, 138, 236, 205, 93,  222, 114,
    67,  29,  24,  72,  243, 141, 128, 195, 78,  66,  215, 61,  156, 180};
static_assert(std::ranges::all_of(kPermutation, [](uint8_t n) { return std::ranges::count(kPermutation, n) == 1; }));

static uint32_t Permute(uint32_t index) { return kPermutation[index % kPermutation.size()]; }
static float Fade(float t) { return t * t * t * (t * (6 * t - 15) + 10); }
static float Mix(float a, float b, float t) { return a + t * (b - a); }

/// The dot product of the offset with the gradient that the lattice point hashes to.
static float Gradient(uint32_t cellX, uint32_t cellY, float dx, float dy) {
    const uint32_t hash = Permute(Permute(Permute(cellX) + cellY)) % 16;
    const float a = hash < 8 ? dx : dy;
    const float b = hash < 4 ? dy : hash == 12 || hash == 14 ? dx : 0;
    return (hash & 1 ? -a : a) + (hash & 2 ? -b : b);
}

float PerlinNoise2D(float x, float y) {
    x = std::abs(x);
    y = std::abs(y);
    const uint32_t cellX = uint32_t(FloatToInt(x)), cellY = uint32_t(FloatToInt(y));
    // In double precision, since a float can't hold the largest cell index. Coordinates beyond it stay at its far end.
    const float dx = std::min(float(double(x) - cellX), 1.f), dy = std::min(float(double(y) - cellY), 1.f);
    const float u = Fade(dx), v = Fade(dy);
    const float low = Mix(Gradient(cellX, cellY, dx, dy), Gradient(cellX + 1, cellY, dx - 1, dy), u);
    const float high = Mix(Gradient(cellX, cellY + 1, dx, dy - 1), Gradient(cellX + 1, cellY + 1, dx - 1, dy - 1), u);
    return Mix(low, high, v);
}
