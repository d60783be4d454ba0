#pragma once
#include <string>
#include <string_view>

/// Replaces every occurrence from `start` on. Replacements are not searched again.
void ReplaceAll(std::string& text, std::string_view needle, std::string_view replacement, size_t start = 0);
