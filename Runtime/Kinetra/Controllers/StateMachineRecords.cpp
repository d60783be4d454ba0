#include "Runtime/Kinetra/Blobs/Records.h"
#include "Runtime/Kinetra/Controllers/StateMachine.h"
#include <algorithm>

namespace kinetra {

StateMachineMemory* CreateStateMachineMemory(const StateMachineConstant& machine, Allocator& allocator) {
    auto* memory = New<StateMachineMemory>(allocator);
    if (!memory) return nullptr;
    PartMaker make(allocator);
    memory->m_MotionSetCount = machine.m_MotionSetCount;
    memory->m_MotionSetAutoWeightArray = make.Array<float>(machine.m_MotionSetCount);
    memory->m_CurrentStateIndex = machine.m_DefaultState;
    return make.Finish(memory, DestroyStateMachineMemory);
}

void DestroyStateMachineMemory(StateMachineMemory* memory, Allocator& allocator) {
    if (!memory) return;
    DeallocateBlob(memory->m_MotionSetAutoWeightArray.Get(), allocator);
    DeallocateBlob(memory, allocator);
}

StateMachineWorkspace* CreateStateMachineWorkspace(const StateMachineConstant& machine, uint32_t leafCapacity,
                                                   Allocator& allocator) {
    uint32_t nodeCapacity = 0;
    for (const auto& state : machine.m_StateConstantArray)
        for (const auto& tree : state->m_BlendTreeConstantArray)
            nodeCapacity = std::max(nodeCapacity, tree->m_NodeArray.size());

    auto* workspace = New<StateMachineWorkspace>(allocator);
    if (!workspace) return nullptr;
    PartMaker make(allocator);
    workspace->treeOutput = make.Part(CreateBlendTreeOutput(leafCapacity, allocator));
    workspace->treeWorkspace = make.Part(CreateBlendTreeWorkspace(nodeCapacity, allocator));
    return make.Finish(workspace, DestroyStateMachineWorkspace);
}

void DestroyStateMachineWorkspace(StateMachineWorkspace* workspace, Allocator& allocator) {
    if (!workspace) return;
    DestroyBlendTreeOutput(workspace->treeOutput, allocator);
    DestroyBlendTreeWorkspace(workspace->treeWorkspace, allocator);
    DeallocateBlob(workspace, allocator);
}

StateMachineOutput* CreateStateMachineOutput(const StateMachineConstant& machine, uint32_t leafCapacity,
                                             Allocator& allocator) {
    auto* output = New<StateMachineOutput>(allocator);
    if (!output) return nullptr;
    PartMaker make(allocator);
    for (StateOutput* state : {&output->current, &output->next}) {
        state->motionSets = make.Span<MotionSetLeafList>(machine.m_MotionSetCount);
        for (MotionSetLeafList& list : state->motionSets) list.storage = make.Span<MotionSetLeaf>(leafCapacity);
    }
    return make.Finish(output, DestroyStateMachineOutput);
}

void DestroyStateMachineOutput(StateMachineOutput* output, Allocator& allocator) {
    if (!output) return;
    for (const StateOutput* state : {&output->current, &output->next}) {
        for (const MotionSetLeafList& list : state->motionSets) DeallocateBlob(list.storage.data(), allocator);
        DeallocateBlob(state->motionSets.data(), allocator);
    }
    DeallocateBlob(output, allocator);
}

} // namespace kinetra
