#include "Runtime/Kinetra/Skeletons/TwoBoneIK.h"
#include "Runtime/Kinetra/Skeletons/MuscleSpace.h"
#include <algorithm>

namespace kinetra {

void TwoBoneStretch(Limb limb, const float4& goal, float amount, SkeletonPose& local, const SkeletonPose& global) {
    const float4 a = global.m_X[limb.upper].t, b = global.m_X[limb.middle].t, c = global.m_X[limb.end].t;
    const float limbLength = length(b - a) + length(c - b);
    if (!(limbLength > 0 && amount > 0)) return;

    const float reach = length(goal - a) / limbLength;
    const float ease = saturate((reach - (1 - amount)) / (2 * amount));
    const float factor = 1 + amount * ease * ease;
    local.m_X[limb.middle].t *= factor;
    local.m_X[limb.end].t *= factor;
}

/// The angle between two sides of a triangle. Sides that can't close it give 0 or a half turn.
static float AngleBetweenSides(float a, float b, float opposite) {
    return std::acos(std::clamp((a * a + b * b - opposite * opposite) / (2 * a * b), -1.f, 1.f));
}

/// The axis about which a turn of the lower bone bends the limb further.
static float4 BendAxis(const Skeleton& skeleton, int32_t middle, const float4& middleRotation, const float4& upperBone,
                       const float4& lowerBone) {
    constexpr float kStraightSine = 1e-4f; // below it, the plane of the two bones is rounding noise
    const float4 normal = cross(normalize(upperBone), normalize(lowerBone));
    if (length(normal) > kStraightSine) return normalize(normal);

    // The hinge. Its muscle stretches the limb, so bending goes the other way.
    const Axes* axes = skeleton.AxesOf(middle);
    return axes ? quatMulVec(quatMul(middleRotation, axes->m_PostQ), kAxisZ * -axes->m_Sgn.z)
                : quatMulVec(middleRotation, kAxisZ);
}

/// Bends the limb until its end is as far from the upper joint as the goal is.
static void BendMiddle(const Skeleton& skeleton, Limb limb, const float4& goal, SkeletonPose& local,
                       SkeletonPose& global) {
    // A pure hinge, taken a little off its stop so that the bones span a plane.
    constexpr float kHingeRelief = 0.9f;
    const float4 muscles = SkeletonGetDoF(skeleton, local, limb.middle);
    SkeletonSetDoF(skeleton, local, {muscles.x, 0, muscles.z * kHingeRelief, 0}, limb.middle);
    SkeletonPoseComputeGlobalChain(skeleton, local, global, limb.end, limb.middle);

    const float4 a = global.m_X[limb.upper].t, b = global.m_X[limb.middle].t, c = global.m_X[limb.end].t;
    const float upperLength = length(b - a), lowerLength = length(c - b);
    const float bend = AngleBetweenSides(upperLength, lowerLength, length(c - a)) -
                       AngleBetweenSides(upperLength, lowerLength, length(goal - a));
    const float4 axis = BendAxis(skeleton, limb.middle, global.m_X[limb.middle].q, b - a, c - b);
    SkeletonPoseTurnNode(skeleton, local, global, limb.middle, quatFromAxisAngle(axis, bend));
}

void TwoBoneIK(const Skeleton& skeleton, Limb limb, const float4& goal, SkeletonPose& local, SkeletonPose& global,
               float weight) {
    const float4 a = global.m_X[limb.upper].t;
    float4& upperRotation = local.m_X[limb.upper].q;
    float4& middleRotation = local.m_X[limb.middle].q;
    const float4 upperBefore = upperRotation, middleBefore = middleRotation;

    SkeletonPoseComputeGlobalChain(skeleton, local, global, limb.end, limb.middle);
    const float4 b = global.m_X[limb.middle].t;
    if (length(b - a) * length(global.m_X[limb.end].t - b) > 0) {
        BendMiddle(skeleton, limb, goal, local, global);
        middleRotation = quatLerp(middleBefore, middleRotation, weight);
        SkeletonPoseComputeGlobalChain(skeleton, local, global, limb.end, limb.middle);
    }

    SkeletonPoseTurnNode(skeleton, local, global, limb.upper, quatArc(global.m_X[limb.end].t - a, goal - a));
    // The aim comes in much sooner than the bend, so that a limb at half weight already points at its goal.
    const float rest = (1 - weight) * (1 - weight);
    upperRotation = quatLerp(upperRotation, upperBefore, rest * rest);
}

} // namespace kinetra
