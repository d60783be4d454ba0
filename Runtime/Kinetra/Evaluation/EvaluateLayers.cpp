#include "Runtime/Kinetra/Evaluation/RootMotion.h"
#include "Runtime/Kinetra/Evaluation/StateClips.h"
#include "Runtime/Kinetra/Values/ValueBlending.h"

// Each layer samples its clips into slots, blends the slots into the layer's buffers, and lays those over the output.
namespace kinetra {

static bool IsOneWholeClip(const LayerSlots& layer) {
    constexpr float kTolerance = 1e-6f;
    return layer.count == 1 && std::abs(layer.Slots().weights[0] - 1) <= kTolerance;
}

static MotionMask MotionMaskOf(const LayerSlots& layer) {
    return {layer.data.avatar.HasRootMotionBone(), layer.data.avatar.HasHuman(), layer.Layer().m_BodyMask};
}

/// How far a layer above the first has faded in, between states with and without clips.
static float AutoWeight(const LayerSlots& layer) {
    const ControllerMemory& memory = *layer.data.memory.m_ControllerMemory;
    return memory.m_StateMachineMemory[layer.Layer().m_StateMachineIndex]
        ->m_MotionSetAutoWeightArray[layer.Layer().m_StateMachineMotionSetIndex];
}

// ---- what shows where clips have no weight

/// The motion of an avatar at rest: gravity acts in full, and a human's feet stand still.
static MotionOutput RestMotion(const AvatarDataSets& data) {
    MotionOutput motion;
    motion.m_GravityWeight = 1;
    if (!data.avatar.HasHuman()) return motion;
    const HumanPose& rest = *data.workspace.humanRestPose;
    motion.m_PrevLeftFootX = rest.m_GoalArray[kLeftFootGoal].m_X;
    motion.m_PrevRightFootX = rest.m_GoalArray[kRightFootGoal].m_X;
    return motion;
}

static void PutToRest(const AvatarDataSets& data) {
    if (data.avatar.HasRootMotion()) *data.output.motionOutput = RestMotion(data);
    if (!data.avatar.HasHuman()) return;
    HumanPoseCopy(*data.output.humanPose, *data.workspace.humanRestPose);
    HumanPoseCopy(*data.output.humanPoseBase, *data.workspace.humanRestPose);
    ResetFootSpeeds(data.workspace);
}

// An additive layer without clips changes nothing. Any other shows the values below it, and the avatar at rest.

static const ValueArray* EmptyValues(const LayerSlots& layer) {
    return layer.Layer().IsAdditive() ? nullptr : &layer.ValuesBelow();
}

static MotionOutput EmptyMotion(const LayerSlots& layer) {
    const bool isAtRest = !layer.Layer().IsAdditive() && MotionMaskOf(layer).previousBody;
    return isAtRest ? RestMotion(layer.data) : MotionOutput();
}

static const HumanPose* EmptyHumanPose(const LayerSlots& layer) {
    return layer.Layer().IsAdditive() ? nullptr : layer.data.workspace.humanRestPose;
}

// ---- from clips to a layer

/// The saved motion goes on at the speed that it had, however long this frame is. The saved pose stands still, and so
/// do its feet: the pivot between them must not hold the body back.
static MotionOutput MotionAfterInterruption(const LayerSlots& layer, const BlendingState& saved) {
    MotionOutput motion = *saved.m_MotionBlending;
    const float share = saved.deltaTime != 0 ? layer.data.input.deltaTime / saved.deltaTime : 0;
    motion.m_DX = xformWeight(motion.m_DX, share);
    if (!saved.m_HumanPoseBlending) return motion;
    motion.m_PrevLeftFootX = saved.m_HumanPoseBlending->m_GoalArray[kLeftFootGoal].m_X;
    motion.m_PrevRightFootX = saved.m_HumanPoseBlending->m_GoalArray[kRightFootGoal].m_X;
    return motion;
}

/// Fills the first slot with the blend at which the transition was interrupted, which takes the place of the current
/// state.
static void RestoreInterruptedBlend(LayerSlots& layer, const BlendingState& saved, float weight) {
    const BlendingClips& slots = layer.Slots();
    const ValueArrayMask& savedMask = *saved.m_DynamicValuesBlendingMask;
    ValueArrayCopy(layer.ValuesBelow(), *slots.values[0]);
    if (layer.Layer().IsAdditive()) ValueArrayZeroUnmasked(*slots.values[0], savedMask);
    ValueArrayCopyMasked(*saved.m_DynamicValuesBlending, *slots.values[0], savedMask);
    ValueArrayMaskOr(*layer.Workspace().layerValuesMask, savedMask);
    if (slots.motions) CopyMotionOutput(*slots.motions[0], MotionAfterInterruption(layer, saved), MotionMaskOf(layer));
    if (slots.humanPoses) HumanPoseCopy(*slots.humanPoses[0], *saved.m_HumanPoseBlending);
    slots.weights[0] = weight;
    layer.count = 1;
}

/// The next state's weight beside the blend of an interrupted transition. On a layer that is fading, each counts by
/// what it adds to the auto weight, or a pose that had all but faded out would come back.
static float WeightAfterInterruption(const LayerSlots& layer, bool hasClips, float blendFactor) {
    if (layer.layerIndex == 0) return blendFactor;
    if (!hasClips) return 0;
    const float autoWeight = AutoWeight(layer);
    return autoWeight > blendFactor ? blendFactor / autoWeight : 1;
}

static void SaveBlend(const LayerSlots& layer, const ValueArray& values, BlendingState& saved) {
    const ControllerWorkspace& workspace = layer.Workspace();
    ValueArrayCopyMasked(values, *saved.m_DynamicValuesBlending, *workspace.layerValuesMask);
    ValueArrayMaskCopy(*saved.m_DynamicValuesBlendingMask, *workspace.layerValuesMask);
    const float deltaTime = layer.data.input.deltaTime;
    if (workspace.layerMotion && deltaTime != 0) { // a frame of a paused game tells no speed
        *saved.m_MotionBlending = *workspace.layerMotion;
        saved.deltaTime = deltaTime;
    }
    if (workspace.layerHumanPose) HumanPoseCopy(*saved.m_HumanPoseBlending, *workspace.layerHumanPose);
}

/// Returns where the layer's values are: a single clip stays in its slot.
static const ValueArray& BlendLayerValues(const LayerSlots& layer) {
    const BlendingClips& slots = layer.Slots();
    if (IsOneWholeClip(layer)) return *slots.values[0];
    const ControllerWorkspace& workspace = layer.Workspace();
    ValueArrayBlend(EmptyValues(layer), *workspace.layerValues, {slots.values, layer.count}, slots.weights,
                    *workspace.layerValuesMask);
    return *workspace.layerValues;
}

/// The clips of the next state begin at slot `firstOfNext`.
static void BlendLayerMotion(const LayerSlots& layer, uint32_t firstOfNext, MotionOutput& motion) {
    const BlendingClips& slots = layer.Slots();
    const MotionMask mask = MotionMaskOf(layer);
    motion = EmptyMotion(layer);
    if (IsOneWholeClip(layer)) return CopyMotionOutput(motion, *slots.motions[0], mask);
    BlendMotionOutputs(motion, {slots.motions, layer.count}, slots.weights, mask);
    if (firstOfNext == layer.count) return;

    // Gravity takes over at once from a state that fades out, or a jump would stall until the fade ends.
    MotionOutput next;
    BlendMotionOutputs(next, {slots.motions + firstOfNext, layer.count - firstOfNext}, slots.weights + firstOfNext,
                       mask);
    motion.m_GravityWeight = std::max(motion.m_GravityWeight, next.m_GravityWeight);
}

static void BlendLayerHumanPose(const LayerSlots& layer, HumanPose& pose) {
    const BlendingClips& slots = layer.Slots();
    if (IsOneWholeClip(layer)) return HumanPoseCopy(pose, *slots.humanPoses[0]);
    HumanPoseBlend(pose, {slots.humanPoses, layer.count}, slots.weights, EmptyHumanPose(layer));
}

/// Fills layerValuesMask, layerMotion and layerHumanPose, and returns the layer's values.
static const ValueArray& EvaluateLayer(LayerSlots& layer) {
    const ControllerWorkspace& workspace = layer.Workspace();
    const ControllerMemory& memory = *layer.data.memory.m_ControllerMemory;
    const uint32_t machineIndex = layer.Layer().m_StateMachineIndex;
    const uint32_t motionSet = layer.Layer().m_StateMachineMotionSetIndex;
    const StateMachineMemory& machine = *memory.m_StateMachineMemory[machineIndex];
    const StateMachineOutput& states = *workspace.stateMachineOutputs[machineIndex];
    BlendingState& interrupted = memory.m_InteruptedTransitionsBlendingStateArray[layer.layerIndex];
    BlendingState& last = memory.m_LastBlendArray[layer.layerIndex];
    if (states.hasInterrupted) std::swap(interrupted, last);

    ValueArrayMaskFill(*workspace.layerValuesMask, false);
    const bool hasNext = states.next.motionSets[motionSet].count > 0;
    float nextWeight;
    if (machine.m_InInterruptedTransition) {
        nextWeight = WeightAfterInterruption(layer, hasNext, states.blendFactor);
        RestoreInterruptedBlend(layer, interrupted, 1 - nextWeight);
    } else {
        // A state that has no clips to blend with plays at full weight; the layer's auto weight does the fading.
        const bool hasCurrent = states.current.motionSets[motionSet].count > 0;
        nextWeight = hasCurrent ? states.blendFactor : 1;
        EvaluateStateClips(layer, states.current, hasNext ? 1 - states.blendFactor : 1);
    }
    const uint32_t firstOfNext = layer.count;
    EvaluateStateClips(layer, states.next, nextWeight);

    const ValueArray& values = BlendLayerValues(layer);
    if (workspace.layerMotion) BlendLayerMotion(layer, firstOfNext, *workspace.layerMotion);
    if (workspace.layerHumanPose) {
        BlendLayerHumanPose(layer, *workspace.layerHumanPose);
        for (uint32_t i = 0; i < layer.count; ++i)
            MeasureFootSpeeds(layer.data, *layer.Slots().motions[i], *layer.Slots().humanPoses[i]);
    }
    if (machine.m_InTransition) SaveBlend(layer, values, last);
    return values;
}

// ---- from a layer to the output

static void AccumulateLayerValues(const LayerSlots& layer, const ValueArray& values, float weight) {
    const ControllerWorkspace& workspace = layer.Workspace();
    ValueArray& output = *layer.data.output.dynamicValues;
    if (const ValueArrayMask* allowed = layer.valueSet.animationSet->layerMasks[layer.layerIndex])
        ValueArrayMaskAnd(*workspace.layerValuesMask, *allowed);

    if (&values == &output) { // the layer's only clip was sampled straight into the output
        ValueArrayMaskCopy(*workspace.outputValuesMask, *workspace.layerValuesMask);
        ValueArrayMaskInvert(*workspace.outputValuesMask);
    } else {
        ValueArrayLayerBlend(*layer.valueSet.defaultValues, values, *workspace.layerValuesMask,
                             layer.Layer().IsAdditive(), output, *workspace.outputValuesMask, weight);
    }
}

static void AccumulateLayerMotion(const LayerSlots& layer, const MotionOutput& motion, float weight) {
    const AvatarConstant& avatar = layer.data.avatar;
    MotionOutput& output = *layer.data.output.motionOutput;
    const MotionMask mask(avatar.HasRootMotionBone() && layer.valueSet.layerMovesRoot[layer.layerIndex],
                          avatar.HasHuman(), layer.Layer().m_BodyMask);
    if (layer.layerIndex == 0)
        output = motion;
    else if (!layer.Layer().IsAdditive()) // an additive layer has no motion, and leaves gravity as it is
        LerpMotionOutput(output, motion, mask, weight);
}

static void AccumulateLayerHumanPose(const LayerSlots& layer, const HumanPose& pose, float weight) {
    const Human& human = *layer.data.avatar.m_Human;
    const AvatarOutput& output = layer.data.output;
    HumanPoseMask mask = layer.Layer().m_BodyMask;
    if (layer.layerIndex == 0) {
        HumanPoseCopy(*output.humanPoseBase, pose);
        HumanPoseMaskCopy(*output.humanPose, pose, mask);
        return;
    }
    if (!human.m_HasLeftHand) mask.Set(HumanPoseMask::kLeftFingersBit, false);
    if (!human.m_HasRightHand) mask.Set(HumanPoseMask::kRightFingersBit, false);
    const auto accumulate = layer.Layer().IsAdditive() ? HumanPoseAddMasked : HumanPoseBlendMasked;
    accumulate(*output.humanPose, pose, mask, weight);
    if (mask.Has(HumanPoseMask::kRootBit)) accumulate(*output.humanPoseBase, pose, mask, weight);
}

static float LayerWeight(const LayerSlots& layer) {
    if (layer.layerIndex == 0) return 1;
    return layer.data.memory.m_ControllerMemory->m_LayerWeights[layer.layerIndex] * AutoWeight(layer);
}

static void PlayLayer(LayerSlots layer) {
    if (layer.Layer().m_StateMachineIndex == kNone) return;
    // The first layer samples its first clip straight into the output: a single clip is then never copied.
    ValueArray*& firstSlot = layer.Slots().values[0];
    ValueArray* const ownFirstSlot = firstSlot;
    if (layer.layerIndex == 0) firstSlot = layer.data.output.dynamicValues;
    const ValueArray& values = EvaluateLayer(layer);
    firstSlot = ownFirstSlot;

    const float weight = LayerWeight(layer);
    AccumulateLayerValues(layer, values, weight);
    if (layer.count == 0 || !(weight > 0)) return;
    const ControllerWorkspace& workspace = layer.Workspace();
    if (workspace.layerMotion) AccumulateLayerMotion(layer, *workspace.layerMotion, weight);
    if (workspace.layerHumanPose) AccumulateLayerHumanPose(layer, *workspace.layerHumanPose, weight);
}

void EvaluateLayers(const AvatarDataSets& data, const AnimatorValueSet& valueSet, AnimationSetMemory& setMemory) {
    const ControllerConstant& controller = *valueSet.controller;
    ControllerWorkspace& workspace = *data.workspace.controllerWorkspace;
    ValueArray& output = *data.output.dynamicValues;

    ValueArrayMaskFill(*workspace.outputValuesMask, true);
    workspace.clipInfoCount = 0;
    PutToRest(data);

    if (controller.m_LayerCount > 0) PlayLayer({data, valueSet, setMemory, 0});
    ValueArrayCopyMasked(*valueSet.defaultValues, output, *workspace.outputValuesMask);
    for (uint32_t i = 1; i < controller.m_LayerCount; ++i) PlayLayer({data, valueSet, setMemory, i});

    ValueArrayCopyBySourceMap(*valueSet.valuesConstant, output, controller.Parameters(),
                              *data.memory.m_ControllerMemory->m_Values, valueSet.animationSet->additionalIndexArray);
    if (data.avatar.HasHuman()) PivotOnFeet(data);
}

} // namespace kinetra
