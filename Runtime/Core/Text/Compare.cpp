#include "Runtime/Core/Text/Compare.h"
#include <algorithm>

void ToLowerInPlace(std::string& text) {
    for (char& c : text) c = ToLower(c);
}

std::string ToLower(std::string_view text) {
    std::string result(text);
    ToLowerInPlace(result);
    return result;
}

template <class Fold> static int Compare(std::string_view a, std::string_view b, Fold fold) {
    for (size_t i = 0; i < std::max(a.size(), b.size()); i++) {
        signed char x = i < a.size() ? fold(a[i]) : 0, y = i < b.size() ? fold(b[i]) : 0;
        if (x != y) return x - y;
    }
    return 0;
}

int StrCmp(std::string_view a, std::string_view b) {
    return Compare(a, b, [](char c) { return c; });
}

int StrICmp(std::string_view a, std::string_view b) {
    return Compare(a, b, [](char c) { return ToLower(c); });
}
