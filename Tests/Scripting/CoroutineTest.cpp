#include "ScriptCore/Waitable.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {
class Routines : public ScriptBehaviour {
public:
    static void Describe(Description<Routines>& type);
    std::string log;
    struct Closer {
        std::string& log;
        ~Closer() { log += "c"; }
    };

    Coroutine Steps(int count) {
        Closer closer{log};
        for (int i = 0; i < count; ++i) {
            log += char('0' + i);
            co_yield nullptr;
        }
        log += "e";
    }
    Coroutine Every(Yield what) {
        for (;;) {
            co_yield what;
            log += "t";
        }
    }
    Coroutine Then(Coroutine other) {
        log += "w";
        co_yield other;
        log += "n";
    }
    Coroutine GoesOnAfterFixedSteps() {
        for (;;) {
            co_yield WaitForFixedUpdate();
            log += "F";
            co_yield WaitForSeconds(0);
            log += "t";
        }
    }
    Coroutine Table(int seconds) {
        co_yield WaitForFixedUpdate();
        log += "F";
        co_yield WaitForEndOfFrame();
        log += "E";
        co_yield WaitForSeconds(float(seconds));
        log += "S";
    }
    Coroutine StopsItself() {
        Closer closer{log};
        log += "a";
        StopCoroutine("StopsItself");
        log += "b";
        co_yield nullptr;
        log += "never";
    }
    Coroutine self;
    Coroutine StartsItselfAgain() {
        log += "a";
        StopCoroutine(self);
        StartCoroutine(self);
        log += "b";
        co_yield nullptr;
        log += "c";
    }
    Coroutine AwaitsThenPauses(Yield what) {
        co_yield what;
        log += "a";
        co_yield nullptr;
        log += "b";
    }
    Coroutine Dies(Ref<Routines> manager) {
        Closer closer{log};
        Destroy(gameObject());
        co_yield nullptr;
        co_yield nullptr;
        EXPECT_TRUE(Ref(this) == nullptr);
        log += "a";
        manager->log += "scored";
    }
    struct Blinking {
        Routines& lamp;
        ~Blinking() { lamp.log += "off:" + lamp.name().Utf8(); }
    };
    Coroutine Blinks() {
        Blinking blinking{*this};
        for (;;) co_yield nullptr;
    }
    Coroutine PassesOn() { return StartCoroutine(Steps(0)); }
    Coroutine WaitsForNothing() {
        for (int i = 0; i < 2; ++i) {
            co_yield PassesOn();
            log += "n";
        }
    }
    Coroutine Throws() {
        co_yield nullptr;
        throw ArgumentException("in a routine");
    }
    void Update() { log += "|"; }
};

/// Ends when the test calls resume.
struct Signal : Waitable {
    std::function<void()> resume;
    Answer WhenDone(std::function<void()> function) override {
        if (function) resume = std::move(function);
        return Later;
    }
};

void Routines::Describe(Description<Routines>& type) {
    type.Class<ScriptBehaviour>("Routines");
    type.Method("Steps", &Routines::Steps);
    type.Method("PassesOn", &Routines::PassesOn);
    type.Method("StopsItself", &Routines::StopsItself);
    type.Method("Update", &Routines::Update);
}
} // namespace

TEST(Coroutines, StepOncePerFrameAfterUpdate) {
    ScriptWorld world;
    auto script = world.Add<Routines>();
    auto routine = script->StartCoroutine(script->Steps(2));
    EXPECT_EQ(script->log, "0");
    world.RunFrame();
    EXPECT_EQ(script->log, "0|1");
    EXPECT_FALSE(routine.IsDone());
    world.RunFrame();
    EXPECT_EQ(script->log, "0|1|ec");
    EXPECT_TRUE(routine.IsDone());
    EXPECT_EQ(script->StartCoroutine(script->Steps(0)), Coroutine()); // it ended in its first step
}

