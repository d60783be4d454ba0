// A script that ends the process.
#include "Classes/Main.h"
#include "Packer/GamePacker.h"
#include "Platform/App/Property.h"
#include "Runtime/Player/PlayerAreas.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "Tests/Support/ChildProcess.h"
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <iostream>
#include <unistd.h>

using namespace UlmarEngine;

namespace {
struct Leaver : ScriptBehaviour {
    static void Describe(Description<Leaver>& type) {
        type.Class<ScriptBehaviour>("Leaver");
        type.Method("Update", &Leaver::Update);
    }
    void Update() {
        PlayerPrefs::SetInt("coins", 7);
        std::exit(0);
    }
};
} // namespace

/// The game lies in the folder that the input names.
TEST(Exit, DISABLED_Plays) {
    std::string folder;
    std::cin >> folder;
    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    GetPlayerAreas().push_back(RegisterTypes<Leaver>);
    std::string arguments[] = {"player", "--data", folder, "--off-screen"};
    char* argv[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), arguments[3].data(), nullptr};
    UlmarMain(4, argv);
}

TEST(Exit, KeepsWhatWasSetInTheSameFrame) {
    const std::string folder = testing::TempDir() + "ulmar-exit-" + std::to_string(getpid());
    GetPlayerAreas().push_back(RegisterTypes<Leaver>);
    ASSERT_TRUE(PackGame(folder + "/Data", {{"First", [](const Ref<Transform>& scene) {
                                                 Place(scene, "Leaver")->gameObject()->AddComponent<Leaver>();
                                             }}}));
    GetPlayerAreas().pop_back();
    ChildProcess player({"/proc/self/exe", "--gtest_filter=Exit.*Plays", "--gtest_also_run_disabled_tests"});
    player.WriteLine(folder);
    while (!player.HasEnded()) player.ReadLine();
    const std::string preferences =
        folder + "/" + std::filesystem::path(folder).filename().string() + "/Preferences.plist";
    EXPECT_EQ(App::ReadProperties(preferences)["coins"].ToInt(), 7);
    std::filesystem::remove_all(folder);
}
