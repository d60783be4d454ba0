#pragma once
#include "Runtime/Core/Log/Diagnostics.h"
#include "Runtime/Objects/ClassRegistry.h"
#include "ScriptCore/StackTrace.h"
#include <exception>
#include <string_view>

/// In a catch block: logs the exception that left script code, with the functions that were running.
void LogScriptException(InstanceID about, std::string_view prefix = {});
void LogScriptException(const std::exception& exception, InstanceID about, std::string_view prefix = {});

using Script::ScriptCallScope;

/// Adds a stack trace to what scripts log, and to what the engine reports while a script runs, which has probably
/// caused it. Other reports get none, since it would cost time and say little.
void LogStackTraceHook(const char* message, std::string& scriptStackTrace, std::string& consoleStackTrace,
                       int errorNumber, std::string& file, int& line, int mode, int32_t instanceID);

/// Passes a report to the handler that a script has registered. To be installed with SetScriptLogCallback.
void InvokeScriptLogCallback(const char* message, const char* stackTrace, LogType type);

/// Delays reports to the script's handler until the scope ends, or until a running script logs something itself. For
/// engine code that uses objects after a report, since the handler could destroy them.
class ScriptLogDelay {
public:
    ScriptLogDelay();
    ~ScriptLogDelay();
    ScriptLogDelay(const ScriptLogDelay&) = delete;
    ScriptLogDelay& operator=(const ScriptLogDelay&) = delete;
};
