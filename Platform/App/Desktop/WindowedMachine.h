#pragma once
#include "Platform/App/Machine.h"
#include <string>

namespace App {
class ApplicationDelegate;

/// A desktop, with a window for the screen: the buttons of the mouse are fingers.
class WindowedMachine : public Machine {
public:
    /// Null when there is no display, or no OpenGL ES on it.
    static std::unique_ptr<WindowedMachine> Open(const std::string& title, Size points);

    virtual void Run(ApplicationDelegate& delegate) = 0; // until the window is closed
};
} // namespace App
