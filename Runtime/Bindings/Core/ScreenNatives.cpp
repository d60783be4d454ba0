#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Graphics/RenderBuffer.h"
#include "ScriptApi/Object/UlmarException.h"

using UlmarEngine::RenderBuffer;

/// Scripts identify a display by this pointer, which they got with the list of displays.
static App::Screen* ToScreen(intptr_t display) { return reinterpret_cast<App::Screen*>(display); }

static void GetDisplayExtents(intptr_t display, int32_t& width, int32_t& height) {
    UlmarGetDisplaySystemExtents(ToScreen(display), width, height);
}
static void GetDisplayBuffers(intptr_t display, RenderBuffer& color, RenderBuffer& depth) {
    RenderSurfaceBase *colorSurface, *depthSurface;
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

/// Throws in an engine without the player, which has no screen.
static ScreenManager& AskScreen() {
    if (!HasScreenManager()) throw UlmarEngine::UlmarException("There is no screen yet.");
    return GetScreenManager();
}

void BindScreenNatives(Script::NativeBinder& binder) {
    BindDisplayNatives(binder);
    binder.Bind(
        "UlmarEngine.Screen::get_width", +[]() -> int32_t { return AskScreen().GetWidth(); });
    binder.Bind(
        "UlmarEngine.Screen::get_height", +[]() -> int32_t { return AskScreen().GetHeight(); });
    binder.Bind(
        "UlmarEngine.Screen::get_dpi", +[] { return AskScreen().GetDPI(); });
    binder.Bind(
        "UlmarEngine.Screen::get_orientation", +[]() -> int32_t { return AskScreen().GetScreenOrientation(); });
    binder.Bind(
        "UlmarEngine.Screen::get_fullScreen", +[] { return AskScreen().IsFullscreen(); });
    binder.Bind(
        "UlmarEngine.Screen::set_fullScreen", +[](bool fullScreen) {
            ScreenManager& screen = AskScreen();
            if (fullScreen != screen.IsFullscreen()) screen.SetIsFullscreenFlag(fullScreen);
        });
    binder.Bind(
        "UlmarEngine.Screen::SetResolution", +[](int32_t width, int32_t height, bool fullscreen, int32_t refreshRate) {
            AskScreen().RequestResolution(width, height, fullscreen, refreshRate);
        });
    binder.Bind(
        "UlmarEngine.Screen::set_showCursor", +[](bool show) { AskScreen().SetShowCursor(show); });
    binder.Bind(
        "UlmarEngine.Screen::set_lockCursor", +[](bool lock) { AskScreen().SetLockCursor(lock); });
}
