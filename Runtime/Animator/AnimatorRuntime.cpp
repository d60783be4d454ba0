#include "Runtime/Animator/AnimatorRuntime.h"
#include "Runtime/Animator/Bindings/AnimationSetBindings.h"
#include "Runtime/Kinetra/Blobs/Records.h"

using namespace kinetra;

bool AnimatorRuntime::BindAvatar(const AvatarConstant& constant, const TransformBindingList& transforms,
                                 bool withHierarchy) {
    avatar = &constant;
    hasTransformHierarchy = withHierarchy;
    if (withHierarchy)
        transformBindings.BindHumanBones(transforms, constant);
    else
        transformBindings.BindExposedTransforms(transforms, constant);

    memory = CreateAvatarMemory(constant, allocator);
    input = CreateAvatarInput(constant, allocator);
    workspace = CreateAvatarWorkspace(constant, allocator);
    output = CreateAvatarOutput(constant, withHierarchy, allocator);
    return memory && input && workspace && output;
}

bool AnimatorRuntime::BindController(const AnimatorGenericBindings::Source& source) {
    if (!genericBindings.Bind(source)) return false;
    controller = &source.controller;
    setBindings = &source.set;
    const AnimationSet& set = *source.set.animationSet;
    const ValueArrayConstant& values = *genericBindings.GetValueSet().valuesConstant;

    PartMaker make(allocator);
    memory->m_ControllerMemory = make.Part(CreateControllerMemory(*controller, *avatar, values, allocator));
    setMemory = make.Part(CreateAnimationSetMemory(set, genericBindings.AreConstantsSkipped(), allocator));
    workspace->controllerWorkspace = make.Part(CreateControllerWorkspace(*controller, *avatar, set, values, allocator));
    output->dynamicValues = make.Part(CreateValueArray(values, allocator));
    input->gotoStates = make.Array<GotoStateInfo>(controller->m_LayerCount);
    return !make.HasFailed();
}

AnimatorRuntime::~AnimatorRuntime() {
    DestroyAnimationSetMemory(setMemory, allocator);
    if (workspace) DestroyControllerWorkspace(workspace->controllerWorkspace, allocator);
    if (memory) DestroyControllerMemory(memory->m_ControllerMemory.Get(), allocator);
    DestroyAvatarOutput(output, allocator);
    DestroyAvatarInput(input, allocator);
    DeallocateBlob(memory, allocator);
    DestroyAvatarWorkspace(workspace, allocator);
}

void AnimatorRuntime::Evaluate() {
    const AvatarDataSets data = GetDataSets();
    input->deltaTime = deltaTime;
    EvaluateStateMachines(data, *controller, *setBindings->animationSet);
    EvaluateLayers(data, genericBindings.GetValueSet(), *setMemory);
    hasUnappliedResult = true;
}

void AnimatorRuntime::Retarget() { EvaluateRetarget(GetDataSets(), *controller); }

void AnimatorRuntime::SolveIK() {
    EvaluateIK(GetDataSets());
    EvaluateSkeletonOutput(GetDataSets());
}

void AnimatorRuntime::WriteBack() {
    SkeletonPose* pose = output->skeletonPose;
    if (hasTransformHierarchy) {
        if (pose) transformBindings.WriteSkeletonPoseToTransforms(*pose);
        genericBindings.WriteTransformValues(*output->dynamicValues);
        return;
    }
    if (!pose) return;

    const Skeleton& skeleton = *avatar->m_AvatarSkeleton;
    const int32_t* humanNodes = avatar->HasHuman() ? avatar->m_HumanSkeletonReverseIndexArray.data() : nullptr;
    SkeletonPoseFromValues(skeleton, *avatar->m_AvatarSkeletonPose, *output->dynamicValues,
                           genericBindings.GetValueSet().nodeIndices, *pose, humanNodes, 1);
    if (!avatar->HasHuman()) pose->m_X[0] = memory->m_AvatarX;
    SkeletonPoseComputeGlobal(skeleton, *pose, *pose);
    memory->m_SkeletonPoseOutputReady = true;
}

void AnimatorRuntime::Finish() {
    if (!avatar->HasHuman()) WriteBack();
    if (genericBindings.HasTransforms() || (hasTransformHierarchy && !transformBindings.IsEmpty()))
        TakeTransformChanges();
}

bool AnimatorRuntime::HasStrays() {
    return genericBindings.FindStrays(*transform).size() + transformBindings.FindStrays(*transform).size() > 0;
}

void AnimatorRuntime::TakeTransformChanges() {
    transformChanges.Take(*transform);
    for (Transform* stray : genericBindings.FindStrays(*transform)) transformChanges.Take(*stray);
    for (Transform* stray : transformBindings.FindStrays(*transform)) transformChanges.Take(*stray);
}
