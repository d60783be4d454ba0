// The sample as a player meets it: by finger, from the title screen on.
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Core/Files/Files.h"
#include "Samples/Levels/SampleLevels.h"
#include "Samples/Scripts/Harbour/Shipowner.h"
#include "Samples/Scripts/SampleScripts.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TouchWindow.h"
#include "Toolkit/Events/UICamera.h"
#include <gmock/gmock.h>
#include <iostream>

using namespace UlmarEngine;

namespace {
struct Visitor {
    static constexpr int kWidth = 120, kHeight = 200;
    explicit Visitor(const std::vector<LevelSource>& levels)
        : game(levels, {.width = kWidth, .height = kHeight, .registerScripts = RegisterSampleScripts}) {
        game.RunFrames(2);
    }

    // The pixel counts from the lower left. Frames run while the finger is down, so the press is
    // seen before the lift, and the four frames afterwards leave time for a change of level, which
    // Tour checks at once.
    void Tap(const Vector2& pixel) {
        const int finger = game.GetMachine().PressFinger(window.FromLowerLeft(pixel.x, pixel.y));
        game.RunFrames();
        game.GetMachine().LiftFinger(finger);
        game.RunFrames(4);
    }
    // Projects the button's own position, so a tap still hits when the layout changes. The object
    // must be named by the label and " button".
    void Tap(const std::string& button) {
        const Vector3 place = GameObject::Find(button + " button")->transform()->position();
        Tap(Vector2(Brix::UICamera::mainCamera()->WorldToScreenPoint(place)));
    }
    static String ReadPurse() { return GameObject::Find("Shipowner")->GetComponent<Shipowner>()->purse->text(); }

    // Must stay above the window, which is initialised from its machine.
    PackedGame game;
    TouchWindow window{game.GetMachine(), kWidth, kHeight};
};

void Tour() {
    const std::vector<LevelSource> levels = GetSampleLevels();
    Visitor visitor(levels);
    // The first level is left out because the tour sets out from it.
    for (const LevelSource& level : std::span(levels).subspan(1)) {
        visitor.Tap(level.name == "Fishing" ? "Play" : level.name);
        ASSERT_EQ(Application::loadedLevelName(), String(level.name));
        // Eight pixels from the right edge and four from the top, so (112, 196), is where a tap
        // leads back to the title.
        visitor.Tap(Vector2(Visitor::kWidth - 8, Visitor::kHeight - 4));
        ASSERT_EQ(Application::loadedLevelName(), "Title") << "from " << level.name;
    }
}

void FishOnTwoDays() {
    std::vector<LevelSource> levels = GetSampleLevels();
    levels.resize(2);
    // Each round starts a new game, so the second can find 12 $ only if the first one saved it.
    for (const auto& [before, after] : {std::pair("0 $", "12 $"), {"12 $", "24 $"}}) {
        Visitor visitor(levels);
        visitor.Tap("Play");
        EXPECT_EQ(Visitor::ReadPurse(), before);
        visitor.Tap("Send a boat");
        // At most 80 steps of 0.2, so a boat that earns nothing ends in a failed comparison and
        // not in an endless loop.
        for (int step = 0; step < 80 && Visitor::ReadPurse() == before; ++step) visitor.game.RunFrames(1, 0.2);
        EXPECT_EQ(Visitor::ReadPurse(), after);
    }
}

/// In a child process, like the other tests here, and with a folder of its own for what it saves.
[[noreturn]] void Play(void (*play)()) {
    const std::string home = testing::TempDir() + "ulmar-game-" + std::to_string(getpid());
    setenv("XDG_DATA_HOME", home.c_str(), 1);
    play();
    EXPECT_THAT(TakeReports(), testing::IsEmpty());
    DeleteFileOrDirectory(home);
    // Failures recorded here stay in the child's memory, so they go to its error stream before it
    // exits.
    for (int i = 0; i < testing::UnitTest::GetInstance()->current_test_info()->result()->total_part_count(); ++i)
        std::cerr << testing::UnitTest::GetInstance()->current_test_info()->result()->GetTestPartResult(i);
    exit(testing::Test::HasFailure());
}
} // namespace

TEST(Game, AFingerReachesEveryLevelAndComesBack) { EXPECT_EXIT(Play(Tour), testing::ExitedWithCode(0), ""); }
TEST(Game, WhatABoatEarnsIsThereAtTheNextStart) { EXPECT_EXIT(Play(FishOnTwoDays), testing::ExitedWithCode(0), ""); }
