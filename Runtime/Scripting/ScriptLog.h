#pragma once
#include "Runtime/Core/Log/Diagnostics.h"
#include "Runtime/Objects/ClassRegistry.h"
#include <exception>
#include <string_view>

/// In a catch block: logs the exception that left script code, with the functions that were running.
void LogScriptException(InstanceID about, std::string_view prefix = {});
void LogScriptException(const std::exception& exception, InstanceID about, std::string_view prefix = {});

/// Adds the functions that were running to what scripts write to the log. Those of the engine's own reports cost more
/// than they say.
void LogStackTraceHook(const char* message, std::string& scriptStackTrace, std::string& consoleStackTrace,
                       int errorNumber, std::string& file, int& line, int mode, int32_t instanceID);

/// Tells the handler that a script registered; for SetScriptLogCallback.
void InvokeScriptLogCallback(const char* message, const char* stackTrace, LogType type);
