#pragma once
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

int StringToInt(const char* text); // the number that the text begins with, or 0
inline std::string IntToString(int value) { return std::to_string(value); }

/// Reads a sign, digits, a point and digits, but no exponent. The decimal separator is "." in every language. Returns 0
/// without digits. `length` receives the number of characters read.
float SimpleStringToFloat(std::string_view text, size_t* length = nullptr);

/// Packs an engine version, such as "4.6.7f1", so that later versions are larger numbers.
uint32_t VersionStringToNumber(std::string_view text);
