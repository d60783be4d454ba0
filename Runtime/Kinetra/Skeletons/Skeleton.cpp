#include "Runtime/Kinetra/Skeletons/Skeleton.h"
#include "Runtime/Kinetra/Blobs/Records.h"
#include <algorithm>
#include <cassert>
#include <vector>

namespace kinetra {

const char* FindFault(const Skeleton& skeleton) {
    constexpr int kMaxDepth = 1000; // chains are walked by recursion, on the stacks of worker threads
    std::vector<int> depths(skeleton.m_Count);
    for (int32_t i = 0; i < int32_t(skeleton.m_Count); ++i) {
        const Node& node = skeleton.m_Node[i];
        if (node.m_ParentId < -1 || node.m_ParentId >= i) return "a skeleton node does not come after its parent";
        if (!AllNameOneOf({&node.m_AxesId, 1}, skeleton.m_AxesArray.size())) return "a node's joint frame is missing";
        if (node.m_ParentId >= 0) depths[i] = depths[node.m_ParentId] + 1;
        if (depths[i] > kMaxDepth) return "its skeleton is nested too deeply";
    }
    return nullptr;
}

SkeletonPose* CreateSkeletonPose(const Skeleton& skeleton, Allocator& allocator) {
    auto* pose = New<SkeletonPose>(allocator);
    if (!pose) return nullptr;
    PartMaker make(allocator);
    make.Fill(pose->m_X, skeleton.m_Count);
    return make.Finish(pose, DestroySkeletonPose);
}

void DestroySkeletonPose(SkeletonPose* pose, Allocator& allocator) {
    if (!pose) return;
    DeallocateBlob(pose->m_X.data(), allocator);
    DeallocateBlob(pose, allocator);
}

void SkeletonPoseCopy(const SkeletonPose& source, SkeletonPose& destination) {
    std::copy_n(source.m_X.begin(), std::min(source.m_X.size(), destination.m_X.size()), destination.m_X.begin());
}

void SkeletonPoseCopyToIndices(const SkeletonPose& source, SkeletonPose& destination,
                               std::span<const int32_t> indices) {
    for (size_t i = 0; i < indices.size(); ++i)
        if (indices[i] >= 0) destination.m_X[indices[i]] = source.m_X[i];
}

int32_t SkeletonFindNode(const Skeleton* skeleton, uint32_t id) {
    for (uint32_t i = 0; i < NodeCount(skeleton); ++i)
        if (skeleton->m_ID[i] == id) return int32_t(i);
    return -1;
}

void SkeletonBuildNodeMap(int32_t* map, const Skeleton& a, const Skeleton* b) {
    for (uint32_t i = 0; i < a.m_Count; ++i) map[i] = SkeletonFindNode(b, a.m_ID[i]);
}

void InvertNodeMap(std::span<int32_t> inverse, std::span<const int32_t> map) {
    std::ranges::fill(inverse, -1);
    for (size_t i = 0; i < map.size(); ++i)
        if (map[i] >= 0) inverse[map[i]] = int32_t(i);
}

void SkeletonPoseComputeGlobal(const Skeleton& skeleton, const SkeletonPose& local, SkeletonPose& global) {
    assert(NodeCount(&local) >= skeleton.m_Count && NodeCount(&global) >= skeleton.m_Count);
    const xform* locals = local.m_X.data();
    xform* globals = global.m_X.data();
    for (int32_t node = 0; node < int32_t(skeleton.m_Count); ++node) {
        const int32_t parent = skeleton.ParentOf(node);
        globals[node] = parent < 0 ? locals[node] : xformMul(globals[parent], locals[node]);
    }
}

// Both walk between a node and `top`, or the root if `top` is no ancestor of the node.

template <class Visit> static void WalkDown(const Skeleton& skeleton, int32_t node, int32_t top, const Visit& visit) {
    const int32_t parent = skeleton.ParentOf(node);
    if (node != top && parent >= 0) WalkDown(skeleton, parent, top, visit);
    visit(node, parent);
}

template <class Visit> static void WalkUp(const Skeleton& skeleton, int32_t node, int32_t top, const Visit& visit) {
    while (node >= 0) {
        const int32_t parent = skeleton.ParentOf(node);
        visit(node, parent);
        node = node == top ? -1 : parent;
    }
}

void SkeletonPoseComputeGlobalChain(const Skeleton& skeleton, const SkeletonPose& local, SkeletonPose& global,
                                    int32_t node, int32_t top) {
    WalkDown(skeleton, node, top, [&](int32_t i, int32_t parent) {
        global.m_X[i] = parent < 0 ? local.m_X[i] : xformMul(global.m_X[parent], local.m_X[i]);
    });
}

void SkeletonPoseComputeGlobalRotationChain(const Skeleton& skeleton, const SkeletonPose& local, SkeletonPose& global,
                                            int32_t node, int32_t top) {
    WalkDown(skeleton, node, top, [&](int32_t i, int32_t parent) {
        const float4 q = local.m_X[i].q;
        global.m_X[i].q = parent < 0 ? q : quatNormalize(quatMul(global.m_X[parent].q, q));
    });
}

void SkeletonPoseComputeLocalChain(const Skeleton& skeleton, const SkeletonPose& global, SkeletonPose& local,
                                   int32_t node, int32_t top) {
    WalkUp(skeleton, node, top, [&](int32_t i, int32_t parent) {
        local.m_X[i] = parent < 0 ? global.m_X[i] : xformInvMul(global.m_X[parent], global.m_X[i]);
    });
}

void SkeletonPoseComputeLocalRotationChain(const Skeleton& skeleton, const SkeletonPose& global, SkeletonPose& local,
                                           int32_t node, int32_t top) {
    WalkUp(skeleton, node, top, [&](int32_t i, int32_t parent) {
        const float4 q = global.m_X[i].q;
        local.m_X[i].q = parent < 0 ? q : quatNormalize(quatMul(quatConj(global.m_X[parent].q), q));
    });
}

void SkeletonPoseTurnNode(const Skeleton& skeleton, SkeletonPose& local, SkeletonPose& global, int32_t node,
                          const float4& rotation) {
    global.m_X[node].q = quatNormalize(quatMul(rotation, global.m_X[node].q));
    SkeletonPoseComputeLocalRotationChain(skeleton, global, local, node, node);
}

} // namespace kinetra