TEST(Coroutines, WaitForWhatTheyYield) {
    ScriptWorld world;
    auto script = world.Add<Routines>();
    script->StartCoroutine(script->Table(1));
    world.RunFrame();
    EXPECT_EQ(script->log, "F|E");
    world.RunFrame(0.5);
    EXPECT_EQ(script->log, "F|E|");
    world.RunFrame(0.5);
    EXPECT_EQ(script->log, "F|E||S");

    script->log = "";
    auto child = script->StartCoroutine(script->Steps(2));
    script->StartCoroutine(script->Then(child));
    EXPECT_EQ(script->log, "0w");
    script->StartCoroutine(script->Then(child)); // only one coroutine can wait for another
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Another coroutine is already waiting for this coroutine!")));
    world.RunFrame(), world.RunFrame();
    EXPECT_EQ(script->log, "0ww|1|ecn"); // the waiting one goes on in the same frame
    script->log = "";
    child = script->StartCoroutine(script->Steps(2));
    EXPECT_EQ(script->StartCoroutine(child), child); // it runs already
    script->StopCoroutine(script->StartCoroutine(script->Then(child)));
    script->StartCoroutine(script->Then(child)); // allowed, since the first waiter was stopped
    world.RunFrame(), world.RunFrame();
    EXPECT_EQ(script->log, "0ww|1|ecn");
    script->log = "";
    script->StartCoroutine(script->Then(child)); // child has ended already
    EXPECT_EQ(script->log, "wn");
}

TEST(Coroutines, ALoopThatWaitsForNoTimeStepsOnceAFrame) {
    ScriptWorld world;
    auto script = world.Add<Routines>();
    const auto loop = script->StartCoroutine(script->Every(WaitForSeconds(0)));
    for (int frame = 0; frame < 3; ++frame) world.RunFrame();
    EXPECT_EQ(script->log, "|t|t|t");

    script->StopCoroutine(loop);
    script->log = "";
    script->StartCoroutine(script->GoesOnAfterFixedSteps());
    for (int frame = 0; frame < 3; ++frame) world.RunFrame();
    EXPECT_EQ(script->log, "F|tF|tF|t");
}

TEST(Coroutines, OneThatEndsInItsFirstStepIsNull) {
    ScriptWorld world;
    auto script = world.Add<Routines>();
    EXPECT_EQ(script->StartCoroutine("PassesOn"), Coroutine());
    script->gameObject()->SendMessage("PassesOn");
    EXPECT_EQ(std::exchange(script->log, ""), "ecec");
    script->StartCoroutine(script->WaitsForNothing()); // waiting for null takes a frame
    EXPECT_EQ(script->log, "ec");
    world.RunFrame(), world.RunFrame();
    EXPECT_EQ(script->log, "ec|nec|n");
}

TEST(Coroutines, Stop) {
    ScriptWorld world;
    auto script = world.Add<Routines>();
    script->StartCoroutine("Steps", 9);
    script->StartCoroutine("Steps", 9);
    auto byRoutine = script->StartCoroutine(script->Steps(9));
    script->StopCoroutine("Steps"); // stops the two that were started by name
    world.RunFrame();
    EXPECT_EQ(script->log, "000cc|1");
    script->StopCoroutine(byRoutine);
    world.RunFrame();
    EXPECT_EQ(script->log, "000cc|1|");
    byRoutine = nullptr; // the last handle destroys its variables
    EXPECT_EQ(script->log, "000cc|1|c");

    script->log = "";
    script->StartCoroutine("StopsItself");
    EXPECT_EQ(script->log, "abc");
    script->StartCoroutine("Steps", 9);
    script->SetEnabled(false); // disabling doesn't stop coroutines
    world.RunFrame();
    EXPECT_EQ(script->log, "abc01");
    script->gameObject()->SetActive(false);
    EXPECT_EQ(script->log, "abc01c");
    EXPECT_EQ(script->StartCoroutine(script->Steps(1)), Coroutine());
    EXPECT_EQ(script->StartCoroutine("Steps", 1), Coroutine());
    EXPECT_THAT(TakeReports(),
                ElementsAre("Coroutine couldn't be started because the the game object 'Test' is inactive!",
                            "Coroutine 'Steps' couldn't be started because the the game object 'Test' is inactive!"));
    EXPECT_THROW(script->StartCoroutine(Coroutine()), NullReferenceException);
}

