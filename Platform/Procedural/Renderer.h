#pragma once
#include "Platform/Procedural/Graph.h"
#include <memory>

namespace Procedural {

/// A picture that a graph reads, as RGBA bytes.
struct Picture {
    int width = 0, height = 0;
    std::vector<uint8_t> pixels;
};

struct Color {
    float channels[4];
};

/// Scratch memory, shared by all renderers that run on one thread.
struct RenderContext {
    std::vector<Color> rows;
    std::vector<uint8_t> levels;
};

/// Computes the outputs of a linked graph, of whose bytes it keeps a copy.
class Renderer {
public:
    /// Returns null for damaged bytes.
    static std::unique_ptr<Renderer> Create(RenderContext& context, std::span<const uint8_t> linked);

    struct InputDesc {
        uint32_t uid = 0, kind = 0;
    };
    bool GetInputDesc(uint32_t index, InputDesc& description) const; // false past the last; constants aren't listed
    void SetInput(uint32_t index, const float (&values)[4]);
    void SetInput(uint32_t index, std::shared_ptr<const Picture> picture); // null reads as white

    /// The number of mip levels that the output has at this size.
    int GetMipCount(uint32_t output, int width, int height) const;
    static size_t GetImageSize(PixelFormat format, int width, int height, int mipCount);
    /// Writes all mip levels, the largest first. Returns false when there is no such output, a side is no power of two,
    /// or the number of bytes isn't GetImageSize's.
    bool Render(uint32_t output, int width, int height, int mipCount, std::span<uint8_t> bytes);

private:
    explicit Renderer(RenderContext& context) : m_Context(context) {}
    void RenderLargestLevel(const Output& output, int width, int height, uint8_t* pixels);
    void CalculateRow(const Output& output, int y, int width, int height, Color* stack) const;
    void Sample(const Picture* picture, Color* positions, int count) const;

    RenderContext& m_Context;
    Graph m_Graph;
    std::vector<uint32_t> m_Listed;                         // indices of the inputs that aren't constant
    std::vector<std::shared_ptr<const Picture>> m_Pictures; // by input; null for those that aren't images
};
} // namespace Procedural
