/*
 * Follows a report from the diagnostic functions through the preprocess hook, which may add traces
 * and change the place, to the script callback and the console. The fixture's console hook stores
 * each line in s_Console behind the number of its type, and ObserveAsScript does the same for the
 * callback with s_Callback. Hooks, callback and repeat counts are global, so the fixture's
 * destructor resets them.
 */
#include "Runtime/Core/Report.h"
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/Log/Diagnostics.h"
#include "Runtime/Core/Log/RepeatedReports.h"
#include "Runtime/Core/Text/Format.h"
#include "Runtime/Threads/Thread.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
// The hooks are lambdas without captures, so what they receive has to be kept outside the fixture.
std::vector<std::string> s_Console, s_Callback;

struct ReportTest : testing::Test {
    ReportTest() {
        s_Console.clear();
        s_Callback.clear();
        SetConsoleLogHook([](ConsoleLine type, const char* format, va_list arguments) {
            s_Console.push_back(std::to_string(int(type)) + " " + FormatStringV(format, arguments));
            return 0;
        });
    }
    ~ReportTest() override {
        SetConsoleLogHook(nullptr);
        SetScriptLogCallback(nullptr, false);
        SetLogPreprocessHook(nullptr);
        // Without this, a report already printed by one test could be held back as a repeat in the
        // next.
        ForgetReportCounts();
        TakeReports();
    }
    // Returns the lines so far and leaves the list empty, so each check sees just what came after
    // the previous one.
    static std::vector<std::string> TakeConsole() { return std::exchange(s_Console, {}); }
    static void ObserveAsScript(bool threaded) {
        SetScriptLogCallback(
            [](const char* message, const char* trace, LogType type) {
                // Message and trace are joined without a separator, which is why a trace used
                // below begins with a space.
                s_Callback.push_back(std::to_string(int(type)) + " " + message + trace);
            },
            threaded);
    }
};
} // namespace

TEST_F(ReportTest, FileAndLineFollowTheMessage) {
    LogDiagnostic("Foo", 0, "", 12, kReportError);
    LogDiagnostic("", 0, "", 0, kReportError);
    // Without a trace, a one-line message keeps the place on its own line. A line break in the
    // message, or a trace, moves the place to a line below. An error number of 0 is left out.
    DispatchDiagnostic("a", "", nullptr, 5, "f", 1, kReportError);
    DispatchDiagnostic("a", "", nullptr, 0, "f", 2, kReportError);
    DispatchDiagnostic("a\nb", "", nullptr, 5, "f", 1, kReportError);
    DispatchDiagnostic("a", "", "trace", 0, "f", -1, kReportError);
    EXPECT_THAT(TakeConsole(),
                ElementsAre("0 Foo\n \n(Filename:  Line: 12)\n\n", "0 \n \n(Filename:  Line: 0)\n\n",
                            "0 a (Error: 5 Filename: f Line: 1)\n", "0 a (Filename: f Line: 2)\n",
                            "0 a\nb \n(Error: 5 Filename: f Line: 1)\n\n", "0 a\ntrace \n(Filename: f Line: -1)\n\n"));
}

TEST_F(ReportTest, ModesSelectLogTypesAndConsoleLines) {
    struct Case {
        int mode;
        LogType type;
        ConsoleLine line;
    };
    ObserveAsScript(false);
    // The log type and the console line are chosen separately: an exception reaches the callback
    // as Exception but the console as Log.
    for (Case c : {
             Case{kReportError, LogType::Error, ConsoleLine::Error},
             {kReportAssert, LogType::Assert, ConsoleLine::Assert},
             {kReportLog, LogType::Log, ConsoleLine::Log},
             {kReportWarning, LogType::Warning, ConsoleLine::Warning},
             {kReportFatal, LogType::Error, ConsoleLine::Error},
             {kReportScriptClassError, LogType::Error, ConsoleLine::Log},
             {kReportScriptLog, LogType::Log, ConsoleLine::Log},
             {kReportScriptWarning, LogType::Warning, ConsoleLine::Warning},
             {kReportScriptError, LogType::Error, ConsoleLine::Error},
             {kReportException, LogType::Exception, ConsoleLine::Log},
             {0x1000, LogType::Warning, ConsoleLine::Error},
         }) {
        LogDiagnostic("m", 0, "", 0, c.mode);
        EXPECT_THAT(std::exchange(s_Callback, {}), ElementsAre(std::to_string(int(c.type)) + " m")) << c.mode;
        EXPECT_THAT(TakeConsole(), ElementsAre(testing::StartsWith(std::to_string(int(c.line))))) << c.mode;
    }
}

TEST_F(ReportTest, PreprocessHookAddsTracesAndChangesFileAndLine) {
    ObserveAsScript(false);
    SetLogPreprocessHook([](const char*, std::string& scriptTrace, std::string& consoleTrace, int, std::string& file,
                            int& line, int, int32_t) {
        // Printing from the hook works and comes out ahead of the report, which is printed after
        // the hook returns.
        PrintToConsole("hook\n");
        scriptTrace = " at script";
        consoleTrace = "at code";
        file = "place";
        line = 7;
    });
    LogDiagnostic("m", 0, "", 1, kReportError);
    EXPECT_THAT(s_Callback, ElementsAre("0 m at script"));
    EXPECT_THAT(TakeConsole(), ElementsAre("5 hook\n", "0 m\nat code \n(Filename: place Line: 7)\n\n"));
}

