#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// What scripts write to the log. The context is the object that it is about.
struct Debug {
    static void Log(const Value& message, const Ref<Object>& context = nullptr);
    static void LogWarning(const Value& message, const Ref<Object>& context = nullptr);
    static void LogError(const Value& message, const Ref<Object>& context = nullptr);

private:
    static void Write(int32_t level, const Value& message, const Ref<Object>& context);
};

} // namespace UlmarEngine
