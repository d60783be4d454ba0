#include "Runtime/Animator/Bindings/TransformPaths.h"
#include "Runtime/Core/Hash/CRC32.h"
#include "Runtime/Kinetra/Avatars/AvatarConstant.h"
#include "Runtime/Objects/Transform.h"
#include <cstring>

using kinetra::AvatarConstant;
using kinetra::Skeleton;

/// Extends the running CRC of a parent's path to that of its child.
static uint32_t AppendPathHash(uint32_t state, const char* name) {
    if (state != CRC32Begin()) state = CRC32Update(state, "/", 1);
    return CRC32Update(state, name, strlen(name));
}

static void CollectHierarchy(Transform& transform, uint32_t state, TransformBindingList& list) {
    list.push_back({CRC32End(state), &transform, -1});
    for (size_t i = 0; i < transform.GetChildCount(); ++i) {
        Transform& child = *transform.GetChild(i);
        CollectHierarchy(child, AppendPathHash(state, child.GetName()), list);
    }
}

static std::span<const uint32_t> GetNodeNames(const AvatarConstant& avatar) {
    const auto& names = avatar.m_SkeletonNameIDArray;
    return {names.data(), std::min(names.size(), NodeCount(avatar.m_AvatarSkeleton.Get()))};
}

TransformBindingList GenerateTransformBindingList(Transform& root, const AvatarConstant& avatar,
                                                  bool hasTransformHierarchy) {
    TransformBindingList list;
    CollectHierarchy(root, CRC32Begin(), list);
    const std::span<const uint32_t> names = GetNodeNames(avatar);
    for (TransformBindingEntry& entry : list) {
        if (hasTransformHierarchy)
            entry.skeletonIndex = SkeletonFindNode(avatar.m_AvatarSkeleton.Get(), entry.pathHash);
        else if (const auto found = std::ranges::find(names, entry.pathHash); found != names.end())
            entry.skeletonIndex = int32_t(found - names.begin());
    }
    return list;
}

/// Searches from index `start` on, so that siblings in the skeleton's order are found at once.
static const Transform* FindChildByPathHash(const Transform& parent, uint32_t parentState, uint32_t id, size_t start) {
    const size_t count = parent.GetChildCount();
    for (size_t k = 0; k < count; ++k) {
        const Transform* child = parent.GetChild((start + k) % count);
        if (CRC32End(AppendPathHash(parentState, child->GetName())) == id) return child;
    }
    return nullptr;
}

static size_t CountSkeletonMatches(const Transform& transform, const Skeleton& skeleton, int32_t node, uint32_t state) {
    size_t matches = 0, foundChildren = 0;
    for (int32_t below = node + 1; below < int32_t(skeleton.m_Count); ++below) {
        if (skeleton.ParentOf(below) != node) continue;
        const Transform* child = FindChildByPathHash(transform, state, skeleton.m_ID[below], foundChildren);
        if (!child) continue;
        matches += 1 + CountSkeletonMatches(*child, skeleton, below, AppendPathHash(state, child->GetName()));
        ++foundChildren;
    }
    return matches;
}

static size_t CountNameMatches(const Transform& transform, std::span<const uint32_t> names) {
    size_t matches = 0;
    for (size_t i = 0; i < transform.GetChildCount(); ++i)
        matches += size_t(std::ranges::count(names, CRC32Name(transform.GetChild(i)->GetName())));
    return matches;
}

Transform* FindAvatarRoot(const AvatarConstant& avatar, Transform& top, bool hasTransformHierarchy) {
    if (!avatar.m_AvatarSkeleton) return nullptr;
    TransformBindingList list;
    CollectHierarchy(top, CRC32Begin(), list);

    Transform* best = nullptr;
    size_t bestScore = 0;
    // A transform's score is at most the number of transforms after it in the list.
    for (size_t i = 0; i + bestScore < list.size(); ++i) {
        Transform& candidate = *list[i].transform;
        const size_t score = hasTransformHierarchy
                                 ? CountSkeletonMatches(candidate, *avatar.m_AvatarSkeleton, 0, CRC32Begin())
                                 : CountNameMatches(candidate, GetNodeNames(avatar));
        if (score <= bestScore) continue;
        best = &candidate;
        bestScore = score;
    }
    return best;
}
