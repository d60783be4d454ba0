#include "Runtime/Kinetra/Evaluation/Stages.h"
#include <algorithm>
#include <cassert>

namespace kinetra {

/// Gives each motion set of a machine its weight in the timing, and returns the goto request of the layer that owns the
/// machine, or null.
static GotoStateInfo* GatherLayersOfMachine(const AvatarDataSets& data, const ControllerConstant& controller,
                                            uint32_t machine, float* motionSetWeights) {
    GotoStateInfo* request = nullptr;
    std::fill_n(motionSetWeights, controller.StateMachine(machine).m_MotionSetCount, 0.f);
    for (uint32_t i = 0; i < controller.m_LayerCount; ++i) {
        const LayerConstant& layer = controller.Layer(i);
        if (layer.m_StateMachineIndex != machine) continue;
        if (layer.m_StateMachineMotionSetIndex == 0) {
            request = &data.input.gotoStates[i];
            motionSetWeights[0] = 1;
        } else if (layer.m_SyncedLayerAffectsTiming) {
            motionSetWeights[layer.m_StateMachineMotionSetIndex] = data.memory.m_ControllerMemory->m_LayerWeights[i];
        }
    }
    return request;
}

void EvaluateStateMachines(const AvatarDataSets& data, const ControllerConstant& controller, const AnimationSet& set) {
    assert(data.memory.m_ControllerMemory && data.workspace.controllerWorkspace);
    ControllerMemory& memory = *data.memory.m_ControllerMemory;
    ControllerWorkspace& workspace = *data.workspace.controllerWorkspace;
    const std::span<bool> bools = memory.m_Values->Bools();
    std::fill_n(workspace.triggerConsumed, bools.size(), false);
    data.workspace.footIKWeight = 0;
    data.workspace.hasCut = false;

    for (uint32_t i = 0; i < controller.m_StateMachineCount; ++i) {
        GotoStateInfo ownerless;
        GotoStateInfo* request = GatherLayersOfMachine(data, controller, i, workspace.motionSetWeights);
        const StateMachineInput input{.deltaTime = data.input.deltaTime,
                                      .values = memory.m_Values.Get(),
                                      .motionSetWeights = workspace.motionSetWeights,
                                      .gotoState = request ? request : &ownerless};
        StateMachineWorkspace& scratch = *workspace.stateMachineWorkspaces[i];
        scratch.valuesConstant = controller.m_Values.Get();
        scratch.triggerConsumed = workspace.triggerConsumed;

        StateMachineOutput& output = *workspace.stateMachineOutputs[i];
        EvaluateStateMachine(controller.StateMachine(i), input, output, *memory.m_StateMachineMemory[i], scratch,
                             set.Clips());
        data.workspace.footIKWeight =
            std::max(data.workspace.footIKWeight, memory.m_StateMachineMemory[i]->footIKWeight);
        data.workspace.hasCut |= output.hasCut;
    }

    // Triggers are reset after all machines have run, so that each machine has seen the same ones.
    for (size_t i = 0; i < bools.size(); ++i)
        if (workspace.triggerConsumed[i]) bools[i] = false;
}

} // namespace kinetra
