#pragma once
#include <string>

namespace App {
/// Makes room for a new file without losing one that can't be read: gives it a name that no earlier one has. Returns
/// that, or an empty text when the file can't be moved.
std::string MoveAside(const std::string& path);
} // namespace App
