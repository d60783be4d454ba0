#pragma once
#include "ScriptApi/Math/Plane.h"
#include <optional>

/// The physics that scroll views, dragged objects and dragged cameras share, so that they feel alike.
namespace UlmarEngine::Brix::DragMath {

// Strengths for BrixMath::SpringDampen and SpringLerp.
inline constexpr float kFriction = 9;    ///< the decay of the momentum
inline constexpr float kWheelDecay = 20; ///< the decay of pending wheel movement

inline constexpr float kWheelToMomentum = 0.05f;
inline constexpr float kRestingMomentum = 0.0001f; ///< in world units

/// Returns the momentum after another step of a drag, which adds about two thirds of `amount` percent of the step.
template <class V> V AddMomentum(const V& momentum, const V& step, float amount) {
    constexpr float kResponse = 0.67f;
    return V::Lerp(momentum, momentum + step * (0.01f * amount), kResponse);
}

/// Adds to the pending wheel movement. Turning the wheel the other way drops what was pending.
inline float AddWheel(float pending, float delta, float factor) {
    return (Mathf::Sign(pending) == Mathf::Sign(delta) ? pending : 0) + delta * factor;
}

inline std::optional<Vector3> Intersect(const Plane& plane, const Ray& ray) {
    float distance = 0;
    if (!plane.Raycast(ray, distance)) return std::nullopt;
    return ray.GetPoint(distance);
}

} // namespace UlmarEngine::Brix::DragMath
