#pragma once
#include <string>
#include <vector>

namespace App {
/// Where libraries of this process keep their settings (XDG_CONFIG_HOME). Programs that it starts keep the user's.
void SetConfigFolder(const std::string& folder);

/// The environment for programs that this process starts, with a null at its end. Valid until a variable changes.
std::vector<char*> GetUserEnvironment();
} // namespace App
