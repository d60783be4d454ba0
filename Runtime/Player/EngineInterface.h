#pragma once
#include "Platform/App/Input/DeskEvent.h"
#include "Platform/App/Input/Touch.h"
#include "Platform/App/Property.h"
#include "Runtime/GfxDevice/RenderSurface.h"

// All that the application's shell calls in the engine. Main thread only. The other way round, the engine asks the
// shell through Runtime/Screen/Shell.h.

// The start, in this order. What fails says so on the standard output and ends the process with status 1.
bool EngineParseCommandLine(int argc, char** argv);
void EngineInitWithoutGraphics(const char* bundlePath); // the folder that holds "Data"
void EngineChooseThreadedDevice(uint32_t ringSize);     // the next device's command buffer in bytes; 0: no thread
void EngineInitGraphics();
void EngineChooseFirstLevel(const char* name); // call before it is loaded; empty means the game's own
void EngineLoadFirstLevel();
void EngineShutdown();

// Frames. While the player is paused, only EngineRunFrameUnconditionally draws. EngineRunFrame ends the process if the
// game has asked to quit.
void EngineUpdateInputBeforeFrame();
void EngineRunFrame();
void EngineRunFrameUnconditionally();

void EngineSetFocus(bool focused);
void EngineSetPaused(bool paused); // also saves the preferences
bool EngineIsPaused();

// The game's settings for the screen.
bool EngineIsRenderingAPIAllowed(int api);
int EngineGetTargetFrameRate(); // frames per second
bool EngineUse32BitDisplayBuffer();
bool EngineUse24BitDepthBuffer();
int EngineGetAntiAliasingSamples(int otherwise); // 0 to 4
int EngineGetTargetResolution();                 // a setting for ShellDefaultRenderingResolution

// Sizes in pixels; orientations are ScreenOrientations.
void EngineRequestResolution(int width, int height);
void EngineGetRequestedResolution(int& width, int& height);
void EngineGetScreenSize(int& width, int& height);
void EngineUpdateSurfaceSize(int width, int height, int orientation);
bool EngineIsOrientationEnabled(int orientationMask);
int EngineGetRequestedOrientation();

// Displays.
void EngineFinishRendering(); // call before views rotate
void EngineSetBackBufferSurfaces(RenderSurfaceHandle color, RenderSurfaceHandle depth);
void EngineDisplayDisconnected(RenderSurfaceHandle color, RenderSurfaceHandle depth);
void EngineUpdateDisplayList();

// Input. Keys have the names of Runtime/Input.
int EngineKeyCodeFromName(const char* name); // 0 if unknown
void EngineSetKeyState(int keyCode, bool pressed);
void EngineReceiveDeskEvent(const App::DeskEvent& event);
void EngineTouchesBegan(const App::TouchEvent& event);
void EngineTouchesMoved(const App::TouchEvent& event);
void EngineTouchesEnded(const App::TouchEvent& event);
void EngineTouchesCancelled(const App::TouchEvent& event);
void EngineRegisterTouchView(const App::View& view, int mode); // a TouchViewMode, for touches on it
void EngineUnregisterTouchView(const App::View& view);

void EngineDidReceiveLocalNotification(const App::Property& notification);
void EngineDidReceiveRemoteNotification(const App::Property& payload);
void EngineDidRegisterDeviceToken(const App::Property::Data& token);
void EngineDidFailToRegisterRemoteNotifications(const std::string& error); // empty if unknown

// Advertisements. Scripts get these events in the next frame.
void EngineADBannerActionFinished();
void EngineADBannerLoaded();
void EngineADInterstitialLoaded();
