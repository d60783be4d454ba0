#pragma once
#include "Packer/GamePacker.h"

// The sample game: boats leave a harbour and come home.

void RegisterHarbour(); // its scripts
std::vector<LevelSource> GetHarbourLevels();
