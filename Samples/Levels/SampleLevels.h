#pragma once
#include "Packer/GamePacker.h"

/// The game starts with the first; ./play --level NAME starts any.
std::vector<LevelSource> GetSampleLevels();
