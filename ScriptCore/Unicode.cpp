#include "ScriptCore/Unicode.h"

#include <algorithm>

#include <unicode/uchar.h>

namespace Script {

static constexpr char16_t kBroken = 0xFFFD;

std::u16string ToUtf16(std::string_view utf8) {
    std::u16string out;
    out.reserve(utf8.size());
    for (size_t i = 0; i < utf8.size();) {
        auto unit = [&](size_t at) { return at < utf8.size() ? uint8_t(utf8[at]) : uint8_t(0); };
        uint8_t first = unit(i++);
        if (first < 0x80) {
            out += first;
            continue;
        }
        int more = first >= 0xC2 && first < 0xE0   ? 1
                   : (first & 0xF0) == 0xE0        ? 2
                   : first >= 0xF0 && first < 0xF5 ? 3
                                                   : 0;
        char32_t point = first & (0x3F >> more);
        // The second byte has a narrower range where overlong forms, surrogates and codes above 0x10FFFF must not pass.
        uint8_t low = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
        uint8_t high = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
        int left = more;
        for (; left && unit(i) >= low && unit(i) <= high; --left, low = 0x80, high = 0xBF)
            point = point << 6 | (unit(i++) & 0x3F);
        if (!more || left)
            out += kBroken;
        else if (point < 0x10000)
            out += char16_t(point);
        else {
            out += char16_t(0xD7C0 + (point >> 10));
            out += char16_t(0xDC00 | (point & 0x3FF));
        }
    }
    return out;
}

std::string ToUtf8(std::u16string_view utf16) {
    const auto end = std::find_if(utf16.begin(), utf16.end(), [](char16_t unit) { return unit >= 0x80; });
    std::string out(utf16.begin(), end); // most texts are ASCII throughout
    for (size_t i = out.size(); i < utf16.size(); ++i) {
        char32_t point = utf16[i];
        if (point < 0x80) {
            out += char(point);
            continue;
        }
        if ((point & 0xF800) == 0xD800) {
            bool pair = point < 0xDC00 && i + 1 < utf16.size() && (utf16[i + 1] & 0xFC00) == 0xDC00;
            point = pair ? 0x10000 + ((point & 0x3FF) << 10 | (utf16[++i] & 0x3FF)) : kBroken;
        }
        if (point < 0x800)
            out += char(0xC0 | point >> 6);
        else {
            if (point < 0x10000)
                out += char(0xE0 | point >> 12);
            else {
                out += char(0xF0 | point >> 18);
                out += char(0x80 | (point >> 12 & 0x3F));
            }
            out += char(0x80 | (point >> 6 & 0x3F));
        }
        out += char(0x80 | (point & 0x3F));
    }
    return out;
}

std::u16string_view Truncate(std::u16string_view text, size_t limit) {
    if (text.size() <= limit) return text;
    return text.substr(0, limit > 0 && Char::IsHighSurrogate(text[limit - 1]) ? limit - 1 : limit);
}

bool Char::IsLetter(char16_t c) { return u_charType(c) >= U_UPPERCASE_LETTER && u_charType(c) <= U_OTHER_LETTER; }
bool Char::IsUpper(char16_t c) { return u_charType(c) == U_UPPERCASE_LETTER; }
bool Char::IsLower(char16_t c) { return u_charType(c) == U_LOWERCASE_LETTER; }
bool Char::IsDigit(char16_t c) { return u_charType(c) == U_DECIMAL_DIGIT_NUMBER; }
bool Char::IsWhiteSpace(char16_t c) { return u_isUWhiteSpace(c); }
// Each unit is converted alone, so that a text keeps its length: "ß" stays, since its upper case has two letters.
char16_t Char::ToUpper(char16_t c) { return char16_t(u_toupper(c)); }
char16_t Char::ToLower(char16_t c) { return char16_t(u_tolower(c)); }

} // namespace Script
