#pragma once
#include "Runtime/Objects/Object.h"

/// The objects that outlive their level.
void MarkDontDestroyOnLoad(Object& object);
/// Those still alive; game objects and components with the whole hierarchy that they are in or above.
std::vector<Object*> CollectKeptObjects();
void ForgetKeptObjects();
