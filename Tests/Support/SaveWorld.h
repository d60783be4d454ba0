#pragma once
#include "Packer/SaveKit/SaveKitDefaults.h"
#include "SaveKit/KS9.h"
#include "SaveKit/RegisterSaveKit.h"
#include "SaveKit/Types/KS9Init.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Support/PackedGame.h"
#include <filesystem>
#include <unistd.h>

/// A game with the save kit, and with a temporary folder for its saves.
struct SaveWorld {
    static constexpr const char* kPassword = "ahoy";
    using Scene = const Script::Ref<UlmarEngine::Transform>&;

    explicit SaveWorld(std::function<void(Scene)> makeLevel = [](Scene) {}) {
        setenv("XDG_DATA_HOME", home.c_str(), 1);
        const auto make = [=](Scene scene) {
            PackSaveKitDefaults(kPassword);
            makeLevel(scene);
        };
        game.emplace(std::vector<LevelSource>{{"First", make}, {"Second", [](Scene) {}}},
                     PackedGame::Options{.registerScripts = RegisterSaveKit});
        folder = UlmarEngine::Application::persistentDataPath().Utf8();
    }
    ~SaveWorld() {
        game.reset();
        std::filesystem::remove_all(home);
    }

    const std::string home = std::filesystem::temp_directory_path() / ("ulmar-saves-" + std::to_string(getpid()));
    std::string folder;
    std::optional<PackedGame> game;
};
