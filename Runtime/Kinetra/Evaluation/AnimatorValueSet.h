#pragma once
#include "Runtime/Kinetra/Avatars/AvatarConstant.h"
#include "Runtime/Kinetra/Controllers/AnimationSet.h"

namespace kinetra {

/// The slots of the values that animate one skeleton node; -1 where none does.
struct NodeValueIndices {
    int32_t position = -1, rotation = -1, scale = -1;
};

/// The values that one animator evaluates: the leading ones of its controller's AnimationSet. The runtime creates it,
/// and the animator's bindings fill in the defaults and the node indices.
struct AnimatorValueSet {
    ValueArrayConstant* valuesConstant = nullptr;
    ValueArray* defaultValues = nullptr;     // the values while nothing animates them
    NodeValueIndices* nodeIndices = nullptr; // for each node of the avatar skeleton; null without nodes
    bool* layerMovesRoot = nullptr;          // for each layer: its skeleton mask lists the root-motion bone

    // Not owned:
    const AvatarConstant* avatar = nullptr;
    const ControllerConstant* controller = nullptr;
    const AnimationSet* animationSet = nullptr;
};

AnimatorValueSet* CreateAnimatorValueSet(const ControllerConstant& controller, const AnimationSet& set,
                                         uint32_t valueCount, const AvatarConstant& avatar, Allocator& allocator);
void DestroyAnimatorValueSet(AnimatorValueSet* valueSet, Allocator& allocator);

// ---- between values and skeleton nodes

xform NodeFromValues(const ValueArray& values, NodeValueIndices indices, xform unanimated);
void ValuesFromNode(const xform& node, NodeValueIndices indices, ValueArray& values);

/// Fills the nodes from firstNode on. With the avatar's human reverse index array, it skips the nodes that the human
/// drives.
void SkeletonPoseFromValues(const Skeleton& skeleton, const SkeletonPose& defaultPose, const ValueArray& values,
                            const NodeValueIndices* nodeIndices, SkeletonPose& pose, const int32_t* humanReverseIndices,
                            uint32_t firstNode);
void ValuesFromSkeletonPose(const Skeleton& skeleton, const SkeletonPose& pose, const NodeValueIndices* nodeIndices,
                            ValueArray& values);

} // namespace kinetra
