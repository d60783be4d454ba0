#include "Tests/Support/Reports.h"
#include "Runtime/Core/Report.h"
#include <gtest/gtest.h>
#include <mutex>
#include <utility>

namespace {
std::mutex s_Mutex;
std::vector<std::string> s_Reports;

struct ReportListener : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { TakeReports(); }
    void OnTestEnd(const testing::TestInfo&) override {
        for (const std::string& report : TakeReports()) ADD_FAILURE() << "unexpected report: " << report;
    }
};
} // namespace

std::vector<std::string> TakeReports() {
    std::lock_guard lock(s_Mutex);
    return std::exchange(s_Reports, {});
}

void ObserveReports() {
    SetReportObserver([](const char* message, int mode, int32_t) {
        if (mode == kReportLog || mode == kReportScriptLog) return;
        std::lock_guard lock(s_Mutex);
        s_Reports.push_back(message);
    });
    testing::UnitTest::GetInstance()->listeners().Append(new ReportListener);
}
