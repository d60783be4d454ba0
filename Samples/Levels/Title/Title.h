#pragma once
#include "Samples/Workshop/Workshop.h"

/// A button for each level; the first is the game itself.
void MakeTitle(const Ref<Transform>& scene, const std::vector<std::string>& levels);
