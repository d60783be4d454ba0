#pragma once
#include "Platform/App/ViewController.h"

class UlmarView;

/// Tells the system how the game's view may be rotated, and the view when it was.
class UlmarViewControllerBase : public App::ViewController {
public:
    void AssignUlmarView(UlmarView* view) { m_UlmarView = view; }

    bool PrefersStatusBarHidden() const override;
    App::StatusBarStyle PreferredStatusBarStyle() const override;
    void WillRotate(App::Orientation to, double seconds) override;
    void DidRotate(App::Orientation from) override;
    void ViewWillAppear() override;
    void ViewDidAppear() override;
    void ViewWillDisappear() override;
    void ViewDidDisappear() override;

private:
    UlmarView* m_UlmarView = nullptr;
};

/// Supports the orientation that the game requests or, with auto-rotation, all that the game enabled.
class UlmarDefaultViewController : public UlmarViewControllerBase {
public:
    uint32_t SupportedOrientations() const override;
};

/// Supports a single orientation.
class UlmarFixedViewController : public UlmarViewControllerBase {
public:
    explicit UlmarFixedViewController(App::Orientation orientation) : m_Orientation(orientation) {}
    uint32_t SupportedOrientations() const override { return App::OrientationBit(m_Orientation); }

private:
    App::Orientation m_Orientation;
};

// The status bar's settings in the bundle's Info.plist.
bool IsStatusBarHiddenByBundle(); // true without such a setting
App::StatusBarStyle GetStatusBarStyleOfBundle();
