// When script components are called, and in which order.
#include "Tests/Scripting/Recorder.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using namespace UlmarEngine;
using testing::ElementsAre;
using testing::HasSubstr;

TEST(ScriptLife, FromAwakeToDestroy) {
    ScriptWorld world;
    auto script = world.Add<Recorder>();
    EXPECT_EQ(Recorder::Take(), "Awake OnEnable"); // before AddComponent returned
    world.RunFrame();
    EXPECT_EQ(Recorder::Take(), "Start FixedUpdate Update LateUpdate");
    world.RunFrame();
    EXPECT_EQ(Recorder::Take(), "FixedUpdate Update LateUpdate");
    script->SetEnabled(false);
    world.RunFrame();
    EXPECT_EQ(Recorder::Take(), "OnDisable");
    script->SetEnabled(true);
    EXPECT_EQ(Recorder::Take(), "OnEnable");
    Object::Destroy(script);
    EXPECT_TRUE(script);
    EXPECT_EQ(Recorder::Take(), "OnDisable"); // it is disabled at once, and destroyed when the frame ends
    world.RunFrame();
    EXPECT_FALSE(script);
    EXPECT_EQ(Recorder::Take(), "OnDestroy");
}

TEST(ScriptLife, FollowsItsGameObject) {
    ScriptWorld world;
    auto gameObject = New<GameObject>("Lamp");
    gameObject->SetActive(false);
    auto script = gameObject->AddComponent<Recorder>();
    world.RunFrame();
    EXPECT_EQ(Recorder::Take(), "");
    gameObject->SetActive(true);
    world.RunFrame();
    EXPECT_EQ(Recorder::Take(), "Awake OnEnable Start FixedUpdate Update LateUpdate");
    gameObject->SetActive(false);
    Object::DestroyImmediate(gameObject);
    EXPECT_EQ(Recorder::Take(), "OnDisable OnDestroy");

    auto disabled = world.Add<Recorder>(); // awake, but never enabled or started
    disabled->SetEnabled(false);
    Recorder::Take();
    world.RunFrame();
    Object::DestroyImmediate(disabled->gameObject());
    EXPECT_EQ(Recorder::Take(), "OnDestroy");
}

TEST(ScriptLife, ARiderWhoLeavesADestroyedHorseGoesOn) {
    ScriptWorld world;
    for (const bool whenItHears : {false, true}) {
        const auto horse = world.Add<Recorder>(), rider = world.Add<Recorder>();
        rider->transform()->SetParent(horse->transform());
        const auto dismount = [&] { rider->transform()->SetParent(nullptr); };
        if (whenItHears)
            horse->then = [&](const std::string& message) {
                if (message == "OnDisable") dismount();
            };
        Object::Destroy(horse->gameObject());
        if (!whenItHears) dismount();
        world.RunFrame();
        EXPECT_FALSE(horse);
        ASSERT_TRUE(rider && rider->enabled());
        Object::DestroyImmediate(rider->gameObject());
        Recorder::Take();
    }
}

TEST(ScriptLife, WakesBeforeItIsEnabled) {
    ScriptWorld world;
    auto gameObject = New<GameObject>("Lamp");
    gameObject->SetActive(false);
    auto first = gameObject->AddComponent<Recorder>(), second = gameObject->AddComponent<Recorder>();
    first->label = "1", second->label = "2";
    first->then = [&](const std::string& message) {
        if (message != "Awake") return;
        second->SetEnabled(false);
        second->SetEnabled(true);
    };
    gameObject->SetActive(true);
    EXPECT_EQ(Recorder::Take(), "1Awake 1OnEnable 2Awake 2OnEnable");
}

TEST(ScriptLife, ScriptsMayDoAnythingInTheirMessages) {
    ScriptWorld world;
    auto first = world.Add<Recorder>(), second = world.Add<Recorder>();
    first->label = "1", second->label = "2";
    world.RunFrame();
    Recorder::Take();
    first->then = [&](const std::string& message) {
        if (message == "Update") Object::DestroyImmediate(second->gameObject());
    };
    world.RunFrame();
    EXPECT_EQ(Recorder::Take(), "1FixedUpdate 2FixedUpdate 1Update 2OnDisable 2OnDestroy 1LateUpdate");
    first->then = [&](const std::string&) { Object::DestroyImmediate(first->gameObject()); };
    world.RunFrame();
    EXPECT_EQ(Recorder::Take(), "1FixedUpdate 1OnDisable 1OnDestroy");
}

TEST(ScriptLife, AnExceptionIsLoggedAndTheFrameGoesOn) {
    ScriptWorld world;
    auto bad = world.Add<Recorder>("Bad"), good = world.Add<Recorder>("Good");
    world.RunFrame();
    Recorder::Take();
    bad->then = [](const std::string& message) {
        if (message == "Update") throw ArgumentException("too hot");
    };
    world.RunFrame();
    EXPECT_EQ(Recorder::Take(), "FixedUpdate FixedUpdate Update Update LateUpdate LateUpdate");
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("too hot")));
}
