/*
 * Reads and changes what the game is shown on, through static calls that each pass straight to one
 * engine function. No state is kept here, so a getter gives what the engine reports at that
 * moment, not the value last passed to a setter.
 */
#include "ScriptApi/Graphics/Screen.h"

namespace UlmarEngine {
namespace {
Native<int32_t()> getScreenWidth{"UlmarEngine.Screen::get_width"};
Native<int32_t()> getScreenHeight{"UlmarEngine.Screen::get_height"};
Native<float()> getDpi{"UlmarEngine.Screen::get_dpi"};
Native<int32_t()> getOrientation{"UlmarEngine.Screen::get_orientation"};
Native<bool()> getFullScreen{"UlmarEngine.Screen::get_fullScreen"};
Native<void(bool)> setFullScreen{"UlmarEngine.Screen::set_fullScreen"};
Native<void(int32_t width, int32_t height, bool fullscreen, int32_t preferredRefreshRate)> setResolution{
    "UlmarEngine.Screen::SetResolution"};
Native<void(bool)> setShowCursor{"UlmarEngine.Screen::set_showCursor"};
Native<void(bool)> setLockCursor{"UlmarEngine.Screen::set_lockCursor"};
} // namespace

int32_t Screen::width() { return getScreenWidth(); }
int32_t Screen::height() { return getScreenHeight(); }
float Screen::dpi() { return getDpi(); }
// The number is cast unchecked, so the order of ScreenOrientation must match the engine's: 3 gives
// LandscapeLeft, which Landscape equals.
ScreenOrientation Screen::orientation() { return ScreenOrientation(getOrientation()); }
bool Screen::fullScreen() { return getFullScreen(); }
void Screen::SetFullScreen(bool fullScreen) { setFullScreen(fullScreen); }
void Screen::SetResolution(int32_t width, int32_t height, bool fullscreen, int32_t preferredRefreshRate) {
    setResolution(width, height, fullscreen, preferredRefreshRate);
}
void Screen::SetShowCursor(bool show) { setShowCursor(show); }
void Screen::SetLockCursor(bool lock) { setLockCursor(lock); }

} // namespace UlmarEngine
