#pragma once
#include "Platform/App/Geometry.h"
#include <cstdint>
#include <memory>
#include <span>
#include <string>

struct _cairo;
struct _cairo_surface;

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
    void DrawPicture(const Picture& picture, const Rect& rect);
    void DrawLine(Point from, Point to, double width, const Color& color);

    enum class Align { Left, Center };
    /// Lines broken to fit; what doesn't fit is left out.
    void DrawText(const std::string& text, const Rect& rect, double fontSize, const Color& color, Align align);

    /// Draws the window's views, from the back to the front.
    void DrawViews(Window& window);

    /// Rows from the top, four bytes a pixel: blue, green, red, alpha, the colours multiplied by alpha.
    std::span<const uint8_t> GetPixels();

private:
    void DrawView(class View& view);
    int m_Width, m_Height;
    std::shared_ptr<_cairo_surface> m_Surface;
    std::shared_ptr<_cairo> m_Context;
};

/// Rows from the top; four bytes a pixel: red, green, blue, and one that isn't looked at.
bool SavePicture(const std::string& pngPath, int width, int height, std::span<const uint8_t> pixels);
} // namespace App
