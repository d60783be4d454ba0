#pragma once
#include <functional>
#include <string>

// Shared by the long runs. Each takes seconds, unless ULMAR_SOAK=1 asks for its full length, as `./test soak` does.
//
//     TEST(Soak, Example) {
//         PlayInChild([] {
//             SampleInShell game;
//             game.RunFrames(ChooseLength(100, 100'000));
//         });
//     }

int ChooseLength(int brief, int full);

/// Runs a function in a child process; its failures, untaken reports and crashes fail the test. All tests of this
/// program play that way, since the driver's threads would not survive a fork. The child's player has the sample's
/// scripts, and an empty folder for what it saves.
void PlayInChild(const std::function<void()>& play);

/// The folder whose "Data" is the sample, packed once for the whole program. For use in PlayInChild.
const std::string& GetPackedSample();

/// A folder that PlayInChild empties first.
std::string GetScratchFolder();
