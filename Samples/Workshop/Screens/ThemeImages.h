#pragma once
#include "Packer/Toolkit/AtlasBuilder.h"

constexpr float kTexelsPerUnit = 2; // so that screens stay sharp in a large window

std::vector<AtlasImage> PaintThemeImages(); // Theme.h names them
