#pragma once
#include "Classes/PluginBase/LifeCycleListener.h"
#include "Platform/App/Services/Ads.h"
#include <memory>

/// An advertisement that covers the whole screen. The game waits meanwhile.
class UlmarInterstitialAd final : MainViewControllerListener {
public:
    /// With autoReload there is a new one as soon as one was seen. The controller must outlast this.
    UlmarInterstitialAd(App::ViewController& controller, bool autoReload);
    ~UlmarInterstitialAd() override;

    void Show(); // nothing while none is loaded
    void UnloadAD();
    void ReloadAD();
    App::Interstitial* GetView() { return m_View.get(); }

private:
    void Used();
    void ViewDidDisappear(const App::Notification&) override;
    void ViewWillAppear(const App::Notification&) override;

    std::shared_ptr<App::Interstitial> m_View;      // null after UnloadAD
    App::ViewController* const m_PresentController; // null for the root, which a turn of the screen replaces
    const bool m_AutoReload;
};
