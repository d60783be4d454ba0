#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

// Events of the system's advertisements, which scripts get in the frame after they happened.

class ADBannerView : public ScriptObject {
public:
    static void Describe(Description<ADBannerView>& type);
    static inline Delegate<void()> onBannerWasClicked, onBannerWasLoaded;

private:
    static void FireBannerWasClicked();
    static void FireBannerWasLoaded();
};

class ADInterstitialAd : public ScriptObject {
public:
    static void Describe(Description<ADInterstitialAd>& type);
    static inline Delegate<void()> onInterstitialWasLoaded;

private:
    static void FireInterstitialWasLoaded();
};

} // namespace UlmarEngine
