/*
 * Links controllers to a window and to each other, and turns the content to suit them. Presenting
 * and dismissing change the links and add or remove the view between the notifications to both
 * controllers. A rotation is queued for the main thread, where the main window's root controller
 * picks the orientation and the screen is turned.
 */
#include "Platform/App/ViewController.h"
#include "Platform/App/Device.h"
#include "Platform/App/MainLoop.h"
#include <utility>

namespace App {
ViewController::~ViewController() {
    if (m_Window && m_Window->m_RootController == this) m_Window->m_RootController = nullptr;
    if (m_Presented) m_Presented->m_Presenter = nullptr;
    if (m_Presenter) m_Presenter->m_Presented = nullptr;
}

Orientation ViewController::GetOrientation() const {
    const Window* window = GetWindow();
    return (window && window->screen ? *window->screen : GetMainScreen()).GetOrientation();
}

Orientation ViewController::ChooseOrientation() const {
    uint32_t supported = SupportedOrientations();
    Orientation held = GetDevice().orientation, now = GetOrientation();
    // For example, a device held in LandscapeLeft leaves a Portrait-only controller in Portrait:
    // by the second test if the content is there already, or else by the loop.
    if (held != Orientation::Unknown && supported & OrientationBit(held)) return held;
    if (supported & OrientationBit(now)) return now;
    for (Orientation other : {Orientation::Portrait, Orientation::PortraitUpsideDown, Orientation::LandscapeLeft,
                              Orientation::LandscapeRight})
        if (supported & OrientationBit(other)) return other;
    return now;
}

static void Rotate() {
    Window* window = GetMainWindow();
    ViewController* controller = window ? window->GetRootController() : nullptr;
    if (!controller || !controller->ShouldAutorotate()) return;
    Orientation from = controller->GetOrientation(), to = controller->ChooseOrientation();
    if (from == to) return;
    // The controller hears of the turn before the screen changes, and again only once the window
    // has been laid out.
    controller->WillRotate(to, 0.3);
    window->screen->Turn(to);
    window->LayoutIfNeeded();
    controller->DidRotate(from);
}

void AttemptRotationToDeviceOrientation() { RunOnMainThread(Rotate); }

void ViewController::Present(ViewController& controller) {
    Window* window = GetWindow();
    if (m_Presented || !window) return;
    m_Presented = &controller;
    // Set before the notifications, because the presented controller finds its window through its
    // presenter.
    controller.m_Presenter = this;
    ViewWillDisappear();
    controller.ViewWillAppear();
    if (controller.view) {
        controller.view->SetFrame(window->GetBounds());
        window->AddSubview(*controller.view);
    }
    ViewDidDisappear();
    controller.ViewDidAppear();
}

void ViewController::Dismiss() {
    // Cleared first, so that a Dismiss from one of the notifications finds nothing to do.
    ViewController* presented = std::exchange(m_Presented, nullptr);
    if (!presented) return;
    presented->ViewWillDisappear();
    ViewWillAppear();
    if (presented->view) presented->view->RemoveFromParent();
    presented->m_Presenter = nullptr;
    presented->ViewDidDisappear();
    ViewDidAppear();
}
} // namespace App
