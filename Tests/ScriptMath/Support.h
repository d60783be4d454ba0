#pragma once
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptCore/Equality.h"
#include <gmock/gmock.h>

/// Exact equality, except that 0 equals -0 and a NaN equals every NaN.
MATCHER_P(Is, expected, "") { return Script::AreEqual(arg, expected); }

/// Binds the engine's natives for math types, which need no running engine.
struct ScriptMath : testing::Test {
    ScriptMath() {
        Script::NativeBinder binder;
        BindMathNatives(binder);
    }
};
