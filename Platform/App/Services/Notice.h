#pragma once
#include <string>

namespace App {
/// Tells something at the upper edge of the screen for a few seconds, while all else goes on. Further notices wait.
void ShowNotice(const std::string& title, const std::string& message);
void ForgetNotices();
} // namespace App
