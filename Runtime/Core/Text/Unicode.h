#pragma once
#include <string>
#include <string_view>

// Strict conversions: for ill-formed text, or text that ends within a character, they return false and empty the
// result.

bool ConvertUTF8ToUTF16(std::string_view utf8, std::u16string& utf16);
bool ConvertUTF16ToUTF8(std::u16string_view utf16, std::string& utf8);
