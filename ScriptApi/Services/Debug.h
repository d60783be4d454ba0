#pragma once
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// What scripts write to the log. The context is the object that it is about. Log and LogError take null for a message;
/// the others throw NullReferenceException.
struct Debug {
    static void Log(const Value& message, const Ref<Object>& context = nullptr);
    static void LogWarning(const Value& message, const Ref<Object>& context = nullptr);
    static void LogError(const Value& message);
    static void LogError(const Value& message, const Ref<Object>& context);
    /// As if it had left a message method.
    static void LogException(const std::exception& exception, const Ref<Object>& context = nullptr);

    static void DrawLine(const Vector3& start, const Vector3& end, const Color& color); ///< for editors
    static bool isDebugBuild();
};

} // namespace UlmarEngine
