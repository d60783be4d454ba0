/*
 * Covers the window with the launch image that fits the device, its screen and the orientations
 * listed in the bundle. The controller reads that list into flags of its SplashScreen, which steer
 * both the choice of picture and the answer to SupportedOrientations. There are two ways to handle
 * a rotation: where m_Rotates is set, another picture is loaded, and elsewhere OrientView turns
 * the view so that its one picture stays upright in portrait.
 */
#include "Classes/UI/SplashScreen.h"
#include "Classes/UI/OrientationSupport.h"
#include "Classes/UI/UlmarViewController.h"
#include "Platform/App/Application.h"
#include "Platform/App/Device.h"
#include "Platform/App/System/Folders.h"

// Puts the name together from system, orientation, height and scale. A 320x568 phone screen at
// scale 2 with version 7 and no part gives "LaunchImage-700-568h@2x"; a tablet at scale 2 with
// "-Portrait" gives "LaunchImage-700-Portrait@2x~ipad".
std::string GetLaunchImageName(App::Size points, double scale, bool tablet, bool version7, std::string_view part) {
    // Either side may match, since the size can come in portrait or in landscape.
    auto hasSide = [=](double side) { return points.width == side || points.height == side; };
    std::string name = "LaunchImage", system = version7 ? "-700" : "", height;
    if (tablet) return name + system + std::string(part) + (scale > 1 ? "@2x" : "") + "~ipad";

    std::string scalePart = scale > 2 ? "@3x" : scale > 1 ? "@2x" : "";
    if (hasSide(568))
        height = "-568h";
    else if (hasSide(667)) {
        // Pictures of this height are looked up as @2x even on a screen with a higher scale.
        height = "-667h";
        if (scale > 2) scalePart = "@2x";
    } else if (hasSide(736))
        height = "-736h";
    // These two heights replace the system part, whatever version7 says: 414x736 at scale 3 with
    // "-Landscape" gives "LaunchImage-800-Landscape-736h@3x".
    if (hasSide(667) || hasSide(736)) system = "-800";
    return name + system + std::string(part) + height + scalePart;
}

void SplashScreen::UpdateOrientation(int orientation) {
    std::string_view part;
    // Where the splash doesn't rotate, the part stays empty. Otherwise a bundle with only
    // landscape orientations gets the landscape picture even while the screen reports portrait.
    if (m_Rotates)
        part = (IsLandscape(orientation) && SupportsLandscape()) || !(m_Portrait || m_UpsideDown) ? "-Landscape"
                                                                                                  : "-Portrait";
    const App::Device& device = App::GetDevice();
    const App::Screen& screen = App::GetMainScreen();
    std::string name = GetLaunchImageName(screen.GetBounds().GetSize(), screen.GetScale(), device.tablet,
                                          App::IsVersionAtLeast(device.interfaceVersion, "7.0"), part);
    m_ImageView.picture = App::Picture::Load(GetBundleFolder() + "/" + name + ".png");
}

void SplashScreen::ShowActivityIndicator(int style) {
    // An indicator that is already there stays, so a second call changes nothing.
    if (m_Indicator || style < 0) return;
    m_Indicator = std::make_unique<App::ActivityIndicator>(style);
    m_Indicator->animating = true;
    AddSubview(*m_Indicator);
    // Centers the new indicator at once, without waiting for the next layout.
    LayoutSubviews();
}

void SplashScreen::LayoutSubviews() {
    m_ImageView.SetFrame(GetBounds());
    if (m_Indicator) m_Indicator->SetCenter({GetBounds().width / 2, GetBounds().height / 2});
}

static bool HasSide(const App::Rect& bounds, double side) { return bounds.width == side || bounds.height == side; }

// The order matters: the flags are complete before the window gets the controller, and the
// orientation is read only after that. The window and view point to this object and its m_Splash,
// so it must not go away while the window uses it.
SplashScreenController::SplashScreenController(App::Window& window, int indicatorStyle) {
    const App::Property& supported = App::GetBundleInfo()["UISupportedInterfaceOrientations"];
    // If the entry isn't an array, there is nothing to go through and all four flags stay false.
    if (const auto* names = supported.As<App::Property::Array>())
        for (const App::Property& entry : *names) {
            std::string name = entry.ToText();
            m_Splash.m_Portrait |= name == "UIInterfaceOrientationPortrait";
            m_Splash.m_UpsideDown |= name == "UIInterfaceOrientationPortraitUpsideDown";
            m_Splash.m_LandscapeRight |= name == "UIInterfaceOrientationLandscapeRight";
            m_Splash.m_LandscapeLeft |= name == "UIInterfaceOrientationLandscapeLeft";
        }
    App::Rect bounds = App::GetMainScreen().GetBounds();
    m_Splash.m_Rotates = App::GetDevice().tablet || HasSide(bounds, 736);
    // On a screen without rotating pictures, portrait wins over landscape: a bundle that lists
    // both keeps only its portrait flags, and SupportedOrientations offers no landscape.
    if (!m_Splash.m_Rotates && (m_Splash.m_Portrait || m_Splash.m_UpsideDown))
        m_Splash.m_LandscapeLeft = m_Splash.m_LandscapeRight = false;

    m_Splash.SetFrame(bounds);
    // Without rotation the bounds are set by OrientView, so the view doesn't follow its parent's
    // size.
    m_Splash.flexible = m_Splash.m_Rotates;
    m_Splash.backgroundColor = App::kBlack;
    m_Splash.AddSubview(m_Splash.m_ImageView);
    view = &m_Splash;
    window.SetRootController(this);
    m_Splash.BringToFront();
    m_Splash.UpdateOrientation(ScreenOrientationFromInterfaceOrientation(GetOrientation()));
    if (!m_Splash.m_Rotates) OrientView(*this, m_Splash, kPortrait);
    m_Splash.ShowActivityIndicator(indicatorStyle);
}

uint32_t SplashScreenController::SupportedOrientations() const {
    // The system names landscape orientations by the side that the home button is on, and the engine by the other.
    uint32_t supported = 0;
    if (m_Splash.m_Portrait) supported |= App::OrientationBit(App::Orientation::Portrait);
    if (m_Splash.m_UpsideDown) supported |= App::OrientationBit(App::Orientation::PortraitUpsideDown);
    // A bundle that lists only UIInterfaceOrientationLandscapeRight thus gets just the bit for
    // LandscapeLeft.
    if (m_Splash.m_LandscapeRight) supported |= App::OrientationBit(App::Orientation::LandscapeLeft);
    if (m_Splash.m_LandscapeLeft) supported |= App::OrientationBit(App::Orientation::LandscapeRight);
    return supported;
}

bool SplashScreenController::PrefersStatusBarHidden() const { return IsStatusBarHiddenByBundle(); }
App::StatusBarStyle SplashScreenController::PreferredStatusBarStyle() const { return GetStatusBarStyleOfBundle(); }

void SplashScreenController::WillRotate(App::Orientation to, double) {
    // The picture is changed before the turn, so that the new one is there while the screen
    // rotates.
    if (m_Splash.m_Rotates) m_Splash.UpdateOrientation(ScreenOrientationFromInterfaceOrientation(to));
}

void SplashScreenController::DidRotate(App::Orientation) {
    // OrientView starts from the controller's present orientation, so this waits until the
    // rotation is over.
    if (!m_Splash.m_Rotates) OrientView(*this, m_Splash, kPortrait);
}
