#include "Runtime/Sprites/Outline/CornerGrid.h"
#include <cassert>

static constexpr uint8_t kFar = 255; // distances saturate here

/// The two-pass distance transform. Solid pixels come in as 0, the others as kFar.
static void ComputeManhattanDistances(std::span<uint8_t> distances, int width, int height) {
    auto at = [&](int x, int y) -> uint8_t& { return distances[size_t(y) * size_t(width) + size_t(x)]; };
    auto relax = [](uint8_t& distance, uint8_t neighbour) {
        if (neighbour < distance) distance = uint8_t(neighbour + 1);
    };
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (y > 0) relax(at(x, y), at(x, y - 1));
            if (x > 0) relax(at(x, y), at(x - 1, y));
        }
    }
    for (int y = height - 1; y >= 0; --y) {
        for (int x = width - 1; x >= 0; --x) {
            if (y + 1 < height) relax(at(x, y), at(x, y + 1));
            if (x + 1 < width) relax(at(x, y), at(x + 1, y));
        }
    }
}

BitGrid BuildCornerGrid(std::span<const ColorRGBA32> pixels, int width, int height, uint32_t alphaTolerance,
                        uint32_t extrude) {
    assert(extrude < kFar && pixels.size() == size_t(width) * size_t(height));
    Vector<uint8_t> distances(pixels.size());
    for (size_t i = 0; i < pixels.size(); ++i) distances[i] = pixels[i].a > alphaTolerance ? 0 : kFar;
    ComputeManhattanDistances(distances, width, height);

    BitGrid corners(width + 1, height + 1);
    const uint8_t* distance = distances.data();
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            if (*distance++ > extrude) continue;
            for (GridPoint corner : {GridPoint{x, y}, {x + 1, y}, {x, y + 1}, {x + 1, y + 1}}) corners.Set(corner);
        }
    }
    return corners;
}