TEST(Coroutines, AnOperationFromBeforeAStopDoesNotResumeOne) {
    ScriptWorld world;
    auto script = world.Add<Routines>();
    auto signal = New<Signal>();
    auto routine = script->StartCoroutine(script->AwaitsThenPauses(signal));
    script->StopCoroutine(routine);
    script->StartCoroutine(routine);
    EXPECT_EQ(script->log, "a");
    signal->resume();
    EXPECT_EQ(script->log, "a");
    world.RunFrame();
    EXPECT_EQ(script->log, "a|b");
    signal->resume = nullptr; // breaks a circle of references
}

TEST(Coroutines, OneThatStartsItselfAgainGoesOn) {
    ScriptWorld world;
    auto script = world.Add<Routines>();
    script->self = script->StartsItselfAgain();
    script->StartCoroutine(script->self);
    world.RunFrame(), world.RunFrame();
    EXPECT_EQ(script->log, "ab|c|");
}

TEST(Coroutines, OneThatAnotherObjectRunsOutlivesItsOwn) {
    ScriptWorld world;
    auto manager = world.Add<Routines>();
    auto enemy = world.Add<Routines>("Enemy");
    auto stopped = enemy->StartCoroutine(enemy->Every(nullptr));
    manager->StartCoroutine(enemy->Dies(manager));
    for (int i = 0; i < 4; ++i) world.RunFrame();
    EXPECT_EQ(manager->log, "||scored||");
    EXPECT_TRUE(stopped.IsDone());
    EXPECT_EQ(manager->StartCoroutine(stopped), Coroutine()) << "its object is destroyed";
}

TEST(Coroutines, CleansUpBeforeItsObjectGoes) {
    ScriptWorld world;
    auto manager = world.Add<Routines>();
    auto lamp = world.Add<Routines>("Lamp");
    lamp->self = lamp->StartCoroutine(lamp->Blinks());
    auto known = lamp->StartCoroutine(lamp->Blinks());
    manager->StartCoroutine(manager->Then(lamp->StartCoroutine(lamp->Blinks())));
    Object::DestroyImmediate(lamp->gameObject());
    EXPECT_EQ(lamp->log, "off:Lampoff:Lampoff:Lamp");
    world.RunFrame();
    EXPECT_EQ(manager->StartCoroutine(known), Coroutine());
    EXPECT_EQ(manager->StartCoroutine(known), Coroutine()) << "a second attempt fails in the same way";
}

TEST(Coroutines, AStoppedOneDoesNotKeepThePlainObjectThatHoldsIt) {
    static int s_Count;
    struct Tween : ScriptObject {
        static void Describe(Description<Tween>& type) { type.Class<ScriptObject>("Tween"); }
        Tween() { ++s_Count; }
        ~Tween() override { --s_Count; }
        Coroutine Run() {
            for (;;) co_yield nullptr;
        }
        Coroutine run;
    };
    ScriptWorld world;
    auto script = world.Add<Routines>();
    auto tween = New<Tween>();
    const Coroutine run = tween->run = script->StartCoroutine(tween->Run());
    tween = nullptr;
    EXPECT_EQ(s_Count, 1) << "a running coroutine keeps its object alive";
    script->StopCoroutine(run);
    EXPECT_EQ(s_Count, 0);
}

TEST(Coroutines, AnExceptionEndsOnlyTheOneThatThrew) {
    ScriptWorld world;
    auto script = world.Add<Routines>();
    auto bad = script->StartCoroutine(script->Throws());
    script->StartCoroutine(script->Steps(2));
    script->StartCoroutine("Nothing");
    EXPECT_THAT(TakeReports(), ElementsAre("Coroutine 'Nothing' couldn't be started!"));
    world.RunFrame();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("in a routine")));
    EXPECT_EQ(script->log, "0|1");
}
