// Random touches and keys in each of the sample's levels, on a phone and at a desk: 100,000 frames at full length.
// It is meant for the sanitizers. ULMAR_SEED chooses other moves.
#include "Tests/Soak/Monkey.h"
#include "Samples/Levels/SampleLevels.h"
#include "Samples/Scripts/Signpost.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Soak/SampleInShell.h"
#include "Tests/Soak/Soak.h"
#include "Tests/Support/GLTesting.h"
#include <gtest/gtest.h>

using namespace UlmarEngine;

namespace {
constexpr int kLongestOuting = 40; // most frames that the monkey may spend in another level

void LetMonkeyPlay(bool isAtDesk) {
    const std::vector<LevelSource> levels = GetSampleLevels();
    const int framesInLevel = ChooseLength(60, 50'000 / int(levels.size()) + 1);
    const unsigned seed = getenv("ULMAR_SEED") ? unsigned(atoi(getenv("ULMAR_SEED"))) : 1;

    SampleInShell game({.level = "", .size = isAtDesk ? App::Size{480, 320} : App::Size{320, 480}});
    if (isAtDesk) game.machine.inputDevices = {.mouse = true, .touchScreen = false, .screenKeyboard = false};
    SkipDrawCalls();
    Monkey monkey(game.machine, 2 * seed + isAtDesk);
    for (const LevelSource& level : levels) {
        int outings = 0, framesAway = 0;
        game.LoadLevel(level.name);
        for (int frame = 0; frame < framesInLevel; ++frame) {
            if (const auto signpost = Object::FindObjectOfType<Signpost>())
                Object::Destroy(signpost); // it would catch all touches
            monkey.Act();
            game.RunFrames();
            framesAway = Application::loadedLevelName() == String(level.name) ? 0 : framesAway + 1;
            outings += framesAway == 1;
            if (framesAway == kLongestOuting) Application::LoadLevel(String(level.name));
        }
        printf("The monkey had %d frames in %s, and left it %d times.\n", framesInLevel, level.name.c_str(), outings);
        fflush(stdout);
    }
}
} // namespace

TEST(RandomInput, OnAPhone) {
    PlayInChild([] { LetMonkeyPlay(false); });
}
TEST(RandomInput, AtADesk) {
    PlayInChild([] { LetMonkeyPlay(true); });
}
