#pragma once
#include <string>

namespace App {
/// Where libraries of this process keep their settings (XDG_CONFIG_HOME). Programs that it starts keep the user's.
void SetConfigFolder(const std::string& folder);
} // namespace App
