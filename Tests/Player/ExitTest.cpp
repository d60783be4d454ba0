// A script that ends the process.
#include "Classes/Main.h"
#include "Packer/GamePacker.h"
#include "Platform/App/Property.h"
#include "Runtime/Player/PlayerAreas.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "Tests/Support/ChildProcess.h"
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <iostream>
#include <thread>
#include <unistd.h>
#include <utility>

using namespace UlmarEngine;

namespace {
constexpr int kExitCode = 7;

struct Leaver : ScriptBehaviour {
    static void Describe(Description<Leaver>& type) {
        type.Class<ScriptBehaviour>("Leaver");
        type.Method("Update", &Leaver::Update);
    }
    void Update() {
        const bool isFirstFrame = !std::exchange(hasPlayed, true); // in which much of the engine is made
        if (isFirstFrame != (way == "in the first frame")) return;
        PlayerPrefs::SetInt("coins", 7);
        if (isFirstFrame || way == "at once" || (way == "while a level loads" && isLeaving)) std::exit(kExitCode);
        if (std::exchange(isLeaving, true)) return;
        if (way == "on another thread") std::thread(std::exit, kExitCode).detach(); // the main thread plays on
        if (way == "while a level loads") Application::LoadLevelAsync("Crowd");
    }
    bool hasPlayed = false, isLeaving = false;
    static inline std::string way;
};
} // namespace

/// Runs in a child process. Its input has two lines: the game's folder, and how the script ends the process.
TEST(Exit, DISABLED_Plays) {
    std::string folder;
    std::getline(std::cin, folder);
    std::getline(std::cin, Leaver::way);
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    GetPlayerAreas().push_back(RegisterTypes<Leaver>);
    std::string arguments[] = {"player", "--data", folder, "--off-screen"};
    char* argv[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), arguments[3].data(), nullptr};
    UlmarMain(4, argv);
}

TEST(Exit, KeepsWhatWasSetInTheSameFrame) {
    const std::string folder = testing::TempDir() + "ulmar-exit-" + std::to_string(getpid());
    const std::string preferences =
        folder + "/" + std::filesystem::path(folder).filename().string() + "/Preferences.plist";
    const auto makeLeaver = [](const Ref<Transform>& scene) {
        Place(scene, "Leaver")->gameObject()->AddComponent<Leaver>();
    };
    const auto makeCrowd = [](const Ref<Transform>& scene) {
        constexpr int kMoreThanAFrameCanLoad = 30'000;
        for (int i = 0; i < kMoreThanAFrameCanLoad; ++i) Place(scene, "Somebody");
    };
    GetPlayerAreas().push_back(RegisterTypes<Leaver>);
    ASSERT_TRUE(PackGame(folder + "/Data", {{"First", makeLeaver}, {"Crowd", makeCrowd}}));
    GetPlayerAreas().pop_back();
    for (const char* way : {"in the first frame", "at once", "on another thread", "while a level loads"}) {
        ChildProcess player({"/proc/self/exe", "--gtest_filter=Exit.*Plays", "--gtest_also_run_disabled_tests"});
        player.WriteLine(folder);
        player.WriteLine(way);
        while (!player.HasEnded()) player.ReadLine();
        EXPECT_EQ(player.WaitForExitCode(), kExitCode) << way;
        EXPECT_EQ(App::ReadProperties(preferences)["coins"].ToInt(), 7) << way;
        std::filesystem::remove(preferences);
    }
    std::filesystem::remove_all(folder);
}
