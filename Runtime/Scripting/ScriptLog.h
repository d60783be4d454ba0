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

/// Adds the functions that were running to what scripts write to the log, and to what the engine reports while a script
/// runs, which probably caused it. At other times they cost more than they say.
void LogStackTraceHook(const char* message, std::string& scriptStackTrace, std::string& consoleStackTrace,
                       int errorNumber, std::string& file, int& line, int mode, int32_t instanceID);

/// Tells the handler that a script registered; for SetScriptLogCallback.
void InvokeScriptLogCallback(const char* message, const char* stackTrace, LogType type);

/// Stands around engine code that goes on with its objects after a report, which the handler could destroy. Reports
/// wait until the scope ends, or until a running script logs something itself.
class ScriptLogDelay {
public:
    ScriptLogDelay();
    ~ScriptLogDelay();
    ScriptLogDelay(const ScriptLogDelay&) = delete;
    ScriptLogDelay& operator=(const ScriptLogDelay&) = delete;
};
