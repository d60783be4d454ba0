#pragma once
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/Particles/ParticleStorage.h"
#include "Runtime/Particles/ParticleSystemState.h"
#include "Runtime/Particles/Values/Cubic.h"

// Particles live in their system's local space or in world space, and a module's vectors may be given in either.

/// Converts directions and points from one space to another. Without a matrix the two spaces are the same.
struct SpaceChange {
    const Matrix4x4f* matrix = nullptr;

    Vector3f operator()(const Vector3f& vector) const { return matrix ? matrix->TransformVector(vector) : vector; }
    Vector3f MovePoint(const Vector3f& point) const { return matrix ? matrix->TransformPoint(point) : point; }
};

struct SimulationSpaceTransforms {
    SpaceChange toSystem, toModule;
};

inline SimulationSpaceTransforms GetSimulationSpaceTransforms(const ParticleSystemSettings& settings,
                                                              const ParticleSystemState& state, bool moduleIsInWorld) {
    if (moduleIsInWorld != settings.moveWithTransform) return {};
    if (moduleIsInWorld) return {{&state.worldToLocal}, {&state.localToWorld}};
    return {{&state.localToWorld}, {&state.worldToLocal}};
}

inline SpaceChange GetModuleToSystemTransform(const ParticleSystemSettings& settings, const ParticleSystemState& state,
                                              bool moduleIsInWorld) {
    return GetSimulationSpaceTransforms(settings, state, moduleIsInWorld).toSystem;
}

inline SpaceChange GetWorldToSystemTransform(const ParticleSystemSettings& settings, const ParticleSystemState& state) {
    return GetSimulationSpaceTransforms(settings, state, true).toSystem;
}
inline SpaceChange GetSystemToWorldTransform(const ParticleSystemSettings& settings, const ParticleSystemState& state) {
    return GetSimulationSpaceTransforms(settings, state, true).toModule;
}

/// From the emitter's space to simulation space, for new particles.
inline Matrix4x4f GetEmitMatrix(const ParticleSystemSettings& settings, const ParticleSystemState& state) {
    return settings.moveWithTransform ? Matrix4x4f() : state.localToWorld;
}

inline std::pair<Vector3f, Vector3f> GetParticleWorldPositionAndVelocity(const ParticleSystemSettings& settings,
                                                                         const ParticleSystemState& state,
                                                                         const ParticleStorage& particles, size_t i) {
    const SpaceChange toWorld = GetSystemToWorldTransform(settings, state);
    return {toWorld.MovePoint(particles.position[i]), toWorld(particles.GetTotalVelocity(i))};
}

/// The box of a module's offsets along its three axes, in the system's local space.
inline MinMaxAABB GetLocalOffsetBox(ValueRange x, ValueRange y, ValueRange z, float factor, bool moduleIsInWorld,
                                    const ParticleSystemState& state) {
    const MinMaxAABB box = {Vector3f{x.min, y.min, z.min} * factor, Vector3f{x.max, y.max, z.max} * factor};
    if (!moduleIsInWorld) return box;
    return MinMaxAABB(TransformAABBByCorners(AABB(box), Matrix4x4f(Matrix3x3f(state.worldToLocal))));
}
