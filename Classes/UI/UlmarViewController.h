#pragma once
#include "Platform/App/ViewController.h"

class UlmarView;

/// Stands between the system and the game's view: what the system may turn it to, and what it did.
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

/// Turns as the game asks, and among the orientations that it enabled when it leaves that to the user.
class UlmarDefaultViewController : public UlmarViewControllerBase {
public:
    uint32_t SupportedOrientations() const override;
};

/// Keeps to one.
class UlmarFixedViewController : public UlmarViewControllerBase {
public:
    explicit UlmarFixedViewController(App::Orientation orientation) : m_Orientation(orientation) {}
    uint32_t SupportedOrientations() const override { return App::OrientationBit(m_Orientation); }

private:
    App::Orientation m_Orientation;
};

// What the bundle's Info.plist says of the status bar.
bool IsStatusBarHiddenByBundle(); // yes, when it says nothing
App::StatusBarStyle GetStatusBarStyleOfBundle();
