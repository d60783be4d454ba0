#include "ScriptApi/Services/Debug.h"

namespace UlmarEngine {
namespace {
Native<void(int32_t level, const String& text, const Ref<Object>& context)> internalLog{
    "UlmarEngine.Debug::Internal_Log"};
} // namespace

void Debug::Write(int32_t level, const Value& message, const Ref<Object>& context) {
    internalLog(level, message == nullptr ? "Null" : message.ToString(), context);
}

void Debug::Log(const Value& message, const Ref<Object>& context) { Write(0, message, context); }
void Debug::LogWarning(const Value& message, const Ref<Object>& context) { Write(1, message, context); }
void Debug::LogError(const Value& message, const Ref<Object>& context) { Write(2, message, context); }

} // namespace UlmarEngine
