#pragma once
#include "Runtime/Math/Vector3.h"

/// A point is in front while its distance is 0 or more.
struct Plane {
    Vector3f normal;
    float distance = 0;

    constexpr float GetDistance(const Vector3f& point) const { return Dot(normal, point) + distance; }
    bool operator==(const Plane&) const = default;
};
