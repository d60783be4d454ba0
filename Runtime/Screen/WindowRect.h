#pragma once
#include "Runtime/Math/Geometry/Rect.h"

/// The part of the screen that the game draws on, in pixels from the lower left corner.
RectInt GetWindowRect();
