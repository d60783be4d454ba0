#pragma once
#include <string>

std::string GetAppDataFolder(); // the packaged game

// Created when missing; empty when the system gives none, or it cannot be created.
std::string GetPersistentDataPath();
std::string GetTemporaryCachePath();
