#pragma once
#include "ScriptCore/Type.h"

namespace Script {

String FormatValues(const String& format, std::span<const Value> arguments);

/// Format("{0} of {1:F1}, {2,8}", name, speed, 3): arguments by index, with an optional width (a negative one aligns
/// left) and an optional number format; {{ and }} stand for braces. A malformed text throws FormatException.
template <class... A> String Format(const String& format, const A&... arguments) {
    std::initializer_list<Value> values{Value(arguments)...};
    return FormatValues(format, {values.begin(), values.size()});
}

} // namespace Script
