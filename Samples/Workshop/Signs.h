#pragma once
#include "Samples/Workshop/Workshop.h"

/// A line of text at the foot of a camera's picture, from the language table. A touch anywhere leads to the next level.
void AddSignpost(const Ref<Transform>& camera, const char* key, const char* nextLevel);
