#pragma once
#include "ScriptApi/Script.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {

/// Fills texts in: UlmarString::Format("{0} coins", 5).
struct UlmarString {
    template <class... A> static String Format(const String& fmt, const A&... args) {
        return Script::Format(fmt, args...);
    }
};

} // namespace UlmarEngine
