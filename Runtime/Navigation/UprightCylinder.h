#pragma once
#include "Runtime/Math/Vector3.h"
#include <optional>

class Component;

/// The shape of an agent or an obstacle.
struct UprightCylinder {
    static constexpr float kSmallestSize = 1e-5f;
    float radius = 0.5f, height = 2;

    /// Around the renderer or mesh of the component's game object, if it has one.
    static std::optional<UprightCylinder> FitTo(const Component& component);
    UprightCylinder ScaledBy(const Vector3f& scale) const {
        return {radius * std::max(std::abs(scale.x), std::abs(scale.z)), height * std::abs(scale.y)};
    }
    UprightCylinder WithSomeSize() const { return {std::max(kSmallestSize, radius), std::max(kSmallestSize, height)}; }
};
