/*
 * Plays the engine's part while the shell is tested. The shell calls the free Engine functions
 * below, and they append a short text to the calls of the current FakeEngine, answer from its
 * fields, or pass the request on to the screen manager. The surface routines note their work in
 * the same list, so a test can check the order of engine and surface calls together. A FakeEngine
 * has to exist before the shell is launched, because its constructor installs the routines and
 * sets the pointer that the functions go through.
 */
#include "Tests/Shell/FakeEngine.h"
#include "Platform/App/View.h"
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/FramePresent.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Screen/ScreenManagerIPhone.h"
#include "Runtime/Screen/Shell.h"

FakeEngine* FakeEngine::current;

// Goes through current without a check, so it may only run while a FakeEngine exists.
static void Note(const std::string& call) { FakeEngine::current->calls.push_back(call); }
static std::string SizeText(int width, int height) { return std::to_string(width) + "x" + std::to_string(height); }

// Surfaces without buffers, which only note the calls.
static constexpr DisplaySurfaceRoutines kRoutines = {
    .initRendering = [] { Note("InitRendering"); },
    .create = [](App::View& view) -> UlmarDisplaySurfaceBase* {
        // The surface is handed out as a raw pointer, and the destroy routine below frees it
        // together with its color buffer.
        auto* surface = new UlmarDisplaySurfaceGLES;
        surface->layer = view.GetLayer();
        return surface;
    },
    .supportsMSAA = [] { return false; },
    .hasSystemSurface = [](const UlmarDisplaySurfaceBase& surface) { return surface.renderColorBuffer != nullptr; },
    .createSystemSurface =
        [](UlmarDisplaySurfaceBase& s) { Note("System " + SizeText(s.systemWidth, s.systemHeight)); },
    .createTargetSurface =
        [](UlmarDisplaySurfaceBase& s) { Note("Target " + SizeText(s.targetWidth, s.targetHeight)); },
    .createSharedDepthbuffer = [](UlmarDisplaySurfaceBase&) { Note("Depth"); },
    .createEngineSurfaces =
        [](UlmarDisplaySurfaceBase& surface) {
            // The old buffer goes first, so the routine can run again whenever the resolution
            // changes; on a null pointer the delete does nothing.
            delete surface.renderColorBuffer;
            surface.renderColorBuffer = new RenderSurfaceBase;
            // The buffer takes the target size, not the system size. EngineSetBackBufferSurfaces
            // reads it back from here and makes it the rendering size.
            surface.renderColorBuffer->width = int(surface.targetWidth);
            surface.renderColorBuffer->height = int(surface.targetHeight);
        },
    .destroy =
        [](UlmarDisplaySurfaceBase* surface) {
            // The color buffer is reachable only through the surface, so it has to be freed first.
            delete surface->renderColorBuffer;
            delete surface;
        },
    .prepareFrame = [](UlmarDisplaySurfaceBase&) {},
    .acquireDrawable = [](UlmarDisplaySurfaceBase&) {},
    .releaseDrawable = [](UlmarDisplaySurfaceBase&) {},
    .teardownFrame = [](UlmarDisplaySurfaceBase&) {},
    .preparePresent = [](UlmarDisplaySurfaceBase&) {},
    .present = [](UlmarDisplaySurfaceBase&) { Note("Present"); },
};

FakeEngine::FakeEngine() {
    // The functions below find this object through the pointer. A second FakeEngine would take the
    // place of the first, so a test keeps just one.
    current = this;
    // Both libraries get the same table, so the surface notes read the same whichever of them the
    // shell selects.
    SetDisplaySurfaceRoutines(kRenderingAPIOpenGLES2, &kRoutines);
    SetDisplaySurfaceRoutines(kRenderingAPIOpenGLES3, &kRoutines);
}

FakeEngine::~FakeEngine() {
    SetDisplaySurfaceRoutines(kRenderingAPIOpenGLES2, nullptr);
    SetDisplaySurfaceRoutines(kRenderingAPIOpenGLES3, nullptr);
    // The manager is made in EngineInitWithoutGraphics, so a test that never launches the
    // application has none to destroy.
    if (HasScreenManager()) DestroyScreenManager();
    current = nullptr;
}

static ScreenManager& Screen() { return GetScreenManager(); }

// Notes the name, runs the test's hook and then presents, so whatever the hook does falls inside
// the frame. The hook may set duringFrame to null to run only once.
static void RunFrame(const char* name) {
    Note(name);
    if (FakeEngine::current->duringFrame) FakeEngine::current->duringFrame();
    EnginePresentFrame();
}

