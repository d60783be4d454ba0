// Round after round through all levels of the sample: nothing may pile up.
#include "Samples/Levels/SampleLevels.h"
#include "Tests/Soak/SampleInShell.h"
#include "Tests/Soak/Soak.h"
#include <gtest/gtest.h>

TEST(Rounds, LeaveNothingBehind) {
    PlayInChild([] {
        SampleInShell game;
        for (int round = 0; round < ChooseLength(1, 200); ++round)
            for (const LevelSource& level : GetSampleLevels()) game.LoadLevel(level.name);
    });
}
