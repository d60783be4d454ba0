#pragma once
#include "Runtime/Math/Rand.h"
#include "Runtime/Math/Vector3.h"

/// A particle stores one seed. All its later random values are drawn from that seed plus the offset of the property,
/// so they stay the same for life and cost no memory. The offsets decide how stored effects look.
enum class RandomOffset : int32_t {
    StartSpeed = -1767223837,
    Color = 1494990940,
    ColorBySpeed = 1089181156,
    ClampVelocity = 322376503,
    Force = 306581307,
    Rotation = 1793934638,
    RotationBySpeed = -557535583,
    Size = -1926462415,
    SizeBySpeed = -209354897,
    Velocity = -520366028,
    SheetFrame = 326370691,
    SheetRow = -1353703356,
    MeshChoice = -1135456673,
};

constexpr Rand MakeParticleRand(uint32_t seed, RandomOffset offset) { return Rand(seed + uint32_t(offset)); }

constexpr uint32_t ToRandomByte(uint32_t draw) { return draw >> 15 & 0xFF; } // the fraction's top 8 bits

constexpr Vector3f DrawThreeFractions(Rand& random) {
    return {random.NextFraction(), random.NextFraction(), random.NextFraction()}; // braces evaluate from left to right
}

/// For systems whose stored seed is 0. It counts up from the engine's start.
uint32_t GetNextAutoRandomSeed();
void ResetAutoRandomSeed();
