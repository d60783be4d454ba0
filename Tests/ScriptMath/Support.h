#pragma once
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptCore/Equality.h"
#include <gmock/gmock.h>

namespace UlmarEngine {
void PrintTo(const auto& value, std::ostream* out) requires requires { value.ToString().Utf8(); }
{ *out << value.ToString().Utf8(); }
} // namespace UlmarEngine

/// To the last bit, but for the sign of 0; a NaN is a NaN.
MATCHER_P(Is, expected, "") { return Script::AreEqual(arg, expected); }

/// What the engine does for math types works without an engine.
struct ScriptMath : testing::Test {
    ScriptMath() {
        Script::NativeBinder binder;
        BindMathNatives(binder);
    }
};
