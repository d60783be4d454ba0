#pragma once
#include <string>
#include <string_view>

// Strict: text that is not well-formed, or ends in the middle of a character, gives false and an empty result.

bool ConvertUTF8ToUTF16(std::string_view utf8, std::u16string& utf16);
bool ConvertUTF16ToUTF8(std::u16string_view utf16, std::string& utf8);
