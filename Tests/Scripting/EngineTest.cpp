// Messages, method callers, asynchronous operations and logs, from the engine's side.
#include "Runtime/Objects/Loading/AsyncOperation.h"
#include "Runtime/Objects/Loading/UnusedAssets.h"
#include "Runtime/Objects/Messages/BuiltinMessages.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Scripting/ScriptLog.h"
#include "ScriptApi/Object/AsyncOperation.h"
#include "ScriptApi/Services/Debug.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using Script::Coroutine;
using Script::Description;
using Script::Ref;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
enum class Reason { None, Lost = 4 };
struct Player {
    int32_t index = 0;
    static void Describe(Description<Player>& type) { type.Struct("Player"); }
};

class Listener : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Description<Listener>& type);
    std::string log;
    Coroutine Load(Ref<UlmarEngine::AsyncOperation> operation) {
        co_yield operation;
        log += " loaded";
    }

private:
    void OnApplicationPause(bool paused) { log += paused ? " paused" : " goes on"; }
    void OnLevelWasLoaded(int32_t level) { log += " level " + std::to_string(level); }
    void OnJointBreak(double force) { log += " broken " + std::to_string(int(force)); }
    void OnDisconnectedFromServer(Reason reason) { log += " reason " + std::to_string(int(reason)); }
    void OnPlayerConnected(Player player) { log += " player " + std::to_string(player.index); }
    void OnParticleCollision(Ref<UlmarEngine::GameObject> other) { log += " hit by " + other->name().Utf8(); }
    void OnAnimatorMove() {}
    void OnWillRenderObject() {}
};
void Listener::Describe(Description<Listener>& type) {
    type.Class<ScriptBehaviour>("Listener");
    type.Method("OnApplicationPause", &Listener::OnApplicationPause);
    type.Method("OnLevelWasLoaded", &Listener::OnLevelWasLoaded);
    type.Method("OnJointBreak", &Listener::OnJointBreak);
    type.Method("OnDisconnectedFromServer", &Listener::OnDisconnectedFromServer);
    type.Method("OnPlayerConnected", &Listener::OnPlayerConnected);
    type.Method("OnParticleCollision", &Listener::OnParticleCollision);
    type.Method("OnAnimatorMove", &Listener::OnAnimatorMove);
    type.Method("OnWillRenderObject", &Listener::OnWillRenderObject);
}
} // namespace

TEST(ScriptEngine, MessagesOfTheEngineReachScripts) {
    ScriptWorld world;
    auto listener = world.Add<Listener>("Dust");
    GameObject& gameObject = Unwrap<GameObject>(&*listener->gameObject());
    SendMessageToAllActiveGameObjects(kOnApplicationPause(true));
    SendMessageToAllActiveGameObjects(kOnLevelWasLoaded(3));
    gameObject.SendMessage(kOnJointBreak(7));
    gameObject.SendMessage(kOnDisconnectedFromServer(4)); // becomes an enum, and the next number a structure
    gameObject.SendMessage(kOnPlayerConnected(2));
    gameObject.SendMessage(kOnParticleCollision(&gameObject));
    gameObject.SendMessage(kOnPreCull()); // Listener has no method for it
    EXPECT_EQ(listener->log, " paused level 3 broken 7 reason 4 player 2 hit by Dust");

    EXPECT_EQ(gameObject.GetMessagesMask(), unsigned(kWantsOnAnimatorMove | kWantsOnWillRenderObject));
    UlmarEngine::Object::DestroyImmediate(listener);
    EXPECT_EQ(gameObject.GetMessagesMask(), 0u);
}

namespace {
struct LevelCaller : ScriptMethodCaller {
    using ScriptMethodCaller::ScriptMethodCaller;
    static inline std::string log;
    int joins = 0;
    void Joined() override { log += behaviour.GetName() + (" joined " + std::to_string(++joins) + ", "); }
    void Left() override { log += "left, "; }
    void Ended() override { log += std::string(method.name) + " ended"; }
};
struct UnusedCaller : ScriptMethodCaller {
    using ScriptMethodCaller::ScriptMethodCaller;
    void Joined() override { FAIL(); }
};
} // namespace

