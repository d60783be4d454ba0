#pragma once
#include "Runtime/Math/Vector3.h"

struct Ray {
    Vector3f origin, direction; // the direction may have any length

    constexpr Vector3f GetPoint(float t) const { return origin + direction * t; }
};
