#pragma once
#include <string>

struct SDL_Keysym;

namespace App {
/// The engine's name of a key; empty if it has none.
std::string GetKeyName(const SDL_Keysym& pressed);
} // namespace App
