#include "Runtime/Core/Report.h"
#include <atomic>
#include <cstdarg>
#include <cstdio>

static std::atomic<ReportObserver> s_Observer;

void SetReportObserver(ReportObserver observer) { s_Observer = observer; }

void LogDiagnostic(const char* message, int errorNumber, const char* file, int line, int mode, int32_t instanceID,
                   int32_t) {
    if (ReportObserver observer = s_Observer) observer(message, mode, instanceID);
    PrintToConsole("%s (Error: %li Filename: %s Line: %li)\n", message, long(errorNumber), file, long(line));
}

void ReportFormatted(const char* file, int line, int mode, int32_t instanceID, const char* format, ...) {
    char text[4096];
    va_list arguments;
    va_start(arguments, format);
    vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    LogDiagnostic(text, 0, file, line, mode, instanceID);
}

void PrintToConsole(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    vprintf(format, arguments);
    va_end(arguments);
}
