#pragma once
#include "Samples/Workshop/Workshop.h"

/// A line of text at the foot of a camera's picture. A touch anywhere leads to the next level.
void AddSignpost(const Ref<Transform>& camera, const char* text, const char* nextLevel);
