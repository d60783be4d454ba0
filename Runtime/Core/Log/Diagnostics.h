#pragma once
#include <cstdint>
#include <string>

// Bits of a report's mode (see ReportMode) that several places test.
constexpr int kReportIsFromScript = 0x4000;
constexpr int kReportIsFatal = 0x8000;

/// The kind of a report, as scripts see it.
enum class LogType : int { Error, Assert, Warning, Log, Exception };

/// The second half of LogDiagnostic, for callers with stack traces of their own. The one for scripts may be empty, the
/// one for the console may be null.
void DispatchDiagnostic(const char* message, const char* scriptStackTrace, const char* consoleStackTrace,
                        int errorNumber, const char* file, int line, int mode, int32_t instanceID = 0,
                        int32_t identifier = 0);

/// Errors since the process began, on all threads. Tools use it to fail when anything went wrong.
uint32_t CountReportedErrors();

// What the preprocess hook reports is printed, without calling it again. What the scripts' callback or the console's
// hook report is dropped. Null removes a hook.

/// Called first for each report of LogDiagnostic. Adds stack traces, and may change the file and line.
using LogPreprocessHook = void (*)(const char* message, std::string& scriptStackTrace, std::string& consoleStackTrace,
                                   int errorNumber, std::string& file, int& line, int mode, int32_t instanceID);
void SetLogPreprocessHook(LogPreprocessHook hook);

/// Lets scripts observe reports: only the main thread's, unless `threaded` is set.
using ScriptLogCallback = void (*)(const char* message, const char* stackTrace, LogType type);
void SetScriptLogCallback(ScriptLogCallback callback, bool threaded);

/// For scripts that hear a report later: what they report meanwhile on this thread is dropped, too.
void RunWithoutReports(void (*function)());
