#pragma once
#include <cstdint>
#include <string>

namespace App {
/// The engine's name of a key; empty if it has none.
std::string GetKeyName(int32_t sdlKeycode);
} // namespace App
