// Stack traces hold only script functions, whichever way the engine has called them.
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>
#include <regex>

using namespace UlmarEngine;

namespace {
std::string s_Trace;

class LighthouseScript : public ScriptBehaviour {
public:
    static void Describe(Description<LighthouseScript>& type) {
        type.Class<ScriptBehaviour>("LighthouseScript");
        type.Method("Update", &LighthouseScript::Update);
        type.Method("Blink", &LighthouseScript::Blink);
        type.Method("Break", &LighthouseScript::Break);
        type.Method("Reach", &LighthouseScript::Reach);
    }

private:
    void Update() {
        Signal(3);
        ++m_Calls;
    }
    [[gnu::noinline]] void Signal(int32_t times) { Debug::Log(times + m_Calls, this); }
    Coroutine Blink(float seconds) {
        co_yield nullptr;
        Debug::Log(seconds);
    }
    void Break() { throw InvalidOperationException("dark"); }
    void Reach() { transform()->GetChild(7); } // the engine throws
    int32_t m_Calls = 0;
};

std::string TakeTrace() { // without file and line, which need debug information
    return std::regex_replace(std::exchange(s_Trace, ""), std::regex(R"( \(at .*\))"), "");
}
} // namespace

TEST(StackTraces, ShowTheScriptAndStopAtTheEngine) {
    ScriptWorld world;
    Application::RegisterLogCallback([](const String&, const String& trace, LogType) { s_Trace = trace.Utf8(); });
    auto lighthouse = world.Add<LighthouseScript>();
    world.RunFrame();
    EXPECT_EQ(TakeTrace(), "LighthouseScript::Signal(int)\nLighthouseScript::Update()\n");
    lighthouse->SetEnabled(false);

    lighthouse->StartCoroutine("Blink", 1.0f);
    world.RunFrame();
    EXPECT_EQ(TakeTrace(), "LighthouseScript::Blink(float)\n");

    lighthouse->gameObject()->SendMessage("Break");
    EXPECT_EQ(TakeTrace(), "LighthouseScript::Break()\n");
    lighthouse->gameObject()->SendMessage("Reach");
    EXPECT_THAT(TakeTrace(),
                testing::MatchesRegex("(UlmarEngine::Transform::GetChild.int. const\n)?LighthouseScript::Reach..\n"));
    EXPECT_EQ(TakeReports().size(), 2u);
}
