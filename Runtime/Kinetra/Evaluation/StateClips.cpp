#include "Runtime/Kinetra/Evaluation/StateClips.h"
#include "Runtime/Kinetra/Clips/ClipMotion.h"
#include "Runtime/Kinetra/Clips/HumanClip.h"
#include "Runtime/Kinetra/Evaluation/RootMotion.h"
#include "Runtime/Kinetra/Values/ValueBlending.h"
#include <algorithm>

namespace kinetra {

namespace {
/// One clip as it plays in this frame.
struct PlayedClip {
    const AnimationSetClip& record;
    ClipMemory& memory;
    ClipMuscleInput input;
    ClipTime time;

    const ClipMuscleConstant& Constant() const { return *record.constant; }
};
} // namespace

/// Samples the clip's curves into the values of the layer's next slot, and flags them in clipValuesMask. Additive
/// layers and loop blends also get the values at the clip's start and stop, in startValues and stopValues.
static void SampleValues(const LayerSlots& layer, const PlayedClip& played) {
    const ControllerWorkspace& workspace = layer.Workspace();
    ClipOutput& curves = *layer.setMemory.clipOutput;
    SampleClip(GetClip(played.Constant()), played.time.seconds, played.memory, curves);
    ValuesFromClip(layer.ValuesBelow(), curves.values.data(), played.record.bindings,
                   layer.valueSet.animationSet->intCurveStride, *layer.Slots().values[layer.count],
                   *workspace.clipValuesMask);
    if (layer.Layer().IsAdditive() || played.Constant().BlendsLoop())
        DeltasFromClip(played.Constant(), played.record.bindings, *workspace.clipValuesMask, *workspace.startValues,
                       *workspace.stopValues);
}

static float GravityWeight(const LayerSlots& layer, const ClipMuscleConstant& clip) {
    const auto slot = uint32_t(layer.valueSet.animationSet->gravityWeightIndex); // -1 lies beyond any count
    const ValueArrayMask& mask = *layer.Workspace().clipValuesMask;
    if (slot < mask.m_FloatCount && mask.m_FloatValues[slot])
        return layer.Slots().values[layer.count]->m_FloatValues[slot];
    return clip.m_LoopBlendPositionY ? 1 : 0; // a clip that does not set the height leaves it to gravity
}

// Both kinds of motion sample the previous time before the current one, so that the streamed cursor only moves
// forwards.

static void EvaluateHumanClip(const LayerSlots& layer, const PlayedClip& played) {
    const ClipMuscleConstant& clip = played.Constant();
    MotionOutput& motion = *layer.Slots().motions[layer.count];
    HumanPose& pose = *layer.Slots().humanPoses[layer.count];
    ClipPreviousRootAndFeet(clip, played.input, motion, played.memory);
    SampleValues(layer, played);
    ClipHumanPoseAndMotion(clip, played.input, layer.setMemory.clipOutput->values.data(), motion, pose, played.memory);

    if (layer.Layer().IsAdditive()) {
        SubtractReferencePose(clip, played.input, motion.m_MotionX, pose);
        ResetMotionOutput(motion);
    }
    motion.m_GravityWeight = GravityWeight(layer, clip);
}

/// For an avatar with a root-motion bone.
static void EvaluateGenericClip(const LayerSlots& layer, const PlayedClip& played) {
    const ClipMuscleConstant& clip = played.Constant();
    const ControllerWorkspace& workspace = layer.Workspace();
    MotionOutput& motion = *layer.Slots().motions[layer.count];
    ClipGenericRootMotion(clip, played.input, motion, played.memory);

    if (layer.Layer().IsAdditive()) {
        SampleValues(layer, played);
        ResetMotionOutput(motion);
    } else {
        if (clip.BlendsLoop()) { // rebasing also reads the bones that the clip does not animate
            ValueArrayCopy(layer.ValuesBelow(), *workspace.startValues);
            ValueArrayCopy(layer.ValuesBelow(), *workspace.stopValues);
        }
        SampleValues(layer, played);
        RebaseRootMotionBoneForClip(layer.valueSet, clip, motion, *layer.Slots().values[layer.count],
                                    layer.data.workspace);
    }
    motion.m_GravityWeight = GravityWeight(layer, clip);
}

/// Fills the layer's next slot.
static void EvaluateClip(const LayerSlots& layer, const PlayedClip& played) {
    if (layer.data.avatar.HasHuman())
        EvaluateHumanClip(layer, played);
    else if (layer.data.avatar.HasRootMotionBone())
        EvaluateGenericClip(layer, played);
    else
        SampleValues(layer, played);

    const ControllerWorkspace& workspace = layer.Workspace();
    const ValueArrayMask& mask = *workspace.clipValuesMask;
    ValueArray& values = *layer.Slots().values[layer.count];
    ValueArrayMaskOr(*workspace.layerValuesMask, mask);
    if (layer.Layer().IsAdditive()) {
        ValueArraySub(*workspace.startValues, values, mask);
        ValueArrayZeroUnmasked(values, mask); // otherwise a blend with another clip would add their defaults
    }
    if (played.Constant().BlendsLoop())
        ValueArrayAddScaledDelta(*workspace.startValues, *workspace.stopValues, values, mask, played.time.normalized);
}

void EvaluateStateClips(LayerSlots& layer, const StateOutput& state, float stateWeight) {
    const LeafClipTable clips = layer.valueSet.animationSet->Clips();
    ControllerWorkspace& workspace = layer.Workspace();
    for (const MotionSetLeaf& leaf : state.motionSets[layer.Layer().m_StateMachineMotionSetIndex].Leaves()) {
        if (layer.count == layer.Slots().count) return;
        if (leaf.leafIndex >= clips.size() || !clips[leaf.leafIndex].constant) continue;

        const AnimationSetClip& record = clips[leaf.leafIndex];
        // A state that is entered in this frame has a negative previous time. There, a looping clip is in the cycle
        // before, or a runner whose state changes without a fade would stop for the frame.
        const bool wasInLastCycle = record.constant->m_LoopTime && state.previousTime < 0 && state.time >= 0;
        const ClipMuscleInput input{
            .time = state.time,
            .previousTime = state.previousTime + wasInLastCycle,
            .targetIndex = std::clamp<int32_t>(layer.data.input.targetIndex, kMatchMotionFrame, kMatchLastGoal),
            .targetTime = layer.data.input.targetTime,
            .reverse = leaf.reversed,
            .mirror = leaf.mirror,
            .cycleOffset = leaf.cycleOffset};
        const ClipTime time = ClipTimeFromStateTime(*record.constant, input, input.time);
        EvaluateClip(layer, {record, *layer.setMemory.clipMemories[leaf.leafIndex], input, time});

        const ClipTime previously = ClipTimeFromStateTime(*record.constant, input, state.previousTime);
        // A looping clip whose state is left at its end doesn't begin once more: its first event would be a second
        // shot.
        const bool hasEnded = state.isLeft && record.constant->m_LoopTime && time.cycles != previously.cycles;
        const float end = leaf.reversed ? record.constant->m_StartTime : record.constant->m_StopTime;

        const float weight = leaf.weight * stateWeight;
        layer.Slots().weights[layer.count++] = weight;
        workspace.clipInfos[workspace.clipInfoCount++] = {.clipID = record.clipID,
                                                          .layerIndex = int32_t(layer.layerIndex),
                                                          .weight = weight,
                                                          .previousTime = previously.seconds,
                                                          .time = hasEnded ? end : time.seconds,
                                                          .reverse = leaf.reversed};
    }
}

} // namespace kinetra
