#pragma once
#include "Platform/App/Input/DeskEvent.h"
#include "Platform/App/Input/Touch.h"
#include "Platform/App/Property.h"
#include "Runtime/GfxDevice/RenderSurface.h"

// All that the application's shell calls in the engine. Main thread only. The other way round, the engine asks the
// shell through Runtime/Screen/Shell.h.

// The start, in this order. What fails says so on the standard output and ends the process with status 1.
bool EngineParseCommandLine(int argc, char** argv);
void EngineInitWithoutGraphics(const char* bundlePath); // whose folder "Data" is the game
void EngineChooseThreadedDevice(uint32_t ringSize);     // for the next device: bytes of its commands, 0 for no thread
void EngineInitGraphics();
void EngineChooseFirstLevel(const char* name); // before it is loaded; empty for the game's own first
void EngineLoadFirstLevel();
void EngineShutdown();

// Frames. Only the last draws while the player is paused. A quit that the game asked for ends the process after a
// frame.
void EngineUpdateInputBeforeFrame();
void EngineRunFrame();
void EngineRunFrameUnconditionally();

void EngineSetFocus(bool focused);
void EngineSetPaused(bool paused); // and writes the preferences
bool EngineIsPaused();

// What the game's settings want of the screen.
bool EngineIsRenderingAPIAllowed(int api);
int EngineGetTargetFrameRate(); // 30 to 60
bool EngineUse32BitDisplayBuffer();
bool EngineUse24BitDepthBuffer();
int EngineGetAntiAliasingSamples(int otherwise); // 0 to 4
int EngineGetTargetResolution();                 // a choice of ShellDefaultRenderingResolution

// Sizes in pixels; orientations are ScreenOrientations.
void EngineRequestResolution(int width, int height);
void EngineGetRequestedResolution(int& width, int& height);
void EngineGetScreenSize(int& width, int& height);
void EngineUpdateSurfaceSize(int width, int height, int orientation);
bool EngineIsOrientationEnabled(int orientationMask);
int EngineGetRequestedOrientation();

// Displays.
void EngineFinishRendering(); // before views turn
void EngineSetBackBufferSurfaces(RenderSurfaceHandle color, RenderSurfaceHandle depth);
void EngineDisplayDisconnected(RenderSurfaceHandle color, RenderSurfaceHandle depth);
void EngineUpdateDisplayList();

// Input. Keys have the names of Runtime/Input.
int EngineKeyCodeFromName(const char* name); // 0 for none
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
void EngineDidFailToRegisterRemoteNotifications(const std::string& error); // empty when nobody knows

// Advertisements: scripts hear of it in the next frame.
void EngineADBannerActionFinished();
void EngineADBannerLoaded();
void EngineADInterstitialLoaded();
