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
    static std::shared_ptr<const Picture> Load(const std::string& pngPath); // null if it can't be read

    /// From RGBA pixels, bottom row first, as OpenGL reads them. Ignores alpha. Null if there are too few pixels.
    static std::shared_ptr<const Picture> FromPixels(int width, int height, std::span<const uint8_t> pixels);
    /// From BGRA pixels, top row first. Ignores alpha. Null if there are too few pixels.
    static std::shared_ptr<const Picture> FromBGRA(int width, int height, std::span<const uint8_t> pixels,
                                                   size_t bytesPerRow);

private:
    friend class Canvas;
    std::shared_ptr<_cairo_surface> m_Surface;
};

/// The surface for views that OpenGL ES doesn't draw. Coordinates are in points.
class Canvas {
public:
    Canvas(int width, int height, double scale); // in pixels, and pixels per point; transparent at first
    int GetWidth() const { return m_Width; }     // in pixels
    int GetHeight() const { return m_Height; }

    void Fill(const Rect& rect, const Color& color);
    void Clear(const Rect& rect); // makes it transparent
    void DrawPicture(const Picture& picture, const Rect& rect, int clockwiseQuarterTurns = 0);
    void DrawLine(Point from, Point to, double width, const Color& color);

    /// Center and PageEnd wrap lines at the rectangle's width, the others draw a single line. What doesn't fit is
    /// clipped: LineEnd and PageEnd then show the end of the text, where it is being typed.
    enum class Align { Center, LineStart, LineEnd, PageEnd };
    void DrawText(const std::string& text, const Rect& rect, double fontSize, const Color& color, Align align);
    static double GetTextHeight(const std::string& text, double width, double fontSize);

    /// Draws the window's views, from back to front. A view that OpenGL ES draws leaves a transparent hole, or shows
    /// the picture that readLayer returns.
    using LayerReader = std::function<std::shared_ptr<const Picture>(const Gles::Layer& layer)>;
    void DrawViews(Window& window, const LayerReader& readLayer = nullptr);

    /// BGRA with premultiplied alpha, top row first. Valid as long as the canvas.
    std::span<const uint8_t> GetPixels();

    bool Save(const std::string& pngPath); // over black

private:
    void DrawView(class View& view, const LayerReader& readLayer);
    int m_Width, m_Height;
    std::shared_ptr<_cairo_surface> m_Surface;
    std::shared_ptr<_cairo> m_Context;
};
} // namespace App
