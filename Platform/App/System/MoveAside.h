#pragma once
#include <string>

namespace App {
/// Renames a damaged file to an unused name, so that a new one can take its place. Returns the new path, or an empty
/// text if the file can't be renamed.
std::string MoveAside(const std::string& path);
} // namespace App
