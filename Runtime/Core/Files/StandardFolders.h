#pragma once
#include <string>

std::string GetAppDataFolder(); // holds the packaged game

// These folders are created when missing. The result is empty if the system has none or creating it fails.
std::string GetPersistentDataPath();
std::string GetTemporaryCachePath();
