#pragma once
#include "Runtime/Core/Memory.h"

class Transform;
namespace kinetra {
struct AvatarConstant;
}

// Clips and avatars name a transform by the CRC-32 of its path below the avatar's root: "Hips/Spine". The root's is 0.

struct TransformBindingEntry {
    uint32_t pathHash;
    Transform* transform;
    int32_t skeletonIndex; // -1 for none
};
using TransformBindingList = TempVector<TransformBindingEntry>;

/// The root and all below it, depth first. With a transform hierarchy an entry's node is the one with its path;
/// without, the one that is named as its path, since exposed transforms are children of the root.
TransformBindingList GenerateTransformBindingList(Transform& root, const kinetra::AvatarConstant& avatar,
                                                  bool hasTransformHierarchy);

/// The transform, here or below, that most of the avatar's skeleton is found under; of two, the first. Null when no
/// node is found anywhere.
Transform* FindAvatarRoot(const kinetra::AvatarConstant& avatar, Transform& top, bool hasTransformHierarchy);
