#include "Runtime/Kinetra/Clips/MotionOutput.h"

namespace kinetra {

MotionMask::MotionMask(bool hasRootMotionBone, bool hasHuman, HumanPoseMask bodyMask)
    : delta(hasRootMotionBone || (hasHuman && bodyMask.Has(HumanPoseMask::kRootBit))),
      motionFrames(hasRootMotionBone),
      previousBody(hasHuman && HumanPoseMaskHasLegs(bodyMask)),
      leftFoot(hasHuman && bodyMask.Has(HumanPoseMask::kFirstGoalBit + kLeftFootGoal)),
      rightFoot(hasHuman && bodyMask.Has(HumanPoseMask::kFirstGoalBit + kRightFootGoal)),
      target(hasHuman && bodyMask.Has(HumanPoseMask::kRootBit)) {}

using MotionPart = xform MotionOutput::*;

template <class Visit> static void ForEachPart(MotionMask mask, Visit visit) {
    using M = MotionOutput;
    if (mask.delta) visit(&M::m_DX);
    if (mask.motionFrames)
        for (MotionPart part : {&M::m_MotionX, &M::m_MotionStartX, &M::m_MotionStopX}) visit(part);
    if (mask.previousBody) visit(&M::m_PrevRootX);
    if (mask.leftFoot) visit(&M::m_PrevLeftFootX);
    if (mask.rightFoot) visit(&M::m_PrevRightFootX);
    if (mask.target) visit(&M::m_TargetX);
}

void CopyMotionOutput(MotionOutput& destination, const MotionOutput& source, MotionMask mask) {
    ForEachPart(mask, [&](MotionPart part) { destination.*part = source.*part; });
    if (mask.delta) destination.m_GravityWeight = source.m_GravityWeight;
}

void BlendMotionOutputs(MotionOutput& destination, std::span<const MotionOutput* const> sources, const float* weights,
                        MotionMask mask) {
    float totalWeight = 0, gravity = 0;
    for (size_t i = 0; i < sources.size(); ++i) {
        totalWeight += weights[i];
        gravity += sources[i]->m_GravityWeight * weights[i];
    }
    if (mask.delta && totalWeight > 0) destination.m_GravityWeight = gravity / totalWeight;

    const float kept = saturate(1 - totalWeight);
    ForEachPart(mask, [&](MotionPart part) {
        float4 translation = (destination.*part).t * kept, rotation = (destination.*part).q * kept;
        for (size_t i = 0; i < sources.size(); ++i) {
            translation += (sources[i]->*part).t * weights[i];
            rotation = quatAccumulate(rotation, (sources[i]->*part).q, weights[i]);
        }
        destination.*part = {translation, quatNormalize(rotation)};
    });
}

void LerpMotionOutput(MotionOutput& destination, const MotionOutput& layer, MotionMask mask, float weight) {
    if (weight >= 1) return CopyMotionOutput(destination, layer, mask);
    ForEachPart(mask, [&](MotionPart part) { destination.*part = xformBlend(destination.*part, layer.*part, weight); });
    if (mask.delta) destination.m_GravityWeight += (layer.m_GravityWeight - destination.m_GravityWeight) * weight;
}

} // namespace kinetra
