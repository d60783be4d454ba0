#pragma once
#include <string>

// The level that is played, and its replacement by the next.

/// Where a level is stored: its own file, and that of the assets that it shares with others.
struct LevelPaths {
    std::string level, assets;
    int index = -1; // -1 means a downloaded level
};
/// Finds a level by index or, if that is -1, by name. Reports and returns false if there is none.
bool ResolveLevelPaths(const std::string& name, int index, LevelPaths& paths);

std::string GetLoadedLevelName();

void InstallLevelIntegration(); // tells the loading code how to integrate a loaded level
