#pragma once
#include "Runtime/Particles/Values/ParticleMath.h"

enum class ParticleSystemRenderMode : int {
    Billboard,           // faces the camera
    Stretched,           // a streak behind the particle
    HorizontalBillboard, // lies in the world's xz plane
    VerticalBillboard,   // stands upright
    Mesh,
};

enum class ParticleSystemSortMode : int { None, ByDistance, YoungestFirst, OldestFirst };

/// How a ParticleSystemRenderer draws.
struct ParticleRenderSettings {
    ParticleSystemRenderMode renderMode = ParticleSystemRenderMode::Billboard;
    ParticleSystemSortMode sortMode = ParticleSystemSortMode::None;
    float maxParticleSize = 0.5f;  // of a billboard, as a fraction of the view's width
    float cameraVelocityScale = 0; // how much of the camera's own movement stretches a streak
    float velocityScale = 0;       // a streak's length for each unit of speed
    float lengthScale = 2;         // a streak's length for each unit of size
    float sortingFudge = 0;        // added to the renderer's distance when transparent objects are sorted
    float normalDirection = 1;     // from 0, bent like a sphere's, to 1, flat
};

/// The offset from a stretched particle to the end of its streak, or zero if the particle is at rest.
inline Vector3f GetStreakTail(const Vector3f& velocity, float size, float velocityScale, float lengthScale) {
    constexpr float kLeastSquaredSpeed = 1e-5f;
    const float squaredSpeed = SqrMagnitude(velocity);
    if (squaredSpeed <= kLeastSquaredSpeed) return {};
    return velocity * -(velocityScale + lengthScale * size / std::sqrt(squaredSpeed));
}
