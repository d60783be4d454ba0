#pragma once
#include "ScriptCore/Type.h"

namespace Script {

String FormatValues(const String& format, std::span<const Value> arguments);

/// Format("{0} of {1:F1}, {2,8}", name, speed, 3): arguments by number, each with a width (below 0: to the left) and a
/// format for numbers if need be; {{ and }} are braces. FormatException tells what is wrong with the text.
template <class... A> String Format(const String& format, const A&... arguments) {
    std::initializer_list<Value> values{Value(arguments)...};
    return FormatValues(format, {values.begin(), values.size()});
}

} // namespace Script
