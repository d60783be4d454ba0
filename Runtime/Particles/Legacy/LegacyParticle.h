#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Geometry/AABB.h"

// The older particle model: an emitter owns the particles, and an animator, a collider and a renderer on its game
// object each take a turn with them. The player registers none of these classes, and no file holds their fields.

/// In world space, or in the game object's when the emitter says so.
struct LegacyParticle {
    Vector3f position, velocity;
    float size = 0;
    float rotation = 0, angularVelocity = 0;
    float energy = 0, startEnergy = 0; // seconds of life
    ColorRGBA32 color;
};
static_assert(sizeof(LegacyParticle) == 48);

using LegacyParticles = Vector<LegacyParticle, MemLabel::Particles>;

/// What an emitter tells the other components, and they each other.
struct LegacyParticleInfo {
    MinMaxAABB bounds; // of the positions
    float emitterParticleSize = 0;
    float maxParticleSize = 0; // that one can grow to
    float maxEnergy = 0;
    bool useWorldSpace = true;
    bool hadEmissionOn = false, isEmissionOn = false;
};

/// The last particle takes its place.
inline void RemoveLegacyParticle(LegacyParticles& particles, size_t i) {
    particles[i] = particles.back();
    particles.pop_back();
}

/// First line of a legacy class: it has an ID to be found by, but nothing stored.
#define LEGACY_PARTICLE_CLASS(Self, Base, id)                                                                          \
public:                                                                                                                \
    using Super = Base;                                                                                                \
    static constexpr ClassID kClassID = id;                                                                            \
    static constexpr const char* kClassName = #Self;
