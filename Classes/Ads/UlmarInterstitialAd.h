#pragma once
#include "Classes/PluginBase/LifeCycleListener.h"
#include "Platform/App/Services/Ads.h"
#include <memory>

/// An advertisement that covers the whole screen. The game is paused while it shows.
class UlmarInterstitialAd final : MainViewControllerListener {
public:
    /// With autoReload, the next advertisement loads as soon as one was seen. The controller must outlive this object.
    UlmarInterstitialAd(App::ViewController& controller, bool autoReload);
    ~UlmarInterstitialAd() override;

    void Show(); // does nothing until an advertisement has loaded, and while another one shows
    void UnloadAD();
    void ReloadAD();
    App::Interstitial* GetView() { return m_View.get(); }

private:
    void Used();
    void ViewDidDisappear(const App::Notification&) override;
    void ViewWillAppear(const App::Notification&) override;

    std::shared_ptr<App::Interstitial> m_View;      // null after UnloadAD
    App::ViewController* const m_PresentController; // null: the root controller, which a rotation replaces
    const bool m_AutoReload;
};
