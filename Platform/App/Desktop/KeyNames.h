#pragma once
#include <cstdint>
#include <string>

namespace App {
/// What the engine calls a key that SDL gives by its code; empty for those that it doesn't know.
std::string GetKeyName(int32_t sdlKeycode);
} // namespace App
