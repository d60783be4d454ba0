#pragma once
#include "Packer/Authoring.h"
#include <functional>

/// A level as its author makes it: a function that creates game objects, all of them below the scene, and their assets.
/// It has the script API and Packer/Authoring.h for that. Components sleep until a player loads them.
struct LevelSource {
    std::string name;
    std::function<void(const Script::Ref<UlmarEngine::Transform>& scene)> make;
};

/// Writes a game's data folder: "mainData" with the settings and the first level, the other levels, their assets, and
/// the resources that come with the engine; the player settings' "productName" goes into Info.plist beside the folder.
/// The game's script classes are registered through GetPlayerAreas. False when any error was reported. The engine
/// starts and ends inside, on an off-screen device: none may be running.
bool PackGame(const std::string& folder, const std::vector<LevelSource>& levels);
