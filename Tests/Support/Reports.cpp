/*
 * Collects what the engine reports and prints during a test, and turns reports that nobody took
 * into failures. The listener installs two hooks when a test starts and empties both stores; the
 * hooks fill them under one mutex, and the Take functions hand the contents over and clear them.
 */
#include "Tests/Support/Reports.h"
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Text/Format.h"
#include <gtest/gtest.h>
#include <mutex>
#include <sstream>
#include <utility>

namespace {
std::mutex s_Mutex;
std::vector<std::string> s_Reports;
std::string s_PrintedText;

void KeepReport(const char* message, int mode, int32_t) {
    if (mode == kReportLog || mode == kReportScriptLog) return;
    std::lock_guard lock(s_Mutex);
    s_Reports.push_back(message);
}

int KeepPrintedText(ConsoleLine type, const char* format, va_list arguments) {
    if (type != ConsoleLine::Plain) return 1;
    std::lock_guard lock(s_Mutex);
    s_PrintedText += FormatStringV(format, arguments);
    return 0;
}

/// Leaves out the list of OpenGL's extensions, which would bury the rest.
void ShowPrintedText() {
    std::istringstream text(TakePrintedText());
    for (std::string line; std::getline(text, line);)
        if (line.find(" GL_") == std::string::npos) puts(line.c_str());
}

struct ReportListener : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        SetReportObserver(KeepReport);
        SetConsoleLogHook(KeepPrintedText);
        // The results are dropped: this clears what an earlier test printed and didn't take.
        TakeReports();
        TakePrintedText();
    }
    void OnTestEnd(const testing::TestInfo& test) override {
        // Comes before the check for failure, since ADD_FAILURE makes the test fail and its
        // printed text is then shown too.
        for (const std::string& report : TakeReports()) ADD_FAILURE() << "unexpected report: " << report;
        if (test.result()->Failed()) ShowPrintedText();
    }
};
} // namespace

std::vector<std::string> TakeReports() {
    std::lock_guard lock(s_Mutex);
    return std::exchange(s_Reports, {});
}

std::string TakePrintedText() {
    std::lock_guard lock(s_Mutex);
    return std::exchange(s_PrintedText, {});
}

// gtest takes ownership of the listener.
void ObserveReports() { testing::UnitTest::GetInstance()->listeners().Append(new ReportListener); }
