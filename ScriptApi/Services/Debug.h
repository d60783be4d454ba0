#pragma once
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// Writes to the log. The context is the object that a message is about. Log and LogError accept a null message; the
/// others throw NullReferenceException.
struct Debug {
    static void Log(const Value& message, const Ref<Object>& context = nullptr);
    static void LogWarning(const Value& message, const Ref<Object>& context = nullptr);
    static void LogError(const Value& message);
    static void LogError(const Value& message, const Ref<Object>& context);
    /// Logs an exception in the same way as one that leaves a message method.
    static void LogException(const std::exception& exception, const Ref<Object>& context = nullptr);

    static void DrawLine(const Vector3& start, const Vector3& end, const Color& color); ///< drawn only by editors
    static bool isDebugBuild();
};

} // namespace UlmarEngine
