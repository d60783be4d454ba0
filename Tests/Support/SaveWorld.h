/*
 * Starts a packed game with two levels and the save kit, with its data kept in a temporary folder.
 * The path that the game then reports is kept for tests to look into.
 */
#pragma once
#include "Packer/SaveKit/SaveKitDefaults.h"
#include "SaveKit/KS9.h"
#include "SaveKit/RegisterSaveKit.h"
#include "SaveKit/Types/KS9Init.h"
#include "ScriptApi/Services/Application.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/TemporaryFolder.h"
#include <optional>

/// A game with the save kit, and with a temporary folder for its saves.
struct SaveWorld {
    static constexpr const char* kPassword = "ahoy";
    using Scene = const Script::Ref<UlmarEngine::Transform>&;

    explicit SaveWorld(std::function<void(Scene)> makeLevel = [](Scene) {}) {
        // Must be set before the game starts and asks where its data goes.
        setenv("XDG_DATA_HOME", home.path.c_str(), 1);
        const auto make = [=](Scene scene) {
            PackSaveKitDefaults(kPassword);
            makeLevel(scene);
        };
        game.emplace(std::vector<LevelSource>{{"First", make}, {"Second", [](Scene) {}}},
                     PackedGame::Options{.registerScripts = RegisterSaveKit});
        folder = UlmarEngine::Application::persistentDataPath().Utf8();
    }

    // Declared before the game and so destroyed after it: the folder outlives whatever the game
    // does while closing.
    const TemporaryFolder home;
    std::string folder;
    std::optional<PackedGame> game;
};
