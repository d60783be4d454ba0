#pragma once
#include <vector>

/// The functions that register the areas of the engine that a game gets, in their order. A program adds its own, for
/// its script classes, before the start. Runtime/Bindings, which sees all areas, supplies the list.
std::vector<void (*)()>& GetPlayerAreas();