bool EngineParseCommandLine(int, char**) { return true; }
void EngineInitWithoutGraphics(const char*) {
    Note("InitWithoutGraphics");
    // From here on Screen() has a manager to return; the orientation calls after it depend on
    // that.
    CreateScreenManager();
    // All orientations are enabled, and default 0 then asks for portrait.
    Screen().InitDefaultOrientations([](int) { return true; });
    Screen().ApplyDefaultOrientation(0);
}
void EngineInitGraphics() {
    Note("InitGraphics");
    int width, height;
    // The surface routines note their calls during this step, after "InitGraphics". The size it
    // hands back isn't needed here.
    IShell::installed->InitMainScreenRendering(width, height);
    NotifyGfxInited();
}
void EngineLoadFirstLevel() { Note("LoadFirstLevel"); }
void EngineShutdown() { Note("Shutdown"); }
void EngineUpdateInputBeforeFrame() {}
void EngineRunFrame() { RunFrame("Frame"); }
void EngineRunFrameUnconditionally() { RunFrame("LastFrame"); }
void EngineSetFocus(bool focused) { Note(focused ? "Focus" : "NoFocus"); }
void EngineSetPaused(bool paused) {
    // The flag changes before the hook runs, so a script that asks during the pause already hears
    // that the game is paused. Resuming runs no hook.
    FakeEngine::current->paused = paused;
    Note(paused ? "Pause" : "Resume");
    if (paused && FakeEngine::current->duringPause) FakeEngine::current->duringPause();
}
bool EngineIsPaused() { return FakeEngine::current->paused; }
bool EngineIsRenderingAPIAllowed(int api) {
    // With -1 there is no limit. Otherwise the setting is the highest library allowed: 2 admits 2
    // and refuses 3.
    return FakeEngine::current->highestAPI == -1 || FakeEngine::current->highestAPI >= api;
}
int EngineGetTargetFrameRate() { return FakeEngine::current->targetFrameRate; }
bool EngineUse32BitDisplayBuffer() { return true; }
bool EngineUse24BitDepthBuffer() { return true; }
int EngineGetAntiAliasingSamples(int) { return FakeEngine::current->samples; }
int EngineGetTargetResolution() { return FakeEngine::current->targetResolution; }
void EngineRequestResolution(int width, int height) { Screen().RequestResolution(width, height, 1, -1); }
void EngineGetRequestedResolution(int& width, int& height) { GetRequestedScreenSize(width, height); }
void EngineGetScreenSize(int& width, int& height) { GetSystemScreenSize(width, height); }
void EngineUpdateSurfaceSize(int width, int height, int orientation) {
    UpdateScreenSizeAndOrientation(width, height, orientation);
}
// The mask may hold several orientation bits; one enabled bit among them is enough.
bool EngineIsOrientationEnabled(int mask) { return Screen().GetEnabledOrientations() & mask; }
int EngineGetRequestedOrientation() { return Screen().GetRequestedOrientation(); }
void EngineFinishRendering() { Note("FinishRendering"); }
void EngineSetBackBufferSurfaces(RenderSurfaceHandle color, RenderSurfaceHandle) {
    // Uses the size that createEngineSurfaces gave the color buffer; the depth buffer is ignored.
    SetRenderingSize(color->width, color->height);
}
void EngineDisplayDisconnected(RenderSurfaceHandle, RenderSurfaceHandle) { Note("DisplayDisconnected"); }
void EngineUpdateDisplayList() { Note("UpdateDisplayList"); }
// Comparing with a std::string compares the characters and not the pointers. Names other than
// "space" give 0.
int EngineKeyCodeFromName(const char* name) { return name == std::string("space") ? 32 : 0; }
void EngineSetKeyState(int key, bool pressed) { Note("Key " + std::to_string(key) + (pressed ? " down" : " up")); }

// Writes the touches of this event and then all that are known, as in "Moved 1 of 2" when one of
// two fingers moves. The phase brings its own trailing space.
static void NoteTouch(const char* phase, const App::TouchEvent& event) {
    Note(phase + std::to_string(event.touches.size()) + " of " + std::to_string(event.all.size()));
}
void EngineTouchesBegan(const App::TouchEvent& event) { NoteTouch("Began ", event); }
void EngineTouchesMoved(const App::TouchEvent& event) { NoteTouch("Moved ", event); }
void EngineTouchesEnded(const App::TouchEvent& event) { NoteTouch("Ended ", event); }
void EngineTouchesCancelled(const App::TouchEvent& event) { NoteTouch("Cancelled ", event); }

void EngineDidReceiveLocalNotification(const App::Property& n) { Note("LocalNotification " + n["text"].ToText()); }
void EngineDidReceiveRemoteNotification(const App::Property& n) { Note("RemoteNotification " + n["text"].ToText()); }
void EngineDidRegisterDeviceToken(const App::Property::Data&) { Note("DeviceToken"); }
void EngineDidFailToRegisterRemoteNotifications(const std::string& error) { Note("NoDeviceToken " + error); }

void EngineRegisterTouchView(const App::View&, int mode) { Note("Touches " + std::to_string(mode)); }
void EngineUnregisterTouchView(const App::View&) {}
void EngineADBannerActionFinished() { Note("BannerClicked"); }
void EngineADBannerLoaded() { Note("BannerLoaded"); }
void EngineADInterstitialLoaded() { Note("InterstitialLoaded"); }
