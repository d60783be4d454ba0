#include "Runtime/Core/Text/Replace.h"

void ReplaceAll(std::string& text, std::string_view needle, std::string_view replacement, size_t start) {
    if (needle.empty()) return;
    while ((start = text.find(needle, start)) != text.npos) {
        text.replace(start, needle.size(), replacement);
        start += replacement.size();
    }
}
