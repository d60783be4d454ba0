#include "Runtime/Scripting/ScriptLog.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Threads/ThreadID.h"
#include "ScriptCore/Exception.h"

/// The innermost exception gives the message; each one around it is a line between their traces.
static void Extract(const std::exception_ptr& thrown, std::string& message, std::string& trace) {
    try {
        std::rethrow_exception(thrown);
    } catch (const Script::Exception& exception) {
        const std::string text = exception.Name() + (exception.text.empty() ? "" : ": ") + exception.text;
        if (exception.inner) {
            Extract(exception.inner, message, trace);
            trace += "Rethrown as " + text + "\n";
        } else
            message += text;
        trace += exception.StackTrace();
    } catch (const std::exception& exception) { message += exception.what(); } catch (...) {
        message += "an exception of an unknown class";
    }
}

void LogScriptException(InstanceID about, std::string_view prefix) {
    std::string message(prefix), trace;
    Extract(std::current_exception(), message, trace);
    DispatchDiagnostic(message.c_str(), trace.c_str(), trace.c_str(), 0, "", -1, kReportException, about);
}

void LogStackTraceHook(const char*, std::string& scriptStackTrace, std::string& consoleStackTrace, int, std::string&,
                       int&, int mode, int32_t) {
    constexpr int kFromScript = 0x4000, kBringsItsOwn = 0x40000;
    if (!(mode & kFromScript) || mode & kBringsItsOwn || !IsMainThread()) return;
    std::string trace = Script::StackTrace().ToString();
    const size_t logger = trace.rfind("UlmarEngine::Debug::"); // up to there it is about logging
    if (logger != trace.npos) trace.erase(0, trace.find('\n', logger) + 1);
    scriptStackTrace = consoleStackTrace = trace;
}

void InvokeScriptLogCallback(const char* message, const char* stackTrace, LogType type) {
    ScriptingInvocation("UlmarEngine.Application", "CallLogCallback")
        .Push(message)
        .Push(stackTrace)
        .Push(int32_t(type))
        .InvokeDiscardingException();
}
