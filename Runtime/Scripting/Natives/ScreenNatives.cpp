#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/RenderBuffer.h"

using UlmarEngine::RenderBuffer;

/// Scripts hand back what the engine gave them in the list of displays.
static App::Screen* ToScreen(intptr_t display) { return reinterpret_cast<App::Screen*>(display); }

static void GetDisplayExtents(intptr_t display, int32_t& width, int32_t& height) {
    UlmarGetDisplaySystemExtents(ToScreen(display), width, height);
}
static void GetDisplayBuffers(intptr_t display, RenderBuffer& color, RenderBuffer& depth) {
    RenderSurfaceHandle colorSurface, depthSurface;
    UlmarGetDisplayRenderingBuffers(ToScreen(display), &colorSurface, &depthSurface);
    color.m_BufferPtr = colorSurface;
    depth.m_BufferPtr = depthSurface;
}

static void BindDisplayNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Display::GetSystemExtImpl", GetDisplayExtents);
    binder.Bind("UlmarEngine.Display::GetRenderingExtImpl", GetDisplayExtents);
    binder.Bind("UlmarEngine.Display::GetRenderingBuffersImpl", GetDisplayBuffers);
    binder.Bind(
        "UlmarEngine.Display::SetRenderingResolutionImpl", +[](intptr_t display, int32_t width, int32_t height) {
            UlmarSetDisplayRenderingResolution(ToScreen(display), width, height);
        });
    binder.Bind(
        "UlmarEngine.Display::ActivateDisplayImpl", +[](intptr_t) {}); // displays are active once they are connected
}

void BindScreenNatives(Script::NativeBinder& binder) {
    BindDisplayNatives(binder);
    binder.Bind(
        "UlmarEngine.Screen::get_width", +[]() -> int32_t { return GetScreenManager().GetWidth(); });
    binder.Bind(
        "UlmarEngine.Screen::get_height", +[]() -> int32_t { return GetScreenManager().GetHeight(); });
    binder.Bind(
        "UlmarEngine.Screen::get_dpi", +[] { return GetScreenManager().GetDPI(); });
    binder.Bind(
        "UlmarEngine.Screen::get_orientation", +[]() -> int32_t { return GetScreenManager().GetScreenOrientation(); });
    binder.Bind(
        "UlmarEngine.Screen::get_fullScreen", +[] { return GetScreenManager().IsFullscreen(); });
    binder.Bind(
        "UlmarEngine.Screen::set_fullScreen", +[](bool fullScreen) {
            ScreenManager& screen = GetScreenManager();
            if (fullScreen != screen.IsFullscreen()) screen.SetIsFullscreenFlag(fullScreen);
        });
    binder.Bind(
        "UlmarEngine.Screen::SetResolution", +[](int32_t width, int32_t height, bool fullscreen, int32_t refreshRate) {
            GetScreenManager().RequestResolution(width, height, fullscreen, refreshRate);
        });
    binder.Bind(
        "UlmarEngine.Screen::set_showCursor", +[](bool show) { GetScreenManager().SetShowCursor(show); });
    binder.Bind(
        "UlmarEngine.Screen::set_lockCursor", +[](bool lock) { GetScreenManager().SetLockCursor(lock); });
}
