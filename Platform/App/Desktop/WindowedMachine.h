#pragma once
#include "Platform/App/Machine.h"
#include <string>

namespace App {
/// A desktop, with a window for the screen: the buttons of the mouse are fingers. Null when there is no display, or no
/// OpenGL ES on it.
std::unique_ptr<Machine> OpenWindowedMachine(const std::string& title, Size points);
} // namespace App
