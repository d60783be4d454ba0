#pragma once
#include "ScriptApi/Script.h"

namespace UlmarEngine {

/// Stack traces as the log shows them: a function a line, the innermost first.
struct StackTraceUtility {
    static void SetProjectFolder(const String& folder); ///< files below it are named from there

    static String ExtractStackTrace(); ///< of the caller
    static String ExtractFormattedStackTrace(const StackTrace& stackTrace);

    /// "what went wrong\ntrace"
    static String ExtractStringFromException(const std::exception& exception);
    /// The innermost exception gives the message, and its trace comes first; a line tells of each one around it.
    static void ExtractStringFromExceptionInternal(const std::exception& exceptiono, String& message,
                                                   String& stackTrace);

    static bool IsSystemStacktraceType(const String& name); ///< no function of the game
    /// Tidies a trace that another runtime may have written, and leaves out what only carries calls from one function
    /// to the next.
    static String PostprocessStacktrace(const String& oldString, bool stripEngineInternalInformation);
};

} // namespace UlmarEngine
