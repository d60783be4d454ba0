#pragma once
#include "Platform/App/Geometry.h"
#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>

struct _cairo;
struct _cairo_surface;

namespace Gles {
struct Layer;
}

namespace App {
class Window;

/// Red, green, blue and alpha, each from 0 to 1.
struct Color {
    double r = 0, g = 0, b = 0, a = 0;
};
inline constexpr Color kBlack = {0, 0, 0, 1}, kWhite = {1, 1, 1, 1}, kGray = {0.5, 0.5, 0.5, 1};

/// A picture file in memory.
class Picture {
public:
    static std::shared_ptr<const Picture> Load(const std::string& pngPath); // null when it can't be read

    /// From red, green, blue and alpha, as OpenGL has them: the lowest row first. Alpha isn't looked at.
    static std::shared_ptr<const Picture> FromPixels(int width, int height, std::span<const uint8_t> pixels);
    /// From blue, green, red and a fourth byte, the top row first.
    static std::shared_ptr<const Picture> FromBGRA(int width, int height, std::span<const uint8_t> pixels,
                                                   size_t bytesPerRow);

private:
    friend class Canvas;
    std::shared_ptr<_cairo_surface> m_Surface;
};

/// What views draw on, apart from those that OpenGL draws.
class Canvas {
public:
    Canvas(int width, int height, double scale); // clear
    int GetWidth() const { return m_Width; }     // pixels
    int GetHeight() const { return m_Height; }

    void Fill(const Rect& rect, const Color& color);
    void Clear(const Rect& rect); // so that what lies behind the canvas shows
    void DrawPicture(const Picture& picture, const Rect& rect, int clockwiseQuarterTurns = 0); // 0 to 3
    void DrawLine(Point from, Point to, double width, const Color& color);

    enum class Align { Left, Center };
    /// Lines broken to fit; what doesn't fit is left out.
    void DrawText(const std::string& text, const Rect& rect, double fontSize, const Color& color, Align align);
    static double GetTextHeight(const std::string& text, double width, double fontSize);

    /// Draws the window's views, from the back to the front. Where OpenGL ES draws one, there is a hole, or what the
    /// function gives.
    using LayerReader = std::function<std::shared_ptr<const Picture>(const Gles::Layer& layer)>;
    void DrawViews(Window& window, const LayerReader& readLayer = nullptr);

    /// Rows from the top, four bytes a pixel: blue, green, red, alpha, the colours multiplied by alpha.
    std::span<const uint8_t> GetPixels();

    bool Save(const std::string& pngPath); // on black

private:
    void DrawView(class View& view, const LayerReader& readLayer);
    int m_Width, m_Height;
    std::shared_ptr<_cairo_surface> m_Surface;
    std::shared_ptr<_cairo> m_Context;
};
} // namespace App
