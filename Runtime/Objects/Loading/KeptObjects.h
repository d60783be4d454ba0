#pragma once
#include "Runtime/Objects/Object.h"

/// The objects that outlive their level.
void MarkDontDestroyOnLoad(Object& object);
/// Those still alive; of game objects and components everything in their hierarchy, from its root down.
std::vector<Object*> CollectKeptObjects();
void ForgetKeptObjects();
