#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// Stack traces as the log shows them: one function per line, the innermost first.
struct StackTraceUtility {
    static void SetProjectFolder(const String& folder); ///< paths of files below it are shown relative to it

    static String ExtractStackTrace(); ///< the trace of the caller
    static String ExtractFormattedStackTrace(const StackTrace& stackTrace);

    /// "what went wrong\ntrace"
    static String ExtractStringFromException(const std::exception& exception);
    /// The message is that of the innermost exception, whose trace comes first. Each exception around it adds a line.
    static void ExtractStringFromExceptionInternal(const std::exception& exception, String& message,
                                                   String& stackTrace);

    static bool IsSystemStacktraceType(const String& name); ///< true for functions that aren't the game's
    /// Tidies a trace that another runtime may have written, and removes functions that only forward calls.
    static String PostprocessStacktrace(const String& oldString, bool stripEngineInternalInformation);
};

} // namespace UlmarEngine
