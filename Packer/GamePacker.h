#pragma once
#include "ScriptApi/Object/Transform.h"
#include <functional>
#include <string>
#include <vector>

/// A level as its author makes it: a function that creates game objects, all of them below the scene. They sleep until
/// a player loads them.
struct LevelSource {
    std::string name;
    std::function<void(const Script::Ref<UlmarEngine::Transform>& scene)> make;
};

/// Writes a game's data folder: "mainData" with the settings and the first level, the others, and the assets that they
/// share. The engine's areas must be registered by GetPlayerAreas; the first level may change the settings. False, with
/// a report, when something could not be written.
bool PackGame(const std::string& folder, const std::vector<LevelSource>& levels);
