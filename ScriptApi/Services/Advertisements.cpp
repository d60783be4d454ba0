#include "ScriptApi/Services/Advertisements.h"
#include "ScriptCore/Description.h"

namespace UlmarEngine {

static void Fire(const Delegate<void()>& listeners) {
    if (listeners != nullptr) listeners();
}

void ADBannerView::Describe(Description<ADBannerView>& type) {
    type.Class<ScriptObject>("UlmarEngine.ADBannerView");
    type.Method("FireBannerWasClicked", &ADBannerView::FireBannerWasClicked);
    type.Method("FireBannerWasLoaded", &ADBannerView::FireBannerWasLoaded);
    type.ResetStatics([] { onBannerWasClicked = onBannerWasLoaded = nullptr; });
}
void ADBannerView::FireBannerWasClicked() { Fire(onBannerWasClicked); }
void ADBannerView::FireBannerWasLoaded() { Fire(onBannerWasLoaded); }

void ADInterstitialAd::Describe(Description<ADInterstitialAd>& type) {
    type.Class<ScriptObject>("UlmarEngine.ADInterstitialAd");
    type.Method("FireInterstitialWasLoaded", &ADInterstitialAd::FireInterstitialWasLoaded);
    type.ResetStatics([] { onInterstitialWasLoaded = nullptr; });
}
void ADInterstitialAd::FireInterstitialWasLoaded() { Fire(onInterstitialWasLoaded); }

} // namespace UlmarEngine
