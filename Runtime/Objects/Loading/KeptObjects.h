#pragma once
#include "Runtime/Objects/Object.h"

/// The object stays when the next level is loaded.
void MarkDontDestroyOnLoad(Object& object);
/// All marked objects that still exist. A game object or component brings its whole hierarchy, from the root down.
std::vector<Object*> CollectKeptObjects();
void ForgetKeptObjects();
