#include "Runtime/Scripting/ScriptLog.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/StackTraceUtility.h"
#include <cassert>
#include <stdexcept>
#include <utility>
#include <vector>

using UlmarEngine::StackTraceUtility;

void LogScriptException(const std::exception& exception, InstanceID about, std::string_view prefix) {
    Script::String message, stackTrace;
    StackTraceUtility::ExtractStringFromExceptionInternal(exception, message, stackTrace);
    const std::string text = std::string(prefix) + message.Utf8(), trace = stackTrace.Utf8();
    DispatchDiagnostic(text.c_str(), trace.c_str(), trace.c_str(), 0, "", -1, kReportException, about);
}

void LogScriptException(InstanceID about, std::string_view prefix) {
    // Only the scripts' own exceptions know where they were thrown. The message of others names the script.
    std::string thrower(prefix);
    auto* script = DynamicCast<ScriptBehaviour>(IsMainThread() ? InstanceIDMap::Find(about) : nullptr);
    if (script && prefix.empty()) thrower.append(script->ScriptClassNameOrEmpty()).append(" threw a ");
    try {
        throw;
    } catch (const Script::Exception& exception) {
        LogScriptException(exception, about, prefix);
    } catch (const std::exception& exception) { LogScriptException(exception, about, thrower); } catch (...) {
        LogScriptException(std::runtime_error("an exception of an unknown class"), about, thrower);
    }
}

void LogStackTraceHook(const char*, std::string& scriptStackTrace, std::string& consoleStackTrace, int, std::string&,
                       int&, int mode, int32_t) {
    constexpr int kBringsItsOwn = 0x40000;
    // A fatal report may come from a lack of memory.
    if (mode & (kReportIsFatal | kBringsItsOwn) || !IsMainThread()) return;
    const bool isFromScript = mode & kReportIsFromScript;
    if (!isFromScript && !ScriptCallScope::IsInside()) return;
    std::string trace = StackTraceUtility::ExtractStackTrace().Utf8();
    // Its first lines are the functions that write the log.
    const size_t logger = trace.find(isFromScript ? "UlmarEngine::Debug::" : "ReportFormatted(");
    if (logger != trace.npos) trace.erase(0, trace.find('\n', logger) + 1);
    scriptStackTrace = StackTraceUtility::PostprocessStacktrace(trace, true).Utf8();
    consoleStackTrace = std::move(trace);
}

// ---- the scripts' handler

namespace {
struct UnheardReport {
    std::string message, stackTrace;
    LogType type;
};
std::vector<UnheardReport> s_UnheardReports; // oldest first
bool s_IsDelayed;

void DeliverReports() {
    for (const UnheardReport& report : std::exchange(s_UnheardReports, {}))
        ScriptingInvocation("UlmarEngine.Application", "CallLogCallback")
            .Push(report.message)
            .Push(report.stackTrace)
            .Push(UlmarEngine::LogType(report.type))
            .InvokeDiscardingException();
}
} // namespace

void InvokeScriptLogCallback(const char* message, const char* stackTrace, LogType type) {
    s_UnheardReports.push_back({message, stackTrace, type});
    if (!s_IsDelayed || ScriptCallScope::IsInside()) RunWithoutReports(DeliverReports);
}

ScriptLogDelay::ScriptLogDelay() {
    assert(!s_IsDelayed && "delays don't nest");
    s_IsDelayed = true;
}
ScriptLogDelay::~ScriptLogDelay() {
    s_IsDelayed = false;
    RunWithoutReports(DeliverReports);
}
