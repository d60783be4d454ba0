#pragma once
#include "Platform/App/Canvas.h"

namespace App {
/// Puts the views of a window on the screen: what OpenGL drew, and the rest over it. It works in the window's own
/// OpenGL ES 3 context, which shares its objects with the application's.
class WindowPainter {
public:
    /// Whether something may have changed since the last time.
    bool IsDue(Window& window) const;
    void Paint(Window& window, int width, int height, double scale); // pixels; scale as of the screen

private:
    void PaintOver(Canvas& canvas);

    int m_PresentedFrames = -1;
    unsigned m_Framebuffer = 0, m_Program = 0, m_Texture = 0;
};
} // namespace App
