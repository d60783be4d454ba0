#include "Runtime/Player/ShellEvents.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include <utility>

namespace {
struct ShellEvent {
    const char *scriptClass, *method;
    bool isQueued = false;
};
ShellEvent s_DisplaysUpdated = {"UlmarEngine.Display", "FireDisplaysUpdated"};
ShellEvent s_BannerClicked = {"UlmarEngine.ADBannerView", "FireBannerWasClicked"};
ShellEvent s_BannerLoaded = {"UlmarEngine.ADBannerView", "FireBannerWasLoaded"};
ShellEvent s_InterstitialLoaded = {"UlmarEngine.ADInterstitialAd", "FireInterstitialWasLoaded"};
} // namespace

void QueueDisplaysUpdatedEvent() { s_DisplaysUpdated.isQueued = true; }
void QueueBannerClickedEvent() { s_BannerClicked.isQueued = true; }
void QueueBannerLoadedEvent() { s_BannerLoaded.isQueued = true; }
void QueueInterstitialLoadedEvent() { s_InterstitialLoaded.isQueued = true; }

void DispatchShellEvents() {
    for (ShellEvent* event : {&s_DisplaysUpdated, &s_BannerClicked, &s_BannerLoaded, &s_InterstitialLoaded})
        if (std::exchange(event->isQueued, false))
            ScriptingInvocation(event->scriptClass, event->method).InvokeDiscardingException();
}
