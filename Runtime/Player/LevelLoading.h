#pragma once
#include <string>

// Which level is played, and how the next one takes its place.

/// Where a level is stored: its own file, and that of the assets that it shares with others.
struct LevelPaths {
    std::string level, assets;
    int index = -1; // -1 for a level that a download brought
};
/// By name, or by index when that isn't -1. False, with a report, when there is no such level.
bool ResolveLevelPaths(const std::string& name, int index, LevelPaths& paths);

std::string GetLoadedLevelName();

void InstallLevelIntegration(); // for those who load levels
