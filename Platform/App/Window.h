#pragma once
#include "Platform/App/View.h"

namespace App {
class ViewController;

/// What fills a screen. Hidden until it is shown.
class Window : public View {
public:
    explicit Window(const Rect& frame);
    ~Window() override;

    Screen* screen = nullptr; // null shows it nowhere

    /// The controller says how the content may be turned; its view fills the window.
    ViewController* GetRootController() const { return m_RootController; }
    void SetRootController(ViewController* controller);

    void Show(); // in front of the others

private:
    friend class ViewController;
    ViewController* m_RootController = nullptr;
};

Window* GetMainWindow();                  // the frontmost one on the main screen; null while there is none
const std::vector<Window*>& GetWindows(); // the last is in front
void LayOutWindows();
} // namespace App
