// The player's first steps.
#include "Classes/Main.h"
#include "Tests/Support/TemporaryFolder.h"
#include <SDL.h>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <string_view>
#include <unistd.h>

/// Stands in for SDL's function, which looks for the input method's address in the user's settings.
extern "C" int SDL_Init(Uint32) { _exit(getenv("XDG_CONFIG_HOME") != std::string_view("/home/ada/settings")); }

TEST(Start, TheWindowFindsTheUsersInputMethod) {
    const TemporaryFolder folder;
    std::filesystem::create_directory(folder / "Data");
    std::ofstream(folder / "Data/mainData");
    const auto play = [&] {
        setenv("XDG_CONFIG_HOME", "/home/ada/settings", 1);
        std::string arguments[] = {"player", "--data", folder.path};
        char* argv[] = {arguments[0].data(), arguments[1].data(), arguments[2].data(), nullptr};
        UlmarMain(3, argv);
    };
    EXPECT_EXIT(play(), testing::ExitedWithCode(0), "");
}
