#pragma once
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Math/FloatToInt.h"

/// Orders the draws of a shadow caster or collector pass: by render state, mesh and transform type, and within those
/// front to back as the camera sees them.
struct ShadowSortKey {
    static constexpr int kDepthBits = 14;
    uint64_t bits = 0;

    ShadowSortKey() = default;
    ShadowSortKey(BaseRenderer& renderer, uint32_t passHash, const Matrix4x4f& worldToClip) {
        const TransformInfo& info = renderer.GetTransformInfo();
        const float depth = std::min(worldToClip.ProjectPoint(info.worldAABB.center).z, 1.f);
        bits = uint64_t(passHash) << 32 | uint64_t(renderer.GetSortingMeshID() & 0xFFFF) << 16 |
               uint64_t(info.transformType & 3) << kDepthBits | FloatToInt<uint16_t>(depth * ((1 << kDepthBits) - 1));
    }

    uint64_t GetState() const { return bits >> kDepthBits; } // equal for draws that may be batched
    auto operator<=>(const ShadowSortKey&) const = default;
};
