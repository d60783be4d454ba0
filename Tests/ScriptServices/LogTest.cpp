#include "Runtime/Core/Report.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptApi/Services/StackTraceUtility.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>
#include <stdexcept>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
std::vector<std::string> s_Heard;
void Hear(const String& condition, const String&, UlmarEngine::LogType type) {
    s_Heard.push_back(std::to_string(int(type)) + " " + condition.Utf8());
    if (condition == "echo") Debug::LogWarning("an answer");
    if (condition == "fail") throw InvalidOperationException("deaf");
}
} // namespace

TEST(ScriptLog, LevelsAndNullMessages) {
    ScriptWorld world;
    Application::RegisterLogCallback(Hear);
    Debug::Log(1.5f);
    Debug::Log(nullptr);
    Debug::LogWarning("careful");
    Debug::LogError(nullptr);
    Debug::LogError("broken", New<GameObject>("Lamp"));
    Debug::LogException(std::runtime_error("foreign"));
    EXPECT_THROW(Debug::LogWarning(nullptr), NullReferenceException);
    EXPECT_THROW(Debug::LogError(nullptr, nullptr), NullReferenceException);
    EXPECT_THAT(std::exchange(s_Heard, {}),
                ElementsAre("3 1.5", "3 Null", "2 careful", "0 Null", "0 broken", HasSubstr("foreign")));
    TakeReports();
}

TEST(ScriptLog, TheCallbackMayLogAndFail) {
    ScriptWorld world;
    Application::RegisterLogCallback(Hear);
    Debug::Log("echo");
    Debug::Log("fail");
    EXPECT_THAT(std::exchange(s_Heard, {}), ElementsAre("3 echo", "3 fail"));
    EXPECT_THAT(TakeReports(), testing::IsEmpty()); // what the callback logs or throws is dropped
    Application::RegisterLogCallback(nullptr);
    Debug::Log("quiet");
    EXPECT_TRUE(s_Heard.empty());
    TakeReports();
}

TEST(ScriptLog, TheScriptThatThrewAForeignExceptionIsNamed) {
    struct Thrower : ScriptBehaviour {
        static void Describe(Description<Thrower>& type) {
            type.Class<ScriptBehaviour>("Thrower");
            type.Method("Awake", &Thrower::Awake);
        }
        void Awake() {
            Debug::LogException(std::out_of_range("logged"), this);
            throw std::out_of_range("awake");
        }
    };
    struct Stillborn : ScriptBehaviour {
        static void Describe(Description<Stillborn>& type) { type.Class<ScriptBehaviour>("Stillborn"); }
        Stillborn() { throw std::out_of_range("made"); }
    };
    ScriptWorld world;
    const auto thing = New<GameObject>("Thing");
    thing->AddComponent(&TypeOf<Thrower>());
    thing->AddComponent(&TypeOf<Stillborn>());
    EXPECT_THAT(TakeReports(), ElementsAre("std::out_of_range: logged", "Thrower threw a std::out_of_range: awake",
                                           "The constructor of Stillborn threw a std::out_of_range: made"));
}

struct Reporter : ScriptBehaviour {
    static void Describe(Description<Reporter>& type) {
        type.Class<ScriptBehaviour>("Reporter");
        type.Method("Awake", &Reporter::Awake);
    }
    void Awake() { Debug::Log("a script"); }
};

TEST(ScriptLog, ADelayHoldsTheCallbackBack) {
    ScriptWorld world;
    Application::RegisterLogCallback(Hear);
    {
        const ScriptLogDelay delay;
        ReportError("the engine");
        EXPECT_TRUE(s_Heard.empty());
        world.Add<Reporter>();
        EXPECT_THAT(std::exchange(s_Heard, {}), ElementsAre("0 the engine", "3 a script"));
        ReportError("echo");
        ReportError("the engine again");
    }
    EXPECT_THAT(std::exchange(s_Heard, {}), ElementsAre("0 echo", "0 the engine again"));
    EXPECT_THAT(TakeReports(), ElementsAre("the engine", "echo", "the engine again")); // without the answer
}

