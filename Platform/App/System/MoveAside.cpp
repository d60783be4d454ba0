/*
 * Tries the path with .damaged, then .damaged2, .damaged3 and so on, and renames the file to the
 * first name not in use.
 */
#include "Platform/App/System/MoveAside.h"
#include <filesystem>

namespace App {
std::string MoveAside(const std::string& path) {
    std::error_code error;
    std::string aside = path + ".damaged";
    for (int number = 2; std::filesystem::exists(aside, error); ++number)
        aside = path + ".damaged" + std::to_string(number);
    std::filesystem::rename(path, aside, error);
    return error ? "" : aside;
}
} // namespace App
