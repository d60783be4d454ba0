#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/ShellEvents.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Settings/QualitySettings.h"
#include "ScriptCore/List.h"
#include <algorithm>

// The shell's questions about the picture, and what it tells of the screens.

bool EngineIsRenderingAPIAllowed(int api) {
    const int highest = GetPlayerSettings().targetIOSGraphics;
    return highest == -1 || api <= highest;
}
bool EngineUse32BitDisplayBuffer() { return GetPlayerSettings().use32BitDisplayBuffer; }
bool EngineUse24BitDepthBuffer() { return GetPlayerSettings().use24BitDepthBuffer; }
int EngineGetAntiAliasingSamples(int otherwise) {
    return std::clamp(IsQualitySettingsPresent() ? GetQualitySettings().GetCurrent().antiAliasing : otherwise, 0, 4);
}

int EngineGetTargetFrameRate() { return 30; } // games can't change it

void EngineRequestResolution(int width, int height) {
    PrintToConsole("Requesting Resolution: %ux%u\n", unsigned(width), unsigned(height));
    GetScreenManager().RequestResolution(width, height, 1, -1);
}
void EngineGetRequestedResolution(int& width, int& height) { GetRequestedScreenSize(width, height); }
void EngineGetScreenSize(int& width, int& height) { GetSystemScreenSize(width, height); }
void EngineUpdateSurfaceSize(int width, int height, int orientation) {
    UpdateScreenSizeAndOrientation(width, height, orientation);
}
bool EngineIsOrientationEnabled(int orientationMask) {
    return GetScreenManager().GetEnabledOrientations() & orientationMask;
}
int EngineGetRequestedOrientation() { return GetScreenManager().GetRequestedOrientation(); }

void EngineFinishRendering() { GetGfxDevice().FinishRendering(); }

void EngineSetBackBufferSurfaces(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    GetGfxDevice().SetBackBufferColorSurface(color);
    GetGfxDevice().SetBackBufferDepthSurface(depth);
    if (color) SetRenderingSize(color->width, color->height);
}

void EngineDisplayDisconnected(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
    GetGfxDevice().FinishRendering();
    gPlayerLoopCallbacks.stopDrawingInto(color, depth);
}

void EngineUpdateDisplayList() {
    QueueDisplaysUpdatedEvent();
    Script::Array<intptr_t> displays; // handles, which scripts pass back to the engine
    for (const auto& screen : App::GetScreens())
        if (UlmarIsDisplayAvailable(screen.get())) displays.Add(intptr_t(screen.get()));
    ScriptingInvocation("UlmarEngine.Display", "RecreateDisplayList").Push(displays).InvokeDiscardingException();
}
