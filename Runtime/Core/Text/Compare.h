#pragma once
#include <string>
#include <string_view>

// Texts are UTF-8. Only the letters A to Z are folded, so the result never depends on the user's language.

constexpr char ToLower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 'a' - 'A') : c; }
void ToLowerInPlace(std::string& text);
std::string ToLower(std::string_view text);

/// 0 when equal, otherwise the difference of the first bytes that differ.
int StrCmp(std::string_view a, std::string_view b);
int StrICmp(std::string_view a, std::string_view b); // ignoring case

constexpr bool BeginsWith(std::string_view text, std::string_view prefix) { return text.starts_with(prefix); }
