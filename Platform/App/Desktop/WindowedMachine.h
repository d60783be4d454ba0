#pragma once
#include "Platform/App/Machine.h"
#include <string>

namespace App {
/// A desktop whose window is the screen, and whose left mouse button is a finger. Null without a display, or without
/// OpenGL ES on it.
std::unique_ptr<Machine> OpenWindowedMachine(const std::string& title, Size points);
} // namespace App
