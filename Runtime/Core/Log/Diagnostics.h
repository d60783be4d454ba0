#pragma once
#include <cstdint>
#include <string>

/// What scripts see a report as.
enum class LogType : int { Error, Assert, Warning, Log, Exception };

/// The second half of LogDiagnostic, for who brings stack traces of his own: the one for scripts may be empty, the one
/// for the console may be null.
void DispatchDiagnostic(const char* message, const char* scriptStackTrace, const char* consoleStackTrace,
                        int errorNumber, const char* file, int line, int mode, int32_t instanceID = 0,
                        int32_t identifier = 0);

/// Since the process began, on all threads: for tools that fail when anything went wrong.
uint32_t CountReportedErrors();

// What a hook reports itself is printed, without calling that hook again. Null removes a hook.

/// Sees each report of LogDiagnostic first: adds stack traces, and may name another file and line.
using LogPreprocessHook = void (*)(const char* message, std::string& scriptStackTrace, std::string& consoleStackTrace,
                                   int errorNumber, std::string& file, int& line, int mode, int32_t instanceID);
void SetLogPreprocessHook(LogPreprocessHook hook);

/// Lets scripts observe reports: those of the main thread, or of all threads when it is threaded.
using ScriptLogCallback = void (*)(const char* message, const char* stackTrace, LogType type);
void SetScriptLogCallback(ScriptLogCallback callback, bool threaded);
