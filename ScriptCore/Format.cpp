#include "ScriptCore/Format.h"

#include <cstdlib>

#include "ScriptCore/Exception.h"

namespace Script {

String FormatValues(const String& format, std::span<const Value> arguments) {
    if (format == nullptr) throw ArgumentNullException("A format is missing.");
    std::string text = format.Utf8(), out;
    auto fail = [&](const char* why) { throw FormatException("\"" + text + "\" " + why); };
    for (size_t i = 0; i < text.size(); ++i) {
        char c = text[i];
        if (c != '{' && c != '}') {
            out += c;
        } else if (i + 1 < text.size() && text[i + 1] == c) {
            out += c;
            ++i;
        } else {
            size_t end = text.find('}', i);
            if (c == '}' || end == text.npos) fail("has a brace without its partner.");
            char* at = &text[i + 1];
            if (*at < '0' || *at > '9') fail("has braces without a number.");
            size_t number = std::strtoul(at, &at, 10);
            long width = *at == ',' ? std::strtol(at + 1, &at, 10) : 0;
            if (*at != ':' && *at != '}') fail("has braces with more than a number, a width and a format.");
            if (number >= arguments.size()) fail("asks for an argument that is missing.");
            if (std::labs(width) > 10000) fail("has a width that can't be meant.");

            std::string_view ofValue(at, &text[end]);
            if (!ofValue.empty()) ofValue.remove_prefix(1);
            String value = arguments[number].ToString(ofValue);
            std::string padding(size_t(std::max(0L, std::labs(width) - value.Length())), ' ');
            out += width < 0 ? value.Utf8() + padding : padding + value.Utf8();
            i = end;
        }
    }
    return out;
}

} // namespace Script
