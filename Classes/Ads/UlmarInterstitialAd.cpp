#include "Classes/Ads/UlmarInterstitialAd.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/MainLoop.h"
#include "Runtime/Player/EngineInterface.h"
#include "Runtime/Screen/Shell.h"
#include <cstdio>
#include <utility>

static enum { kIdle, kRequested, kCoversGame } s_State; // shared by all ads: one covers the screen at a time

UlmarInterstitialAd::UlmarInterstitialAd(App::ViewController& controller, bool autoReload)
    : m_PresentController(&controller == GetAppRootViewController() ? nullptr : &controller),
      m_AutoReload(autoReload) {
    RegisterMainViewControllerListener(*this);
    ReloadAD();
}

UlmarInterstitialAd::~UlmarInterstitialAd() {
    const std::shared_ptr<App::Interstitial> shown = m_View;
    UnloadAD();                  // first, as the engine may have ended, which the ad's callbacks use
    if (shown) shown->Dismiss(); // the game stays paused until the ad is dismissed
    UnregisterMainViewControllerListener(*this);
}

void UlmarInterstitialAd::Show() {
    if (!m_View || !m_View->isLoaded || s_State == kCoversGame) return;
    s_State = kRequested;
    m_View->PresentFrom(m_PresentController ? *m_PresentController : *GetAppRootViewController());
}

void UlmarInterstitialAd::UnloadAD() {
    if (!m_View) return;
    m_View->onLoad = m_View->onUnload = m_View->onActionEnd = nullptr;
    m_View->onFail = nullptr;
    App::RunOnMainThread([used = std::move(m_View)] {}); // deferred: one of the ad's own callbacks may have led here
}

void UlmarInterstitialAd::ReloadAD() {
    UnloadAD();
    m_View = std::make_shared<App::Interstitial>();
    m_View->onLoad = EngineADInterstitialLoaded;
    m_View->onFail = [this](const std::string& error) {
        printf("ADInterstitialAd error: %s\n", error.c_str());
        ReloadAD();
    };
    m_View->onUnload = m_View->onActionEnd = [this] { Used(); };
}

void UlmarInterstitialAd::Used() {
    UlmarUpdateOrientation();
    m_AutoReload ? ReloadAD() : UnloadAD();
}

void UlmarInterstitialAd::ViewDidDisappear(const App::Notification&) {
    if (s_State != kRequested) return;
    s_State = kCoversGame; // first, as a script may dismiss the ad when it hears of the pause
    GetAppController()->CoverGame();
}

void UlmarInterstitialAd::ViewWillAppear(const App::Notification&) {
    if (s_State != kCoversGame) return;
    GetAppController()->UncoverGame();
    s_State = kIdle;
}
