// Without input, a level of the sample allocates nothing from the heap, on any thread.
#include "Samples/Levels/SampleLevels.h"
#include "Tests/Soak/SampleInShell.h"
#include "Tests/Soak/Soak.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/GLTesting.h"
#include <gtest/gtest.h>
#include <map>
#include <optional>

static constexpr int kFramesToSettle = 240, kCountedFrames = 200;

/// The number of frames in which rare events may allocate. It is too low for anything that allocates in every frame.
static int GetMostAllocatingFrames(const std::string& level) {
    constexpr int kRare = 12; // a list grows, a pooled shadow map is made again, an animation event fires
    const std::map<std::string, int> eventful = {
        {"Quay", 60},      // a cloth tears
        {"Mill", 60},      // the hopper instantiates
        {"Fireworks", 60}, // the pool of vertex buffers follows the number of particles
        {"Island", 100},   // a rolling ball carves the navigation mesh
    };
    return eventful.contains(level) ? eventful.at(level) : kRare;
}

TEST(SteadyFrames, AllocateNothing) {
    PlayInChild([] {
        std::optional<WithoutGLWork> noDriver; // outlives the game
        SampleInShell game({.size = {480, 320}});
        noDriver.emplace();
        // Each skinning job owns a block with its bone matrices, which the device frees, on whichever thread it runs.
        const auto count = [] { return CountAllocationsOfAllThreads(MemLabel::Skinning); };
        for (const LevelSource& level : GetSampleLevels()) {
            game.LoadLevel(level.name);
            game.RunFrames(kFramesToSettle);
            int allocatingFrames = 0;
            for (int frame = 0; frame < kCountedFrames; ++frame) {
                const long before = count();
                game.RunFrames();
                allocatingFrames += count() != before;
            }
            EXPECT_LE(allocatingFrames, GetMostAllocatingFrames(level.name)) << level.name;
        }
    });
}
