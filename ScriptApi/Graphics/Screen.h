#pragma once
#include "ScriptApi/Graphics/Resolution.h"

namespace UlmarEngine {

enum class ScreenOrientation {
    Unknown,
    Portrait,
    PortraitUpsideDown,
    LandscapeLeft,
    LandscapeRight,
    AutoRotation,
    Landscape = LandscapeLeft
};

/// What the game is shown on. The window is the user's: asking for full screen has no effect.
struct Screen {
    static int32_t width(); ///< in pixels
    static int32_t height();
    static float dpi(); ///< dots per inch; 0 or less if unknown
    static ScreenOrientation orientation();
    static bool fullScreen();
    static void SetFullScreen(bool fullScreen);
    /// Sets how many pixels the game draws from the next frame on. They are stretched over the window, which keeps its
    /// size: another shape than the window's distorts the picture. A resolution of its shape keeps to that when the
    /// window is resized. A refresh rate of 0 lets the screen choose.
    static void SetResolution(int32_t width, int32_t height, bool fullscreen, int32_t preferredRefreshRate = 0);
    static void SetShowCursor(bool show);
    /// A locked cursor is hidden in the middle of the window and can't leave it: a game looks around by the axes
    /// "Mouse X" and "Mouse Y". Escape and a switch to another window unlock it.
    static void SetLockCursor(bool lock);
};

} // namespace UlmarEngine
