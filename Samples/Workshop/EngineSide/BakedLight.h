#pragma once
#include "Packer/Authoring.h"
#include <array>

/// Light that is worked out once, while the game is packed: spot lamps with soft shadows, and ambient light that
/// corners keep out. Everything is in world space.
struct BakedLight {
    using Vector3 = UlmarEngine::Vector3;
    struct Lamp {
        Vector3 position, target;
        float coneAngle; // degrees
        Vector3 color;   // red, green and blue, of a surface at the target that faces the lamp
    };
    std::vector<Lamp> lamps;
    Vector3 ambient;
    std::vector<UlmarEngine::Bounds> blockers; // what casts shadows

    /// A lightmap's texel for a surface there.
    UlmarEngine::Color LightSurface(const Vector3& position, const Vector3& normal) const;
    /// Light probes that fill the box, for renderers with "m_UseLightProbes". Returns the asset. They hold only the
    /// lamps: the engine adds the level's ambient light.
    PackedObject BakeProbes(const UlmarEngine::Bounds& box, const std::array<int, 3>& counts) const;

private:
    float DistanceToBlockers(const Vector3& position) const;
    Vector3 LightFrom(const Lamp& lamp, const Vector3& position) const;
};
