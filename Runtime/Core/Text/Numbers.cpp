#include "Runtime/Core/Text/Numbers.h"
#include "Runtime/Core/Text/Compare.h"
#include <algorithm>
#include <cstdlib>
#include <limits>

static bool IsDigit(char c) { return c >= '0' && c <= '9'; }

int StringToInt(const char* text) {
    using Limits = std::numeric_limits<int>;
    return int(std::clamp<long>(strtol(text, nullptr, 10), Limits::min(), Limits::max()));
}

float SimpleStringToFloat(std::string_view text, size_t* length) {
    size_t i = 0;
    auto digit = [&] { return i < text.size() && IsDigit(text[i]); };
    bool negative = text.starts_with('-');
    if (negative || text.starts_with('+')) i++;

    double value = 0;
    for (; digit(); i++) value = value * 10 + (text[i] - '0');
    if (i < text.size() && text[i] == '.') {
        i++;
        for (double weight = 0.1; digit(); i++, weight *= 0.1) value += (text[i] - '0') * weight;
    }
    if (length) *length = i;
    return float(negative ? -value : value);
}

/// Orders versions of the same number: development, alpha, beta, final release, patch.
static unsigned GetReleaseStage(char letter) {
    switch (ToLower(letter)) {
    case 'a': return 0x4;
    case 'b': return 0x6;
    case 'd': return 0x2;
    case 'f':
    case 'r': return 0x8;
    case 'p': return 0xA;
    default: return 0;
    }
}

uint32_t VersionStringToNumber(std::string_view text) {
    if (text.empty()) return 0;
    size_t i = 0;
    auto takeDigit = [&] { return unsigned(text[i++] - '0'); };
    auto takeAfterPoint = [&]() -> unsigned {
        if (i >= text.size() || text[i] != '.') return 0;
        i++;
        return i < text.size() ? takeDigit() : 0;
    };

    unsigned major = takeDigit();
    if (i < text.size() && text[i] >= '0' && text[i] <= '8') major = major * 10 + takeDigit();
    unsigned minor = takeAfterPoint(), fix = takeAfterPoint();
    char letter = i < text.size() ? text[i++] : 'r';
    unsigned build = 0;
    for (int digits = 0; digits < 3 && i < text.size() && IsDigit(text[i]); digits++) build = build << 4 | takeDigit();
    return (major / 10 % 10) << 28 | (major % 10) << 24 | (minor % 10) << 20 | (fix % 10) << 16 |
           GetReleaseStage(letter) << 12 | build;
}
