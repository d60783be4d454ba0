#pragma once
#include <cstdint>

// Reporting, for every file of the engine. Runtime/Core/Log/ handles the reports.

/// How serious a report is, and where it comes from. None of them ends the process.
enum ReportMode : int {
    kReportError = 0x1,
    kReportAssert = 0x2,
    kReportLog = 0x4,
    kReportCorruptFile = 0x11,
    kReportWarning = 0x200,
    kReportScriptClassError = 0x804, // an error in a script's signatures, printed as a log line
    kReportScriptError = 0x4100,
    kReportScriptWarning = 0x4200,
    kReportScriptLog = 0x4400,
    kReportFatal = 0x8011, // the operation that reports it cannot go on
    kReportException = 0x20104,
};

/// The one way to say that something is wrong. It tells the scripts' log callback, prints and returns: the caller goes
/// on with what it can. Any thread may report.
void LogDiagnostic(const char* message, int errorNumber, const char* file, int line, int mode, int32_t instanceID = 0,
                   int32_t identifier = 0);

void ReportFormatted(const char* file, int line, int mode, int32_t instanceID, const char* format, ...)
    __attribute__((format(printf, 5, 6)));

/// printf-style. Say what went wrong, where (the file or object by name) and what to do about it.
#define ReportError(...) ReportFormatted(__FILE__, __LINE__, kReportError, 0, __VA_ARGS__)
#define ReportWarning(...) ReportFormatted(__FILE__, __LINE__, kReportWarning, 0, __VA_ARGS__)
#define ReportErrorAbout(instanceID, ...) ReportFormatted(__FILE__, __LINE__, kReportError, instanceID, __VA_ARGS__)

/// Prints plain output to the console. It isn't a report.
void PrintToConsole(const char* format, ...) __attribute__((format(printf, 1, 2)));

/// Called for every report, on the thread that makes it. Null removes it. For tests: see Tests/Support/Reports.h.
using ReportObserver = void (*)(const char* message, int mode, int32_t instanceID);
void SetReportObserver(ReportObserver observer);
