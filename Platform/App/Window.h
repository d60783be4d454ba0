#pragma once
#include "Platform/App/View.h"

namespace App {
class ViewController;

/// The view at the root of a screen's content. Hidden until Show.
class Window : public View {
public:
    explicit Window(const Rect& frame);
    ~Window() override;

    Screen* screen = nullptr; // null: not on any screen

    /// The controller decides how the content may be rotated; its view fills the window.
    ViewController* GetRootController() const { return m_RootController; }
    void SetRootController(ViewController* controller);

    void Show(); // in front of the others

private:
    friend class ViewController;
    ViewController* m_RootController = nullptr;
};

Window* GetMainWindow();                  // the frontmost visible one on the main screen, or null
const std::vector<Window*>& GetWindows(); // the last is in front
void LayOutWindows();
} // namespace App
