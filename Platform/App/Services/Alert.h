#pragma once
#include "Platform/App/Input/Controls.h"
#include <functional>
#include <string>
#include <vector>

namespace App {
/// Asks the user something over everything else, and says which button he chose. Several wait for each other.
void ShowAlert(const std::string& title, const std::string& message, const std::vector<std::string>& buttons,
               std::function<void(int button)> onChoice = nullptr);
void ForgetAlerts();
} // namespace App
