/*
 * Keeps the windows in a list ordered from back to front and connects each to its root controller.
 * Show moves a window to the end of the list, and GetMainWindow searches from there. Exchanging
 * the controller takes the old one through its disappearance before the new one's view is fitted
 * and laid out.
 */
#include "Platform/App/Window.h"
#include "Platform/App/Application.h"
#include <algorithm>
#include <utility>

namespace App {
static std::vector<Window*> s_Windows;

Window::Window(const Rect& frame) : View(frame) {
    hidden = true;
    s_Windows.push_back(this);
}

Window::~Window() {
    if (m_RootController) m_RootController->m_Window = nullptr;
    std::erase(s_Windows, this);
}

void Window::Show() {
    hidden = false;
    std::erase(s_Windows, this);
    s_Windows.push_back(this);
}

Window* GetMainWindow() {
    // The test comes before the decrement, so index 0 is still visited and an empty list isn't
    // entered.
    for (size_t i = s_Windows.size(); i-- > 0;)
        if (!s_Windows[i]->hidden && s_Windows[i]->screen == &GetMainScreen()) return s_Windows[i];
    return nullptr;
}
const std::vector<Window*>& GetWindows() { return s_Windows; }
void LayOutWindows() {
    for (size_t i = 0; i < s_Windows.size(); ++i) s_Windows[i]->LayoutIfNeeded(); // layout may add windows
}

void Window::SetRootController(ViewController* controller) {
    if (controller == m_RootController) return;
    if (ViewController* before = std::exchange(m_RootController, nullptr)) {
        before->ViewWillDisappear();
        if (before->view && before->view->GetParent() == this) before->view->RemoveFromParent();
        before->m_Window = nullptr;
        before->ViewDidDisappear();
    }
    if (!controller) return;
    m_RootController = controller;
    // Needed before ChooseOrientation, which asks this window for its screen.
    controller->m_Window = this;
    if (screen) screen->Turn(controller->ChooseOrientation());
    SetStatusBarHidden(controller->PrefersStatusBarHidden());
    SetStatusBarStyle(controller->PreferredStatusBarStyle());
    controller->ViewWillAppear();
    if (controller->view) {
        controller->view->SetFrame(GetBounds());
        // AddSubview would bring a view that is already here to the front.
        if (controller->view->GetParent() != this) AddSubview(*controller->view);
    }
    LayoutIfNeeded();
    controller->ViewDidAppear();
}
} // namespace App
