#include "Runtime/Kinetra/Controllers/AnimationSet.h"
#include "Runtime/Kinetra/Blobs/Records.h"
#include <algorithm>

namespace kinetra {

static uint32_t CountMaxLeavesOfAnyState(const ControllerConstant& controller) {
    uint32_t most = 1;
    for (uint32_t i = 0; i < controller.m_LayerCount; ++i) {
        const uint32_t machine = controller.Layer(i).m_StateMachineIndex;
        if (machine == kNone) continue;
        for (const auto& state : controller.StateMachine(machine).m_StateConstantArray)
            for (const auto& tree : state->m_BlendTreeConstantArray)
                most = std::max(most, GetBlendTreeMaxLeafCount(*tree));
    }
    return most;
}

AnimationSet* CreateAnimationSet(const ControllerConstant& controller, uint32_t clipCount, Allocator& allocator) {
    auto* set = New<AnimationSet>(allocator);
    if (!set) return nullptr;
    PartMaker make(allocator);
    set->maxBlendedClips = 2 * CountMaxLeavesOfAnyState(controller);
    set->clips = make.Counted<AnimationSetClip>(set->clipCount, clipCount);
    set->layerMasks = make.Counted<ValueArrayMask*>(set->layerCount, controller.m_LayerCount);
    set->additionalIndexArray =
        make.Counted<int32_t>(set->additionalCount, controller.Parameters().m_ValueArray.size());
    std::fill_n(set->additionalIndexArray, set->additionalCount, -1);
    return make.Finish(set, DestroyAnimationSet);
}

void DestroyAnimationSet(AnimationSet* set, Allocator& allocator) {
    if (!set) return;
    for (const AnimationSetClip& clip : set->Clips()) {
        const ClipBindings& b = clip.bindings;
        for (int16_t* indices : {b.positionIndices, b.quaternionIndices, b.scaleIndices, b.floatIndices, b.intIndices})
            DeallocateBlob(indices, allocator);
    }
    for (uint32_t i = 0; i < set->layerCount; ++i) DestroyValueArrayMask(set->layerMasks[i], allocator);
    DeallocateBlob(set->clips, allocator);
    DeallocateBlob(set->layerMasks, allocator);
    DeallocateBlob(set->additionalIndexArray, allocator);
    DestroyValueArrayConstant(set->valuesConstant, allocator);
    DeallocateBlob(set, allocator);
}

AnimationSetMemory* CreateAnimationSetMemory(const AnimationSet& set, bool skipConstants, Allocator& allocator) {
    auto* memory = New<AnimationSetMemory>(allocator);
    if (!memory) return nullptr;
    PartMaker make(allocator);
    memory->clipMemories = make.Counted<ClipMemory*>(memory->clipCount, set.clipCount);

    uint32_t mostCurves = 0;
    for (uint32_t i = 0; i < memory->clipCount; ++i) {
        if (!set.clips[i].constant) continue;
        const Clip& clip = GetClip(*set.clips[i].constant);
        const uint32_t curveCount =
            skipConstants ? std::max(set.clips[i].usedCurveCount, clip.FirstConstantCurve()) : clip.CurveCount();
        memory->clipMemories[i] = make.Part(CreateClipMemory(clip, curveCount, allocator));
        mostCurves = std::max(mostCurves, curveCount);
    }
    memory->clipOutput = make.Part(CreateClipOutput(mostCurves, allocator));
    return make.Finish(memory, DestroyAnimationSetMemory);
}

void DestroyAnimationSetMemory(AnimationSetMemory* memory, Allocator& allocator) {
    if (!memory) return;
    for (uint32_t i = 0; i < memory->clipCount; ++i) DestroyClipMemory(memory->clipMemories[i], allocator);
    DeallocateBlob(memory->clipMemories, allocator);
    DestroyClipOutput(memory->clipOutput, allocator);
    DeallocateBlob(memory, allocator);
}

} // namespace kinetra
