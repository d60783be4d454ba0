#pragma once
#include "Platform/App/Canvas.h"

namespace App {
/// Composites the views of a window: first the layers that OpenGL ES drew, then the other views over them. Call it with
/// the window's own OpenGL ES 3 context current, which shares its objects with the application's.
class WindowPainter {
public:
    /// Whether something may have changed since the last Paint.
    bool IsDue(Window& window) const;
    void Paint(Window& window, int width, int height, double scale); // in pixels, and pixels per point

private:
    void PaintOver(Canvas& canvas);

    int m_PresentedFrames = -1;
    unsigned m_Framebuffer = 0, m_Program = 0, m_Texture = 0;
};
} // namespace App
