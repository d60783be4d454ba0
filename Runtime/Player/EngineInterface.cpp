#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Core/CommandLine.h"
#include "Runtime/Core/Files/PathNames.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/threaded/DeviceThread.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Modules/IDevice.h"
#include "Runtime/Player/Player.h"
#include "Runtime/Player/PlayerLoop.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Screen/Shell.h"
#include "Runtime/Settings/BuildSettings.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Runtime/Settings/PlayerSettings.h"
#include <cstdlib>

bool EngineParseCommandLine(int argc, char** argv) {
    PlayerStartup();
    SetupCommandLine(argc, argv);
    return true;
}

[[noreturn]] static void EndWithFailure(const char* what) {
    PrintToConsole("   %s\n", what);
    PlayerFinalTeardown(); // before exit destroys what it needs
    exit(1);
}

void EngineInitWithoutGraphics(const char* bundlePath) {
    if (!PlayerInitEngineNoGraphics(AppendPathName(bundlePath, "Data"), bundlePath))
        EndWithFailure("engine intialization failed");
    const PlayerSettings& settings = GetPlayerSettings();
    GetScreenManager().InitDefaultOrientations(
        [](int orientation) { return GetPlayerSettings().GetAutorotationAllowed(orientation); });
    GetScreenManager().ApplyDefaultOrientation(settings.defaultScreenOrientation);
}

static uint32_t s_RingSize;
void EngineChooseThreadedDevice(uint32_t ringSize) { s_RingSize = ringSize; }

/// A script or a library may end the process in the middle of a frame, on any thread. Other threads still use the
/// objects that exit would destroy, so this ends the process without it.
static void EndAtOnce(int status, void*) {
    if (!HasScreenManager()) return; // the engine has ended properly
    PlayerPrefs::Sync();
    fflush(nullptr);
    _Exit(status);
}

void EngineInitGraphics() {
    // The device stays when the engine ends, and serves the next start.
    if (!HasGfxDevice() && !InitializeGfxDevice(UlmarSelectedRenderingAPI(), std::exchange(s_RingSize, 0)))
        EndWithFailure("gfx device intialization failed");
    NotifyGfxInited();
    if (!PlayerInitEngineGraphics()) EndWithFailure("gfx intialization failed");
    IDevice::Get().Start();
}

static std::string s_FirstLevel;
void EngineChooseFirstLevel(const char* name) { s_FirstLevel = name; }

static int FindFirstLevel() {
    const BuildSettings& settings = GetBuildSettings();
    const int index = s_FirstLevel.empty() ? 0 : settings.GetLevelIndexByName(s_FirstLevel);
    if (index >= 0) return index;
    std::string names;
    for (int i = 0; i < int(settings.levels.size()); ++i) names += (i ? ", " : "") + settings.GetLevelName(i);
    fprintf(stderr, "The game has no level \"%s\". It has: %s.\n", s_FirstLevel.c_str(), names.c_str());
    fflush(nullptr);
    _Exit(1); // no script has run, and there is nothing to save
}

void EngineLoadFirstLevel() {
    on_exit(EndAtOnce, nullptr); // before the first script runs
    PlayerLoadFirstLevel(FindFirstLevel());
    on_exit(EndAtOnce, nullptr); // again, to run before the destructors of statics that the level has made
    GetGfxDevice().BeginFrameTiming();
}

void EngineShutdown() {
    const ScopedDeviceOwnership ownership; // a threaded device must not use what the engine destroys
    PlayerCleanup(true, true);
    PlayerFinalTeardown();
}

void EngineUpdateInputBeforeFrame() {
    if (GetPlayerPause() == PauseState::Running) IDevice::Get().UpdateInput();
}

void EngineRunFrame() {
    if (GetPlayerPause() != PauseState::Running) return;
    PlayerLoop();
    // Registered again after the first frame, in which the graphics driver registers handlers of its own: exit runs the
    // latest first.
    [[maybe_unused]] static const int s_Registered = on_exit(EndAtOnce, nullptr);
    PlayerPrefs::SyncWhenDue();
    if (!GetInputManager().quitRequested) return;
    EngineShutdown();
    exit(0);
}

void EngineRunFrameUnconditionally() {
    IDevice::Get().UpdateInput(); // otherwise a button that was released in the last frame would be clicked again
    PlayerLoop();
    if (GetPlayerPause() != PauseState::Running) PlayerPrefs::Sync(); // the system may kill a paused game
}

void EngineSetFocus(bool focused) {
    SetPlayerFocus(focused);
    if (!focused) PlayerPrefs::Sync();
}
void EngineSetPaused(bool paused) {
    SetPlayerPause(paused ? PauseState::Paused : PauseState::Running);
    PlayerPrefs::Sync();
}
bool EngineIsPaused() { return GetPlayerPause() == PauseState::Paused; }
