#pragma once
#include "Platform/App/Input/Controls.h"
#include <functional>
#include <string>
#include <vector>

namespace App {
/// Asks the user something over everything else, and calls onChoice with the index of the button. Further alerts wait
/// until this one is answered.
void ShowAlert(const std::string& title, const std::string& message, const std::vector<std::string>& buttons,
               std::function<void(int button)> onChoice = nullptr);
/// Shows as many of the lines as the screen has room for, and a button for the others.
void ShowListInAlerts(const std::string& title, const std::vector<std::string>& lines);
bool IsAlertShown(); // it gets the keys as well
void AcceptAlert();  // presses the last button, as the Return key does
void ForgetAlerts();
} // namespace App
