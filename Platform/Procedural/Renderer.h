#pragma once
#include "Platform/Procedural/Graph.h"
#include <memory>

namespace Procedural {

/// A picture that a graph reads: four bytes a pixel, red first.
struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

struct Color {
    float channels[4];
};

/// Scratch memory for all renderers that are used on one thread.
struct RenderContext {
    std::vector<Color> rows;
    std::vector<uint8_t> levels;
};

/// Calculates the outputs of a linked graph. The bytes are no longer needed once it is made.
class Renderer {
public:
    static std::unique_ptr<Renderer> Create(RenderContext& context, std::span<const uint8_t> linked); // null: damaged

    struct InputDesc {
        uint32_t uid = 0, kind = 0;
    };
    bool GetInputDesc(uint32_t index, InputDesc& description) const; // false past the last. Constants are not listed.
    void SetInput(uint32_t index, const float (&values)[4]);
    void SetInput(uint32_t index, std::shared_ptr<const Picture> picture); // null: white

    /// How many mip levels the output wants of an image of this size.
    int GetMipCount(uint32_t output, int width, int height) const;
    static size_t GetImageSize(PixelFormat format, int width, int height, int mipCount);
    /// All levels, one after the other. The sides are powers of two. False when there is no such output, or the bytes
    /// are not as many as the image has.
    bool Render(uint32_t output, int width, int height, int mipCount, std::span<uint8_t> bytes);

private:
    explicit Renderer(RenderContext& context) : m_Context(context) {}
    void RenderLargestLevel(const Output& output, int width, int height, uint8_t* pixels);
    void CalculateRow(const Output& output, int y, int width, int height, Color* stack) const;
    void Sample(const Picture* picture, Color* positions, int count) const;

    RenderContext& m_Context;
    Graph m_Graph;
    std::vector<uint32_t> m_Listed;                         // indices of the inputs that aren't constant
    std::vector<std::shared_ptr<const Picture>> m_Pictures; // of each input
};
} // namespace Procedural
