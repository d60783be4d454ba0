#pragma once
#include "ScriptCore/Value.h"
#include <string>
#include <utility>

/// What a test's fake natives were called with: "Play walk 1; Stop; ".
namespace CallLog {

inline std::string calls;

template <class... A> void Record(const char* name, const A&... arguments) {
    calls += name;
    ((calls += " " + Script::Value(arguments).ToString().Utf8()), ...);
    calls += "; ";
}

inline std::string TakeCalls() { return std::exchange(calls, {}); }

} // namespace CallLog
