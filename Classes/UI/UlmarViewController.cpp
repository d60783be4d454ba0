/*
 * Answers the system's questions about the status bar and the allowed orientations, and hands
 * rotation events on to the game's view. The status bar settings come from the bundle, the
 * orientations from the engine at the moment of asking. A rotation arrives as WillRotate and then
 * DidRotate, and both need the view that AssignUlmarView sets.
 */
#include "Classes/UI/UlmarViewController.h"
#include "Classes/UI/OrientationSupport.h"
#include "Classes/UI/UlmarView.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/Application.h"
#include "Runtime/Player/EngineInterface.h"

bool IsStatusBarHiddenByBundle() { return App::GetBundleInfo()["UIStatusBarHidden"].ToBool(true); }

App::StatusBarStyle GetStatusBarStyleOfBundle() {
    std::string style = App::GetBundleInfo()["UIStatusBarStyle"].ToText();
    // Both black styles go with light text, so they become LightContent; any other text gives
    // Default.
    bool light = style == "UIStatusBarStyleBlackOpaque" || style == "UIStatusBarStyleBlackTranslucent";
    return light ? App::StatusBarStyle::LightContent : App::StatusBarStyle::Default;
}

bool UlmarViewControllerBase::PrefersStatusBarHidden() const { return IsStatusBarHiddenByBundle(); }
App::StatusBarStyle UlmarViewControllerBase::PreferredStatusBarStyle() const { return GetStatusBarStyleOfBundle(); }

void UlmarViewControllerBase::WillRotate(App::Orientation to, double) {
    m_UlmarView->WillRotateTo(ScreenOrientationFromInterfaceOrientation(to));
}

void UlmarViewControllerBase::DidRotate(App::Orientation) {
    // Layout comes first, so that DidRotate finds the view laid out for the new orientation. A
    // controller has no view once TransitionToViewController has taken it away.
    if (view) view->LayoutIfNeeded();
    m_UlmarView->DidRotate();
}

void UlmarViewControllerBase::ViewWillAppear() { PostMainViewNotification(kUlmarMainViewWillAppear); }
void UlmarViewControllerBase::ViewDidAppear() { PostMainViewNotification(kUlmarMainViewDidAppear); }
void UlmarViewControllerBase::ViewWillDisappear() { PostMainViewNotification(kUlmarMainViewWillDisappear); }
void UlmarViewControllerBase::ViewDidDisappear() { PostMainViewNotification(kUlmarMainViewDidDisappear); }

uint32_t UlmarDefaultViewController::SupportedOrientations() const {
    int requested = EngineGetRequestedOrientation();
    if (requested != kAutoRotation) return App::OrientationBit(InterfaceOrientationFromScreenOrientation(requested));
    // With auto-rotation, each enabled orientation adds its bit; if none is enabled, the result is
    // 0.
    uint32_t supported = 0;
    for (int orientation : {kPortrait, kPortraitUpsideDown, kLandscapeLeft, kLandscapeRight})
        if (EngineIsOrientationEnabled(OrientationMask(orientation)))
            supported |= App::OrientationBit(App::Orientation(orientation));
    return supported;
}
