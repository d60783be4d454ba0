#pragma once
#include "Platform/App/Input/Controls.h"
#include "Platform/App/ViewController.h"

/// Shows the launch image while the application starts. It is the one that the system shows for this screen, so that
/// nothing jumps.
class SplashScreen : public App::View {
public:
    void UpdateOrientation(int orientation);
    void ShowActivityIndicator(int style); // does nothing for a style below 0
    void LayoutSubviews() override;

private:
    friend class SplashScreenController;
    bool SupportsLandscape() const { return m_LandscapeLeft || m_LandscapeRight; }

    bool m_Portrait = false, m_UpsideDown = false, m_LandscapeRight = false, m_LandscapeLeft = false;
    bool m_Rotates = false;
    App::ImageView m_ImageView;
    std::unique_ptr<App::ActivityIndicator> m_Indicator;
};

class SplashScreenController : public App::ViewController {
public:
    /// Covers the window, with an activity indicator if its style is 0 or more.
    SplashScreenController(App::Window& window, int indicatorStyle);

    uint32_t SupportedOrientations() const override;
    bool PrefersStatusBarHidden() const override;
    App::StatusBarStyle PreferredStatusBarStyle() const override;
    void WillRotate(App::Orientation to, double seconds) override;
    void DidRotate(App::Orientation from) override;

private:
    SplashScreen m_Splash;
};

/// The launch image's file name, without folder and extension.
std::string GetLaunchImageName(App::Size points, double scale, bool tablet, bool version7, std::string_view part);
