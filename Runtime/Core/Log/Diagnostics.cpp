#include "Runtime/Core/Log/Diagnostics.h"
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/Log/HookScope.h"
#include "Runtime/Core/Log/RepeatedReports.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Core/ThreadID.h"
#include <atomic>
#include <cstdarg>
#include <cstring>

// Nothing here allocates unless a hook does, since the memory manager reports too.

static std::atomic<ReportObserver> s_Observer;
static std::atomic<LogPreprocessHook> s_PreprocessHook;
static std::atomic<ScriptLogCallback> s_ScriptLogCallback;
static std::atomic<bool> s_ScriptLogIsThreaded;
static std::atomic<uint32_t> s_ErrorCount;
static thread_local bool s_InPreprocessHook, s_IsDispatching;

uint32_t CountReportedErrors() { return s_ErrorCount; }
void SetReportObserver(ReportObserver observer) { s_Observer = observer; }
void SetLogPreprocessHook(LogPreprocessHook hook) { s_PreprocessHook = hook; }
void SetScriptLogCallback(ScriptLogCallback callback, bool threaded) {
    s_ScriptLogIsThreaded = threaded;
    s_ScriptLogCallback = callback;
}

void RunWithoutReports(void (*function)()) {
    const HookScope scope(s_IsDispatching);
    function();
}

void LogDiagnostic(const char* message, int errorNumber, const char* file, int line, int mode, int32_t instanceID,
                   int32_t identifier) {
    std::string scriptTrace, consoleTrace, place;
    if (LogPreprocessHook hook = s_PreprocessHook)
        if (HookScope scope(s_InPreprocessHook); scope) {
            place = file;
            hook(message, scriptTrace, consoleTrace, errorNumber, place, line, mode, instanceID);
            file = place.c_str();
        }
    DispatchDiagnostic(message, scriptTrace.c_str(), consoleTrace.c_str(), errorNumber, file, line, mode, instanceID,
                       identifier);
}

void ReportFormatted(const char* file, int line, int mode, int32_t instanceID, const char* format, ...) {
    char text[kFormatLimit];
    va_list arguments;
    va_start(arguments, format);
    FormatIntoBuffer(text, sizeof text, format, arguments);
    va_end(arguments);
    LogDiagnostic(text, 0, file, line, mode, instanceID);
}

// Groups of mode bits. A report belongs to the first group that shares a bit with its mode.
constexpr int kExceptionBit = 0x20000, kErrorBits = 0x102951, kAssertBit = 0x2, kWarningBits = 0x1280;
constexpr int kConsoleLogBits = 0x404, kConsoleWarningBits = 0x280;

static LogType GetLogType(int mode) {
    if (mode & kExceptionBit) return LogType::Exception;
    if (mode & kErrorBits) return LogType::Error;
    if (mode & kAssertBit) return LogType::Assert;
    return mode & kWarningBits ? LogType::Warning : LogType::Log;
}

/// Some script errors, exceptions among them, are plain lines on the console.
static ConsoleLine GetConsoleLine(int mode) {
    if (mode & kConsoleLogBits) return ConsoleLine::Log;
    if (mode & kConsoleWarningBits) return ConsoleLine::Warning;
    return mode & kAssertBit ? ConsoleLine::Assert : ConsoleLine::Error;
}

/// True for the engine's own errors and warnings, false for what scripts log or throw.
static bool IsEngineFault(int mode) {
    return !(mode & (kReportIsFromScript | kExceptionBit)) && GetLogType(mode) != LogType::Log;
}

void DispatchDiagnostic(const char* message, const char* scriptStackTrace, const char* consoleStackTrace,
                        int errorNumber, const char* file, int line, int mode, int32_t instanceID, int32_t) {
    const HookScope scope(s_IsDispatching);
    if (!scope) return;
    if (const LogType type = GetLogType(mode); type != LogType::Log && type != LogType::Warning) ++s_ErrorCount;
    if (ReportObserver observer = s_Observer) observer(message, mode, instanceID);

    ScriptLogCallback callback = s_ScriptLogCallback;
    if (callback && (s_ScriptLogIsThreaded || IsMainThread())) callback(message, scriptStackTrace, GetLogType(mode));

    if (IsEngineFault(mode)) {
        const uint32_t count = CountReport(message, mode, file, line);
        if (count > 1 && IsPowerOfTen(count))
            PrintConsoleLine(GetConsoleLine(mode), "%s (reported %u times by now)\n", message, count);
        if (count > 1) return;
    }

    // File and line follow the message, or have a line of their own after a message of several lines.
    const char* feed = consoleStackTrace ? "\n" : "";
    const char* trace = consoleStackTrace ? consoleStackTrace : "";
    bool isLong = consoleStackTrace || strchr(message, '\n');
    const char *gap = isLong ? " \n" : " ", *end = isLong ? "\n\n" : "\n";
    if (errorNumber)
        PrintConsoleLine(GetConsoleLine(mode), "%s%s%s%s(Error: %li Filename: %s Line: %li)%s", message, feed, trace,
                         gap, long(errorNumber), file, long(line), end);
    else
        PrintConsoleLine(GetConsoleLine(mode), "%s%s%s%s(Filename: %s Line: %li)%s", message, feed, trace, gap, file,
                         long(line), end);
}
