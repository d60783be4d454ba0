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

/// Lists the root and all transforms below it, depth first. With a transform hierarchy, an entry's node is the one with
/// the same path. Without, it is the one whose name is that path, since exposed transforms are children of the root.
TransformBindingList GenerateTransformBindingList(Transform& root, const kinetra::AvatarConstant& avatar,
                                                  bool hasTransformHierarchy);

/// Finds the transform, from `top` down, that has the most nodes of the avatar's skeleton below it, or the first of
/// several. Returns null if no node is found.
Transform* FindAvatarRoot(const kinetra::AvatarConstant& avatar, Transform& top, bool hasTransformHierarchy);
