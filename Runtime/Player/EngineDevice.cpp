#include "Runtime/Device/Touches.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Player/ShellEvents.h"
#include "Runtime/Settings/PlayerSettings.h"

int EngineGetTargetResolution() { return GetPlayerSettings().targetResolution; }

void EngineRegisterTouchView(const App::View& view, int mode) { SetTouchViewMode(view, TouchViewMode(mode)); }
void EngineUnregisterTouchView(const App::View& view) { RemoveTouchView(view); }

void EngineADBannerActionFinished() { QueueBannerClickedEvent(); }
void EngineADBannerLoaded() { QueueBannerLoadedEvent(); }
void EngineADInterstitialLoaded() { QueueInterstitialLoadedEvent(); }
