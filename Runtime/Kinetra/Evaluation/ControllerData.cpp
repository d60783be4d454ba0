#include "Runtime/Kinetra/Evaluation/ControllerData.h"
#include "Runtime/Kinetra/Blobs/Records.h"
#include <algorithm>

namespace kinetra {

// ---- memory

ControllerMemory* CreateControllerMemory(const ControllerConstant& controller, const AvatarConstant& avatar,
                                         const ValueArrayConstant& values, Allocator& allocator) {
    auto* memory = New<ControllerMemory>(allocator);
    if (!memory) return nullptr;
    PartMaker make(allocator);
    memory->m_Values = make.Part(CreateValueArray(controller.Parameters(), allocator));
    memory->m_LayerWeights = make.Array<float>(controller.m_LayerCount);
    memory->m_InteruptedTransitionsBlendingStateArray = make.Array<BlendingState>(controller.m_LayerCount);
    memory->m_LastBlendArray = make.Array<BlendingState>(controller.m_LayerCount);
    memory->m_StateMachineMemory =
        make.Counted<OffsetPtr<StateMachineMemory>>(memory->m_StateMachineCount, controller.m_StateMachineCount);
    if (make.HasFailed()) return make.Finish(memory, DestroyControllerMemory);

    memory->m_LayerCount = controller.m_LayerCount;
    ValueArrayCopy(controller.DefaultParameters(), *memory->m_Values);
    for (uint32_t i = 0; i < memory->m_LayerCount; ++i) {
        memory->m_LayerWeights[i] = controller.Layer(i).m_DefaultWeight;
        for (BlendingState* states :
             {memory->m_InteruptedTransitionsBlendingStateArray.Get(), memory->m_LastBlendArray.Get()}) {
            states[i].m_DynamicValuesBlending = make.Part(CreateValueArray(values, allocator));
            states[i].m_DynamicValuesBlendingMask = make.Part(CreateValueArrayMask(values, allocator));
            if (avatar.HasRootMotion()) states[i].m_MotionBlending = make.One<MotionOutput>();
            if (avatar.HasHuman()) states[i].m_HumanPoseBlending = make.One<HumanPose>();
        }
    }
    for (uint32_t i = 0; i < memory->m_StateMachineCount; ++i)
        memory->m_StateMachineMemory[i] = make.Part(CreateStateMachineMemory(controller.StateMachine(i), allocator));
    return make.Finish(memory, DestroyControllerMemory);
}

void DestroyControllerMemory(ControllerMemory* memory, Allocator& allocator) {
    if (!memory) return;
    for (const auto& states : {memory->m_InteruptedTransitionsBlendingStateArray, memory->m_LastBlendArray}) {
        for (const BlendingState& state : Elements(states, memory->m_LayerCount)) {
            DestroyValueArray(state.m_DynamicValuesBlending.Get(), allocator);
            DestroyValueArrayMask(state.m_DynamicValuesBlendingMask.Get(), allocator);
            DeallocateBlob(state.m_MotionBlending.Get(), allocator);
            DeallocateBlob(state.m_HumanPoseBlending.Get(), allocator);
        }
        DeallocateBlob(states.Get(), allocator);
    }
    for (const auto& machine : Elements(memory->m_StateMachineMemory, memory->m_StateMachineCount))
        DestroyStateMachineMemory(machine.Get(), allocator);
    DestroyValueArray(memory->m_Values.Get(), allocator);
    DeallocateBlob(memory->m_LayerWeights.Get(), allocator);
    DeallocateBlob(memory->m_StateMachineMemory.Get(), allocator);
    DeallocateBlob(memory, allocator);
}

// ---- workspace

static void DestroyBlendingClips(BlendingClips* clips, Allocator& allocator) {
    if (!clips) return;
    for (uint32_t i = 0; i < clips->count; ++i) {
        DestroyValueArray(clips->values[i], allocator);
        if (clips->motions) DeallocateBlob(clips->motions[i], allocator);
        if (clips->humanPoses) DeallocateBlob(clips->humanPoses[i], allocator);
    }
    DeallocateBlob(clips->values, allocator);
    DeallocateBlob(clips->motions, allocator);
    DeallocateBlob(clips->humanPoses, allocator);
    DeallocateBlob(clips->weights, allocator);
    DeallocateBlob(clips, allocator);
}

static BlendingClips* CreateBlendingClips(uint32_t count, const AvatarConstant& avatar,
                                          const ValueArrayConstant& values, Allocator& allocator) {
    auto* clips = New<BlendingClips>(allocator);
    if (!clips) return nullptr;
    PartMaker make(allocator);
    clips->values = make.Counted<ValueArray*>(clips->count, count);
    clips->weights = make.Array<float>(count);
    if (avatar.HasRootMotion()) clips->motions = make.Array<MotionOutput*>(count);
    if (avatar.HasHuman()) clips->humanPoses = make.Array<HumanPose*>(count);
    for (uint32_t i = 0; i < clips->count; ++i) {
        clips->values[i] = make.Part(CreateValueArray(values, allocator));
        if (clips->motions) clips->motions[i] = make.One<MotionOutput>();
        if (clips->humanPoses) clips->humanPoses[i] = make.One<HumanPose>();
    }
    return make.Finish(clips, DestroyBlendingClips);
}

ControllerWorkspace* CreateControllerWorkspace(const ControllerConstant& controller, const AvatarConstant& avatar,
                                               const AnimationSet& set, const ValueArrayConstant& values,
                                               Allocator& allocator) {
    auto* workspace = New<ControllerWorkspace>(allocator);
    if (!workspace) return nullptr;
    PartMaker make(allocator);
    workspace->stateMachineOutputs = make.Array<StateMachineOutput*>(controller.m_StateMachineCount);
    workspace->stateMachineWorkspaces = make.Array<StateMachineWorkspace*>(controller.m_StateMachineCount);
    if (!make.HasFailed()) workspace->stateMachineCount = controller.m_StateMachineCount;

    uint32_t mostMotionSets = 0;
    for (uint32_t i = 0; i < workspace->stateMachineCount; ++i) {
        const StateMachineConstant& machine = controller.StateMachine(i);
        const uint32_t capacity = set.maxBlendedClips;
        workspace->stateMachineOutputs[i] = make.Part(CreateStateMachineOutput(machine, capacity, allocator));
        workspace->stateMachineWorkspaces[i] = make.Part(CreateStateMachineWorkspace(machine, capacity, allocator));
        mostMotionSets = std::max(mostMotionSets, machine.m_MotionSetCount);
    }
    workspace->motionSetWeights = make.Array<float>(mostMotionSets);
    workspace->triggerConsumed = make.Array<bool>(CountSlots(controller.Parameters(), ValueType::Trigger));

    for (ValueArray** array : {&workspace->startValues, &workspace->stopValues, &workspace->layerValues})
        *array = make.Part(CreateValueArray(values, allocator));
    for (ValueArrayMask** mask :
         {&workspace->clipValuesMask, &workspace->layerValuesMask, &workspace->outputValuesMask})
        *mask = make.Part(CreateValueArrayMask(values, allocator));
    workspace->blendingClips = make.Part(CreateBlendingClips(set.maxBlendedClips, avatar, values, allocator));
    if (avatar.HasRootMotion()) workspace->layerMotion = make.One<MotionOutput>();
    if (avatar.HasHuman()) workspace->layerHumanPose = make.One<HumanPose>();
    workspace->clipInfos = make.Array<ClipInfo>(size_t(controller.m_LayerCount) * set.maxBlendedClips);
    return make.Finish(workspace, DestroyControllerWorkspace);
}

void DestroyControllerWorkspace(ControllerWorkspace* workspace, Allocator& allocator) {
    if (!workspace) return;
    for (uint32_t i = 0; i < workspace->stateMachineCount; ++i) {
        DestroyStateMachineOutput(workspace->stateMachineOutputs[i], allocator);
        DestroyStateMachineWorkspace(workspace->stateMachineWorkspaces[i], allocator);
    }
    DeallocateBlob(workspace->stateMachineOutputs, allocator);
    DeallocateBlob(workspace->stateMachineWorkspaces, allocator);
    DeallocateBlob(workspace->motionSetWeights, allocator);
    DeallocateBlob(workspace->triggerConsumed, allocator);

    for (ValueArray* array : {workspace->startValues, workspace->stopValues, workspace->layerValues})
        DestroyValueArray(array, allocator);
    for (ValueArrayMask* mask : {workspace->clipValuesMask, workspace->layerValuesMask, workspace->outputValuesMask})
        DestroyValueArrayMask(mask, allocator);
    DestroyBlendingClips(workspace->blendingClips, allocator);
    DeallocateBlob(workspace->layerMotion, allocator);
    DeallocateBlob(workspace->layerHumanPose, allocator);
    DeallocateBlob(workspace->clipInfos, allocator);
    DeallocateBlob(workspace, allocator);
}

} // namespace kinetra
