#include "Runtime/Kinetra/Evaluation/StateClips.h"
#include "Runtime/Kinetra/Clips/ClipMotion.h"
#include "Runtime/Kinetra/Clips/HumanClip.h"
#include "Runtime/Kinetra/Evaluation/RootMotion.h"
#include "Runtime/Kinetra/Values/ValueBlending.h"
#include <algorithm>

namespace kinetra {

/// What remains of a clip's pose on an additive layer: its difference from the clip's first frame, without goals.
static void MakePoseAdditive(const ClipMuscleConstant& clip, const MotionOutput& motion, HumanPose& pose,
                             HumanPose& reference) {
    ClipReferencePose(clip, reference);
    pose.m_RootX = xformMul(motion.m_MotionX, pose.m_RootX);
    HumanPoseSub(pose, pose, reference);
    for (HumanGoal& goal : pose.m_GoalArray) goal.m_X = xform();
}

static float GravityWeight(const ClipMuscleConstant& clip, int32_t slot, const ValueArray& values,
                           const ValueArrayMask& mask) {
    if (uint32_t(slot) < mask.m_FloatCount && mask.m_FloatValues[slot]) return values.m_FloatValues[slot];
    return clip.m_LoopBlendPositionY ? 1 : 0; // a clip that does not set the height leaves it to gravity
}

/// Fills the layer's next slot.
static void EvaluateClip(LayerSlots& layer, const AnimationSetClip& record, ClipMemory& memory,
                         const ClipMuscleInput& input, const ClipTime& time) {
    const ClipMuscleConstant& clip = *record.constant;
    const AvatarConstant& avatar = layer.data.avatar;
    const AnimationSet& set = *layer.valueSet.animationSet;
    const ControllerWorkspace& workspace = layer.Workspace();
    const bool isAdditive = layer.Layer().IsAdditive();
    ClipOutput& curves = *layer.setMemory.clipOutput;
    ValueArray& values = *layer.Slots().values[layer.count];
    ValueArrayMask& mask = *workspace.clipValuesMask;
    MotionOutput* const motion = avatar.HasRootMotion() ? layer.Slots().motions[layer.count] : nullptr;

    // The previous time first, so that the streamed cursor only moves forwards.
    if (avatar.HasHuman())
        ClipPreviousRootAndFeet(clip, input, *motion, memory);
    else if (motion)
        ClipGenericRootMotion(clip, input, *motion, memory);

    SampleClip(GetClip(clip), time.seconds, memory, curves);
    ValuesFromClip(*layer.valueSet.defaultValues, curves.values.data(), record.bindings, set.intCurveStride, values,
                   mask);
    ValueArrayMaskOr(*workspace.layerValuesMask, mask);

    const bool rebases = motion && !avatar.HasHuman() && !isAdditive;
    if (rebases && clip.BlendsLoop()) { // rebasing also reads the bones that this clip does not animate
        ValueArrayCopy(values, *workspace.startValues);
        ValueArrayCopy(values, *workspace.stopValues);
    }
    if (isAdditive || clip.BlendsLoop())
        DeltasFromClip(clip, record.bindings, mask, *workspace.startValues, *workspace.stopValues);

    if (avatar.HasHuman()) {
        HumanPose& pose = *layer.Slots().humanPoses[layer.count];
        ClipHumanPoseAndMotion(clip, input, curves.values.data(), *motion, pose, memory);
        if (isAdditive) MakePoseAdditive(clip, *motion, pose, *layer.data.workspace.humanPoseScratch);
    }
    if (rebases) RebaseRootMotionBoneForClip(layer.valueSet, clip, *motion, values, layer.data.workspace);
    if (motion) {
        if (isAdditive) ResetMotionOutput(*motion);
        motion->m_GravityWeight = GravityWeight(clip, set.gravityWeightIndex, values, mask);
    }

    if (isAdditive) {
        ValueArraySub(*workspace.startValues, values, mask);
        ValueArrayZeroUnmasked(values, mask); // or a blend with another clip would add their defaults
    }
    if (clip.BlendsLoop())
        ValueArrayAddScaledDelta(*workspace.startValues, *workspace.stopValues, values, mask, time.normalized);
}

void EvaluateStateClips(LayerSlots& layer, const StateOutput& state, float stateWeight) {
    const LeafClipTable clips = layer.valueSet.animationSet->Clips();
    ControllerWorkspace& workspace = layer.Workspace();
    for (const MotionSetLeaf& leaf : state.motionSets[layer.Layer().m_StateMachineMotionSetIndex].Leaves()) {
        if (layer.count == layer.Slots().count) return;
        if (leaf.leafIndex >= clips.size() || !clips[leaf.leafIndex].constant) continue;

        const AnimationSetClip& record = clips[leaf.leafIndex];
        const ClipMuscleInput input{
            .time = state.time,
            .previousTime = state.previousTime,
            .targetIndex = std::clamp<int32_t>(layer.data.input.targetIndex, kMatchMotionFrame, kMatchLastGoal),
            .targetTime = layer.data.input.targetTime,
            .reverse = leaf.reversed,
            .mirror = leaf.mirror,
            .cycleOffset = leaf.cycleOffset};
        const ClipTime time = ClipTimeFromStateTime(*record.constant, input, input.time);
        EvaluateClip(layer, record, *layer.setMemory.clipMemories[leaf.leafIndex], input, time);

        const float weight = leaf.weight * stateWeight;
        layer.Slots().weights[layer.count++] = weight;
        workspace.clipInfos[workspace.clipInfoCount++] = {
            .clipID = record.clipID,
            .layerIndex = int32_t(layer.layerIndex),
            .weight = weight,
            .previousTime = ClipTimeFromStateTime(*record.constant, input, input.previousTime).seconds,
            .time = time.seconds,
            .reverse = leaf.reversed};
    }
}

} // namespace kinetra
