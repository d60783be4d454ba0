#pragma once
#include "Platform/App/Window.h"

namespace App {
constexpr uint32_t OrientationBit(Orientation orientation) { return 1u << int(orientation); }

enum class StatusBarStyle : int { Default, LightContent };

/// Decides how a window's content may be rotated, and is told when it was.
class ViewController {
public:
    ViewController() = default;
    virtual ~ViewController();
    ViewController(const ViewController&) = delete;
    ViewController& operator=(const ViewController&) = delete;

    View* view = nullptr;
    Window* GetWindow() const { return m_Presenter ? m_Presenter->GetWindow() : m_Window; }
    Orientation GetOrientation() const;    // the content's current orientation
    Orientation ChooseOrientation() const; // the device's, if supported, or else one that is

    virtual uint32_t SupportedOrientations() const { return OrientationBit(Orientation::Portrait); } // OrientationBits
    virtual bool ShouldAutorotate() const { return true; }
    virtual bool PrefersStatusBarHidden() const { return false; }
    virtual StatusBarStyle PreferredStatusBarStyle() const { return StatusBarStyle::Default; }

    virtual void WillRotate(Orientation /*to*/, double /*seconds*/) {}
    virtual void DidRotate(Orientation /*from*/) {}
    virtual void ViewWillAppear() {}
    virtual void ViewDidAppear() {}
    virtual void ViewWillDisappear() {}
    virtual void ViewDidDisappear() {}

    /// Covers this controller's view with another's, until that is dismissed.
    void Present(ViewController& controller);
    void Dismiss(); // dismisses the controller that this one presents
    ViewController* GetPresenter() const { return m_Presenter; }

private:
    friend class Window;
    Window* m_Window = nullptr; // null unless this is its root controller
    ViewController *m_Presented = nullptr, *m_Presenter = nullptr;
};

/// Rotates the content as the device is held, if the main window's root controller supports that. It happens on a later
/// pass of the main loop.
void AttemptRotationToDeviceOrientation();
} // namespace App
