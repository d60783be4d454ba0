#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Geometry/AABB.h"

// The older particle model: an emitter owns the particles, and an animator, a collider and a renderer on its game
// object each take a turn with them. The player registers none of these classes, and no file holds their fields.

/// In world space if the emitter's useWorldSpace is set, otherwise in the game object's space.
struct LegacyParticle {
    Vector3f position, velocity;
    float size = 0;
    float rotation = 0, angularVelocity = 0;
    float energy = 0, startEnergy = 0; // seconds of life left, and at birth
    ColorRGBA32 color;
};
static_assert(sizeof(LegacyParticle) == 48);

using LegacyParticles = Vector<LegacyParticle, MemLabel::Particles>;

/// What an emitter and the components beside it share about its particles.
struct LegacyParticleInfo {
    MinMaxAABB bounds; // of the particles' positions
    float emitterParticleSize = 0;
    float maxParticleSize = 0; // largest size that a particle can grow to
    float maxEnergy = 0;
    bool useWorldSpace = true;
    bool hadEmissionOn = false, isEmissionOn = false;
};

/// Moves the last particle to index i.
inline void RemoveLegacyParticle(LegacyParticles& particles, size_t i) {
    particles[i] = particles.back();
    particles.pop_back();
}

/// First line of a legacy class, which has a class ID to be found by, but no stored fields.
#define LEGACY_PARTICLE_CLASS(Self, Base, id)                                                                          \
public:                                                                                                                \
    using Super = Base;                                                                                                \
    static constexpr ClassID kClassID = id;                                                                            \
    static constexpr const char* kClassName = #Self;