TEST_F(ReportTest, HooksMayReportWithoutBeingCalledAgain) {
    SetLogPreprocessHook([](const char*, std::string&, std::string&, int, std::string&, int&, int, int32_t) {
        // The inner report skips this hook, which would otherwise call itself without end, and is
        // printed before the outer one.
        LogDiagnostic("from the hook", 0, "", 0, kReportError);
    });
    LogDiagnostic("m", 0, "", 0, kReportError);
    SetLogPreprocessHook(nullptr);
    EXPECT_THAT(TakeConsole(), ElementsAre(testing::StartsWith("0 from the hook"), testing::StartsWith("0 m")));

    SetScriptLogCallback(
        [](const char* message, const char*, LogType) {
            s_Callback.push_back(message);
            // Unlike a report from the preprocess hook, this one is dropped: it reaches neither
            // the callback nor the console.
            LogDiagnostic("from the callback", 0, "", 0, kReportWarning);
        },
        false);
    // The second pass shows that the callback is called again once the first report is done. The
    // counts are forgotten so that "m" is printed both times.
    for (int i = 0; i < 2; i++) {
        ForgetReportCounts();
        LogDiagnostic("m", 0, "", 0, kReportError);
        EXPECT_THAT(std::exchange(s_Callback, {}), ElementsAre("m"));
        EXPECT_THAT(TakeConsole(), ElementsAre(testing::StartsWith("0 m")));
    }

    SetConsoleLogHook([](ConsoleLine, const char* format, va_list arguments) {
        // Text printed inside the console hook is dropped, so just "line" is recorded.
        PrintToConsole("from the console hook\n");
        s_Console.push_back(FormatStringV(format, arguments));
        return 0;
    });
    PrintToConsole("line");
    EXPECT_THAT(TakeConsole(), ElementsAre("line"));
}

TEST_F(ReportTest, ScriptsObserveOtherThreadsOnlyOnRequest) {
    auto reportOnThread = [] {
        Thread thread;
        thread.Run(
            [](void*) -> void* {
                LogDiagnostic("m", 0, "", 0, kReportError);
                return nullptr;
            },
            nullptr);
        // Waiting makes sure that the thread has finished writing to the vectors before the test
        // reads them.
        thread.WaitForExit(false);
    };
    ObserveAsScript(false);
    reportOnThread();
    EXPECT_THAT(s_Callback, ElementsAre());
    // The second report equals the first, and would be missing from the console if it still
    // counted as a repeat.
    ForgetReportCounts();
    ObserveAsScript(true);
    reportOnThread();
    EXPECT_THAT(s_Callback, ElementsAre("0 m"));
    // The console got both reports; the threaded setting concerns the script callback alone.
    EXPECT_EQ(TakeConsole().size(), 2u);
}

TEST_F(ReportTest, RepeatedErrorsArePrintedOnceAndThenCounted) {
    ObserveAsScript(false);
    for (int frame = 0; frame < 100; ++frame) {
        LogDiagnostic("lost", 0, "f", 1, kReportError);
        LogDiagnostic("torn", 0, "f", 1, kReportWarning);
    }
    // The callback gets all 2 × 100 reports, while the console shows the first, tenth and
    // hundredth of each kind.
    EXPECT_EQ(s_Callback.size(), 200u);
    EXPECT_THAT(TakeConsole(),
                ElementsAre(testing::StartsWith("0 lost"), testing::StartsWith("2 torn"),
                            "0 lost (reported 10 times by now)\n", "2 torn (reported 10 times by now)\n",
                            "0 lost (reported 100 times by now)\n", "2 torn (reported 100 times by now)\n"));
    // Errors reported by scripts are not held back, so all three are printed.
    for (int i = 0; i < 3; ++i) LogDiagnostic("a script's own words", 0, "f", 1, kReportScriptError);
    EXPECT_EQ(TakeConsole().size(), 3u);

    // Nine rounds stay below the tenth repeat, which would print a count. The 1800 reports
    // therefore give 200 lines, one for each distinct message.
    constexpr int kObjects = 200;
    for (int frame = 0; frame < 9; ++frame)
        for (int object = 0; object < kObjects; ++object)
            LogDiagnostic(("lost " + std::to_string(object)).c_str(), 0, "f", 1, kReportError);
    EXPECT_EQ(TakeConsole().size(), size_t(kObjects)) << "many different reports must not reset each other's counts";
}

TEST_F(ReportTest, LongTextsArePrintedLineByLine) {
    PrintLongText("\r\n\r\nabc\r\n\r\ndef");
    EXPECT_THAT(TakeConsole(), ElementsAre("5 abc\n", "5 def\n"));
    PrintLongText(std::string(3000, 'x').c_str());
    // The sizes include "5 " in front and the line break, three characters together: 1023 + 1023 +
    // 954 = 3000.
    EXPECT_THAT(TakeConsole(), ElementsAre(testing::SizeIs(1026), testing::SizeIs(1026), testing::SizeIs(957)));
}

TEST(Reports, TestsObserveReportsAndPrintedText) {
    ReportError("wrong %i", 1);
    PrintToConsole("plain %i\n", 2);
    // Reports and printed text are gathered apart, so neither shows up in the other's result.
    EXPECT_THAT(TakeReports(), ElementsAre("wrong 1"));
    EXPECT_EQ(TakePrintedText(), "plain 2\n");
}
