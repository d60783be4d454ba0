#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Object/Object.h"
#include "ScriptApi/Services/LogLevel.h"

namespace Api = UlmarEngine;

using Api::LogLevel;
using Script::Ref;

static ReportMode ReportModeOf(LogLevel level) {
    switch (level) {
    case LogLevel::Log: return kReportScriptLog;
    case LogLevel::Warning: return kReportScriptWarning;
    default: return kReportScriptError;
    }
}
static void Log(LogLevel level, const Script::String& text, const Ref<Api::Object>& context) {
    LogDiagnostic(text.Utf8().c_str(), 0, "", -1, ReportModeOf(level), context.GetStoredID());
}
static void LogException(const std::exception& exception, const Ref<Api::Object>& context) {
    LogScriptException(exception, context.GetStoredID());
}

void BindDebugNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Debug::Internal_Log", Log);
    binder.Bind("UlmarEngine.Debug::Internal_LogException", LogException);
    binder.Bind(
        "UlmarEngine.Debug::INTERNAL_CALL_DrawLine", // these lines are shown only in an editor
        +[](const Api::Vector3&, const Api::Vector3&, const Api::Color&, float, bool) {});
}
