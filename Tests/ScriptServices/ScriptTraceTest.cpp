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

class Lighthouse : public ScriptBehaviour {
public:
    static void Describe(Description<Lighthouse>& type) {
        type.Class<ScriptBehaviour>("Lighthouse");
        type.Method("Update", &Lighthouse::Update);
        type.Method("Blink", &Lighthouse::Blink);
        type.Method("Break", &Lighthouse::Break);
        type.Method("Reach", &Lighthouse::Reach);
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
    auto lighthouse = world.Add<Lighthouse>();
    world.RunFrame();
    EXPECT_EQ(TakeTrace(), "Lighthouse::Signal(int)\nLighthouse::Update()\n");
    lighthouse->SetEnabled(false);

    lighthouse->StartCoroutine("Blink", 1.0f);
    world.RunFrame();
    EXPECT_EQ(TakeTrace(), "Lighthouse::Blink(float)\n");

    lighthouse->gameObject()->SendMessage("Break");
    EXPECT_EQ(TakeTrace(), "Lighthouse::Break()\n");
    lighthouse->gameObject()->SendMessage("Reach");
    EXPECT_THAT(TakeTrace(),
                testing::MatchesRegex("(UlmarEngine::Transform::GetChild.int. const\n)?Lighthouse::Reach..\n"));
    EXPECT_EQ(TakeReports().size(), 2u);
}
