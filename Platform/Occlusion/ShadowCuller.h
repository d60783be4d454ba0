#pragma once
#include "Platform/Occlusion/Geometry.h"
#include <span>

namespace Occlusion {

/// Tells which boxes can cast a directional light's shadow on any of some receivers. It keeps a coarse depth map, seen
/// along the light, of the receivers' far ends: a caster matters if it begins in front of them.
class ShadowCuller {
public:
    /// lightDirection: where the light's rays travel to, of any length.
    ShadowCuller(const Point& lightDirection, std::span<const Box> receivers);

    bool CanShadowReceivers(const Box& caster) const; // may be true for a caster that shadows none

private:
    static constexpr int kResolution = 32;
    struct TexelRange {
        int first, last;
    };
    TexelRange GetTexels(const Box& box, int side) const;

    Point m_Direction;
    Point m_Sides[2];         // the depth map's axes, at right angles to the light
    float m_Min[2], m_Max[2]; // extent of the receivers along those axes
    float m_FarthestReceiver[kResolution][kResolution];
};

} // namespace Occlusion
