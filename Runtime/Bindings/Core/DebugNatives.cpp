#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/Object.h"

using Script::Ref;

static void Log(int32_t level, const Script::String& text, const Ref<UlmarEngine::Object>& context) {
    const int mode = level == 0 ? kReportScriptLog : level == 1 ? kReportScriptWarning : kReportScriptError;
    LogDiagnostic(text.Utf8().c_str(), 0, "", -1, mode, context.GetStoredID());
}
static void LogException(const std::exception& exception, const Ref<UlmarEngine::Object>& context) {
    LogScriptException(exception, context.GetStoredID());
}

void BindDebugNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Debug::Internal_Log", Log);
    binder.Bind("UlmarEngine.Debug::Internal_LogException", LogException);
    binder.Bind(
        "UlmarEngine.Debug::INTERNAL_CALL_DrawLine", // these lines are shown only in an editor
        +[](const UlmarEngine::Vector3&, const UlmarEngine::Vector3&, const UlmarEngine::Color&, float, bool) {});
}
