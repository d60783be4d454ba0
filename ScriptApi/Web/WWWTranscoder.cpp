#include "ScriptApi/Web/WWWTranscoder.h"
#include <algorithm>
#include <charconv>

namespace UlmarEngine::WWWTranscoder {
namespace {
struct Escaping {
    uint8_t escapeChar, space;
    std::string_view forbidden; // printable characters that are escaped all the same
    const char* hexChars;
};
constexpr Escaping kURL = {'%', '+', "@&;:<>=?\"'/\\!#%+$,{}|^[]`", "0123456789abcdef"};
constexpr Escaping kQuotedPrintable = {'=', '_', "&;=?\"'%+_\\", "0123456789ABCDEF"};

bool IsPrintable(uint8_t c) { return c >= ' ' && c <= '~'; }

Bytes Encode(std::span<const uint8_t> input, const Escaping& how) {
    Bytes output;
    output.reserve(2 * input.size());
    for (uint8_t c : input) {
        if (c == ' ')
            output.Add(how.space);
        else if (IsPrintable(c) && how.forbidden.find(char(c)) == how.forbidden.npos)
            output.Add(c);
        else
            output.insert(output.end(), {how.escapeChar, uint8_t(how.hexChars[c / 16]), uint8_t(how.hexChars[c % 16])});
    }
    return output;
}

uint8_t Hex2Byte(char16_t high, char16_t low) {
    const char digits[] = {char(std::min<char16_t>(high, 0x7F)), char(std::min<char16_t>(low, 0x7F))};
    uint8_t value = 0;
    return std::from_chars(digits, std::end(digits), value, 16).ptr == std::end(digits) ? value : '?';
}

Bytes Decode(std::u16string_view input, const Escaping& how) {
    Bytes output;
    output.reserve(input.size());
    for (size_t i = 0; i < input.size(); ++i) {
        if (input[i] == how.escapeChar && i + 2 < input.size()) {
            output.Add(Hex2Byte(input[i + 1], input[i + 2]));
            i += 2;
        } else {
            output.Add(input[i] == how.space ? ' ' : uint8_t(input[i]));
        }
    }
    return output;
}
} // namespace

Bytes URLEncode(std::span<const uint8_t> toEncode) { return Encode(toEncode, kURL); }

String URLEncode(const String& toEncode, const Encoding& e) {
    return Encoding::ASCII.GetString(Encode(e.GetBytes(toEncode), kURL));
}

String QPEncode(const String& toEncode, const Encoding& e) {
    return Encoding::ASCII.GetString(Encode(e.GetBytes(toEncode), kQuotedPrintable));
}

// Runs of ASCII stand for bytes in the encoding; any other character was never escaped, and stays.
String URLDecode(const String& toDecode, const Encoding& e) {
    const auto isASCII = [](char16_t c) { return c < 0x80; };
    const std::u16string_view text = toDecode.View();
    std::u16string decoded;
    for (auto at = text.begin(); at != text.end();) {
        const auto runEnd = std::find_if_not(at, text.end(), isASCII);
        decoded += e.GetString(Decode({at, runEnd}, kURL)).View();
        at = std::find_if(runEnd, text.end(), isASCII);
        decoded.append(runEnd, at);
    }
    return String(decoded);
}

bool SevenBitClean(std::span<const uint8_t> input) { return std::ranges::all_of(input, IsPrintable); }
bool SevenBitClean(const String& s, const Encoding& e) { return SevenBitClean(e.GetBytes(s)); }

} // namespace UlmarEngine::WWWTranscoder
