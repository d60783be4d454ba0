#pragma once
#include <string>
#include <string_view>

namespace Script {

// Each malformed sequence becomes one U+FFFD.
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view utf16);

/// The longest beginning of a text that has at most so many units and doesn't end in half a character.
std::u16string_view Truncate(std::u16string_view text, size_t limit);

/// Single UTF-16 units by their Unicode class.
namespace Char {
bool IsLetter(char16_t c);
bool IsUpper(char16_t c);
bool IsLower(char16_t c);
bool IsDigit(char16_t c);
bool IsWhiteSpace(char16_t c);
// The two units of a character beyond U+FFFF, such as an emoji.
constexpr bool IsHighSurrogate(char16_t c) { return c >= 0xD800 && c <= 0xDBFF; }
constexpr bool IsLowSurrogate(char16_t c) { return c >= 0xDC00 && c <= 0xDFFF; }
/// Whether the position lies between the two units of such a character, which no caret may do.
constexpr bool IsWithinPair(std::u16string_view text, int position) {
    return position > 0 && size_t(position) < text.size() && IsHighSurrogate(text[size_t(position) - 1]) &&
           IsLowSurrogate(text[size_t(position)]);
}
char16_t ToUpper(char16_t c);
char16_t ToLower(char16_t c);
} // namespace Char

} // namespace Script
