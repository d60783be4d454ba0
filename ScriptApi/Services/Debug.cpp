/*
 * Turns script log calls into calls of engine functions that are bound by name. A message is first
 * made into text by TextOrNull or Text, which differ in how they treat null, and then goes out
 * with its level and context. Exceptions, lines and the debug flag are passed on directly, and
 * nothing is kept here between calls.
 */
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/LogLevel.h"

namespace UlmarEngine {
namespace {
Native<void(LogLevel level, const String& text, const Ref<Object>& context)> internalLog{
    "UlmarEngine.Debug::Internal_Log"};
Native<void(const std::exception& exception, const Ref<Object>& context)> internalLogException{
    "UlmarEngine.Debug::Internal_LogException"};
Native<void(const Vector3& start, const Vector3& end, const Color& color, float duration, bool depthTest)> drawLine{
    "UlmarEngine.Debug::INTERNAL_CALL_DrawLine"};
Native<bool()> getIsDebugBuild{"UlmarEngine.Debug::get_isDebugBuild"};

String TextOrNull(const Value& message) { return message == nullptr ? "Null" : message.ToString(); }
// Throws before internalLog is reached, so a null message leaves no log entry.
String Text(const Value& message) {
    if (message == nullptr) throw NullReferenceException("There is no message to log.");
    return message.ToString();
}
} // namespace

void Debug::Log(const Value& message, const Ref<Object>& context) {
    internalLog(LogLevel::Log, TextOrNull(message), context);
}
void Debug::LogWarning(const Value& message, const Ref<Object>& context) {
    internalLog(LogLevel::Warning, Text(message), context);
}
void Debug::LogError(const Value& message) { internalLog(LogLevel::Error, TextOrNull(message), nullptr); }
void Debug::LogError(const Value& message, const Ref<Object>& context) {
    internalLog(LogLevel::Error, Text(message), context);
}
void Debug::LogException(const std::exception& exception, const Ref<Object>& context) {
    internalLogException(exception, context);
}

// The duration of 0 and the depth test are fixed here; callers can't choose them.
void Debug::DrawLine(const Vector3& start, const Vector3& end, const Color& color) {
    drawLine(start, end, color, 0, true);
}
bool Debug::isDebugBuild() { return getIsDebugBuild(); }

} // namespace UlmarEngine
