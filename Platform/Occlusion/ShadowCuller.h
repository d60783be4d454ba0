#pragma once
#include "Platform/Occlusion/Geometry.h"
#include <span>

namespace Occlusion {

/// Tells which boxes can cast a directional light's shadow on any of some receivers. It keeps a coarse depth map, as
/// the light sees it, of where the receivers end: a caster matters when it begins before that.
class ShadowCuller {
public:
    /// lightDirection: where the light's rays travel to, of any length.
    ShadowCuller(const Point& lightDirection, std::span<const Box> receivers);

    bool CanShadowReceivers(const Box& caster) const; // conservative

private:
    static constexpr int kResolution = 32;
    struct TexelRange {
        int first, last;
    };
    TexelRange GetTexels(const Box& box, int side) const;

    Point m_Direction;
    Point m_Sides[2]; // across the light
    float m_Min[2], m_Max[2];
    float m_FarthestReceiver[kResolution][kResolution];
};

} // namespace Occlusion
