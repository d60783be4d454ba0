#include "Runtime/Kinetra/Evaluation/AnimatorValueSet.h"
#include "Runtime/Kinetra/Blobs/Records.h"

namespace kinetra {

AnimatorValueSet* CreateAnimatorValueSet(const ControllerConstant& controller, const AnimationSet& set,
                                         uint32_t valueCount, const AvatarConstant& avatar, Allocator& allocator) {
    auto* valueSet = New<AnimatorValueSet>(allocator);
    if (!valueSet) return nullptr;
    valueSet->avatar = &avatar;
    valueSet->controller = &controller;
    valueSet->animationSet = &set;

    PartMaker make(allocator);
    valueSet->valuesConstant = make.Part(CreateValueArrayConstantCopy(*set.valuesConstant, valueCount, allocator));
    valueSet->nodeIndices = make.Array<NodeValueIndices>(NodeCount(avatar.m_AvatarSkeleton.Get()));
    valueSet->layerMovesRoot = make.Array<bool>(controller.m_LayerCount);
    if (make.HasFailed()) return make.Finish(valueSet, DestroyAnimatorValueSet);

    valueSet->defaultValues = make.Part(CreateValueArray(*valueSet->valuesConstant, allocator));
    const uint32_t rootPath =
        avatar.HasRootMotionBone() ? avatar.m_AvatarSkeleton->m_ID[avatar.m_RootMotionBoneIndex] : 0;
    for (uint32_t i = 0; i < controller.m_LayerCount; ++i)
        valueSet->layerMovesRoot[i] = SkeletonMaskHolds(controller.Layer(i).m_SkeletonMask.Get(), rootPath);
    return make.Finish(valueSet, DestroyAnimatorValueSet);
}

void DestroyAnimatorValueSet(AnimatorValueSet* valueSet, Allocator& allocator) {
    if (!valueSet) return;
    DestroyValueArray(valueSet->defaultValues, allocator);
    DestroyValueArrayConstant(valueSet->valuesConstant, allocator);
    DeallocateBlob(valueSet->nodeIndices, allocator);
    DeallocateBlob(valueSet->layerMovesRoot, allocator);
    DeallocateBlob(valueSet, allocator);
}

xform NodeFromValues(const ValueArray& values, NodeValueIndices indices, xform node) {
    if (indices.position >= 0) node.t = values.m_PositionValues[indices.position];
    if (indices.rotation >= 0) node.q = values.m_QuaternionValues[indices.rotation];
    if (indices.scale >= 0) node.s = values.m_ScaleValues[indices.scale];
    return node;
}

void ValuesFromNode(const xform& node, NodeValueIndices indices, ValueArray& values) {
    if (indices.position >= 0) values.m_PositionValues[indices.position] = node.t;
    if (indices.rotation >= 0) values.m_QuaternionValues[indices.rotation] = node.q;
    if (indices.scale >= 0) values.m_ScaleValues[indices.scale] = node.s;
}

void SkeletonPoseFromValues(const Skeleton& skeleton, const SkeletonPose& defaultPose, const ValueArray& values,
                            const NodeValueIndices* nodeIndices, SkeletonPose& pose, const int32_t* humanReverseIndices,
                            uint32_t firstNode) {
    for (uint32_t node = firstNode; node < skeleton.m_Count; ++node)
        if (!humanReverseIndices || humanReverseIndices[node] == -1)
            pose.m_X[node] = NodeFromValues(values, nodeIndices[node], defaultPose.m_X[node]);
}

void ValuesFromSkeletonPose(const Skeleton& skeleton, const SkeletonPose& pose, const NodeValueIndices* nodeIndices,
                            ValueArray& values) {
    for (uint32_t node = 0; node < skeleton.m_Count; ++node) ValuesFromNode(pose.m_X[node], nodeIndices[node], values);
}

} // namespace kinetra
