#pragma once
#include "Runtime/Kinetra/Evaluation/Stages.h"

namespace kinetra {

/// The layer that is being evaluated, and the slots of the workspace's BlendingClips that it has filled so far.
struct LayerSlots {
    const AvatarDataSets& data;
    const AnimatorValueSet& valueSet;
    AnimationSetMemory& setMemory;
    uint32_t layerIndex;
    uint32_t count = 0;

    const LayerConstant& Layer() const { return valueSet.controller->Layer(layerIndex); }
    ControllerWorkspace& Workspace() const { return *data.workspace.controllerWorkspace; }
    BlendingClips& Slots() const { return *Workspace().blendingClips; }

    /// What shows where a clip leaves a value alone: the layers below, which have filled the whole output.
    const ValueArray& ValuesBelow() const {
        return layerIndex == 0 ? *valueSet.defaultValues : *data.output.dynamicValues;
    }
};

/// Samples each clip that a state plays in the layer into the next slot: its values, its root motion and its human
/// pose. The values that it animates are added to layerValuesMask, and the clip to clipInfos.
void EvaluateStateClips(LayerSlots& layer, const StateOutput& state, float stateWeight);

} // namespace kinetra