class Compass : public ScriptBehaviour {
public:
    static void Describe(Description<Compass>& type) {
        type.Class<ScriptBehaviour>("Compass");
        type.Method("Awake", &Compass::Awake);
    }
    void Awake() { transform()->SetRotation(Quaternion::LookRotation({0, 0, 0})); }
};

TEST(ScriptLog, ReportsThatAScriptCausesHaveItsTrace) {
    ScriptWorld world;
    static std::string s_Trace;
    Application::RegisterLogCallback(
        [](const String&, const String& stackTrace, UlmarEngine::LogType) { s_Trace = stackTrace.Utf8(); });
    world.Add<Compass>();
    EXPECT_THAT(s_Trace, HasSubstr("Compass::Awake()"));
    EXPECT_THAT(s_Trace, testing::Not(HasSubstr("ReportFormatted")));
    Quaternion::LookRotation({0, 0, 0}); // no script is running
    EXPECT_EQ(s_Trace, "");
}

TEST(StackTraces, TheInnermostExceptionGivesTheMessage) {
    std::exception_ptr inner = std::make_exception_ptr(ArgumentException("no key"));
    for (const char* text : {"no door", " "}) inner = std::make_exception_ptr(InvalidOperationException(text, inner));
    String message, trace;
    try {
        std::rethrow_exception(inner);
    } catch (const std::exception& exception) {
        StackTraceUtility::ExtractStringFromExceptionInternal(exception, message, trace);
        EXPECT_EQ(StackTraceUtility::ExtractStringFromException(exception), message + "\n" + trace);
    }
    EXPECT_EQ(message, "ArgumentException: no key");
    const int first = trace.IndexOf("\nRethrown as InvalidOperationException: no door\n");
    EXPECT_GT(first, 0);
    EXPECT_GT(trace.IndexOf("\nRethrown as InvalidOperationException\n"), first);
    EXPECT_THAT(StackTraceUtility::ExtractStackTrace().Utf8(),
                testing::StartsWith("StackTraces_TheInnermostExceptionGivesTheMessage_Test::TestBody()"));
}

TEST(StackTraces, Postprocessing) {
    StackTraceUtility::SetProjectFolder("/game/");
    struct {
        const char *trace, *plain, *stripped;
    } cases[] = {
        {"  at Door.Open () [0x0001c] in C:\\doors\\Door.cs:7 \n\n", "Door.Open () (at C:/doors/Door.cs:7)\n",
         "Door.Open () (at C:/doors/Door.cs:7)\n"},
        {"at Door.Open () [0x0] in <unknown>:0", "Door.Open ()\n", "Door.Open ()\n"},
        {"Door::Open() (at /game/Door.cpp:7)\n--- End ---\nstd::__invoke(Door)", "Door::Open() (at Door.cpp:7)\n",
         "Door::Open() (at Door.cpp:7)\n"},
        // Of the engine's functions, the one that the game called is left.
        {"UlmarEngine::A() (at A.cpp:1)\nUlmarEngine::B() (at B.cpp:2)\nDoor::Open()\nUlmarMain(int)\nmain",
         "UlmarEngine::A() (at A.cpp:1)\nUlmarEngine::B() (at B.cpp:2)\nDoor::Open()\nUlmarMain(int)\nmain\n",
         "UlmarEngine::B()\nDoor::Open()\n"},
        {"UlmarEngine::A() (at A.cpp:1)\n", "UlmarEngine::A() (at A.cpp:1)\n", "UlmarEngine::A()\n"},
        {"(call [3]\nDoor::Open()", "(call [3]\nDoor::Open()\n", "Door::Open()\n"},
    };
    for (auto& each : cases) {
        EXPECT_EQ(StackTraceUtility::PostprocessStacktrace(each.trace, false).Utf8(), each.plain);
        EXPECT_EQ(StackTraceUtility::PostprocessStacktrace(each.trace, true).Utf8(), each.stripped);
    }
    EXPECT_EQ(StackTraceUtility::PostprocessStacktrace(nullptr, true), "");
    StackTraceUtility::SetProjectFolder("");
    EXPECT_TRUE(StackTraceUtility::IsSystemStacktraceType("UlmarEngine::Debug"));
    EXPECT_THROW(StackTraceUtility::IsSystemStacktraceType(nullptr), NullReferenceException);
}