TEST(ScriptEngine, CallersOfScriptMethodsKeepStateForEachBehaviour) {
    ScriptWorld world({[] {
        AddScriptMethodCaller<UnusedCaller>("OnGUI");
        AddScriptMethodCaller<LevelCaller>("OnLevelWasLoaded");
    }});
    auto one = world.Add<Listener>("One"), two = world.Add<Listener>("Two");
    one->SetEnabled(false);
    one->SetEnabled(true);
    EXPECT_EQ(std::exchange(LevelCaller::log, ""), "One joined 1, Two joined 1, left, One joined 2, ");

    ScriptBehaviour& behaviour = Unwrap<ScriptBehaviour>(&*one);
    EXPECT_EQ(behaviour.FindMethodCaller<UnusedCaller>(), nullptr);
    const LevelCaller* caller = behaviour.FindMethodCaller<LevelCaller>();
    UlmarEngine::Object::DestroyImmediate(one);
    EXPECT_EQ(std::exchange(LevelCaller::log, ""), "left, OnLevelWasLoaded ended");
    EXPECT_EQ(caller->joins, 2); // its memory stays until the frame ends
    EXPECT_EQ(behaviour.FindMethodCaller<LevelCaller>(), nullptr);

    UlmarEngine::Object::DestroyImmediate(two->gameObject());
    EXPECT_EQ(std::exchange(LevelCaller::log, ""), "left, OnLevelWasLoaded ended");
}

namespace {
struct Operation : AsyncOperation {
    bool isDone = false;
    bool IsDone() override { return isDone; }
    float GetProgress() override { return 0; }
    void Finish() {
        isDone = true;
        InvokeCompletionCallbacks();
    }
};
} // namespace

TEST(ScriptEngine, CoroutinesWaitForOperations) {
    ScriptWorld world;
    auto first = world.Add<Listener>(), second = world.Add<Listener>();
    auto* operation = new Operation;
    auto handle = Script::New<UlmarEngine::AsyncOperation>(operation);
    first->StopCoroutine(first->StartCoroutine(first->Load(handle))); // a stopped coroutine doesn't wait any more
    first->StartCoroutine(first->Load(handle));
    second->StartCoroutine(second->Load(handle)); // only one can wait for an operation
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("already being yielded from another coroutine")));
    world.RunFrame();
    EXPECT_EQ(first->log + "|" + second->log, "| loaded");
    operation->Finish();
    EXPECT_EQ(first->log, " loaded");
    first->StartCoroutine(first->Load(handle)); // the operation is done already
    EXPECT_EQ(first->log, " loaded");
    world.RunFrame();
    EXPECT_EQ(first->log, " loaded loaded");
}

TEST(ScriptEngine, StaticMethodsByName) {
    static int s_Calls;
    struct Display {
        static void Describe(Description<Display>& type) {
            type.Struct("UlmarEngine.TestDisplay");
            type.Method(
                "Fire", +[](int32_t by) { s_Calls += by; });
            type.Method(
                "Fail", +[] { throw UlmarEngine::ArgumentException("no display"); });
        }
    };
    ScriptWorld world;
    Script::RegisterTypes<Display>();
    ScriptingInvocation("UlmarEngine.TestDisplay", "Fire").Push(2).InvokeDiscardingException();
    ScriptingInvocation("UlmarEngine.TestDisplay", "Missing").InvokeDiscardingException();
    EXPECT_EQ(s_Calls, 2);
    ScriptingInvocation("UlmarEngine.TestDisplay", "Fail").InvokeDiscardingException();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("no display")));
}

TEST(ScriptEngine, LogsWithTheFunctionsThatWereRunning) {
    static std::string s_Trace;
    struct Speaker {
        static void Describe(Description<Speaker>& type) {
            type.Struct("Speaker");
            type.Method("Speak", &Speaker::Speak);
            type.Method("Fail", &Speaker::Fail);
        }
        static void Speak() { UlmarEngine::Debug::LogWarning("speaking"); }
        static void Fail() {
            try {
                throw UlmarEngine::ArgumentException("inner");
            } catch (...) { throw UlmarEngine::UlmarException("outer", std::current_exception()); }
        }
    };
    ScriptWorld world;
    Script::RegisterTypes<Speaker>();
    SetScriptLogCallback([](const char*, const char* trace, LogType) { s_Trace = trace; }, false);
    ScriptingInvocation("Speaker", "Speak").InvokeDiscardingException();
    EXPECT_THAT(TakeReports(), ElementsAre("speaking"));
    EXPECT_THAT(s_Trace.substr(0, s_Trace.find('\n')), HasSubstr("Speaker::Speak()"));
    ScriptingInvocation("Speaker", "Fail").InvokeDiscardingException();
    EXPECT_THAT(TakeReports(), ElementsAre("ArgumentException: inner"));
    EXPECT_THAT(s_Trace, HasSubstr("\nRethrown as UlmarException: outer\n"));
    SetScriptLogCallback(nullptr, false);
}
