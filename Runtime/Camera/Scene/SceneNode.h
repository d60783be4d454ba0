#pragma once
#include "Runtime/Math/Geometry/AABB.h"
#include <span>

class BaseRenderer;

constexpr int kLayerCount = 32;

/// What culling reads of a renderer, kept apart so that it needn't touch the renderer itself.
struct SceneNode {
    BaseRenderer* renderer = nullptr; // null for the placeholder of an occlusion object
    int layer = 0;                    // taken modulo kLayerCount
    int occlusionIndex = -1;          // the object in the occlusion data, or -1
    int lodGroupIndex = 0;
    uint8_t lodMask = 0; // the levels of that group that show it; 0 without a group
    bool wantsWillRenderObject = false;
    bool boundsQueued = false;
    bool pendingRemoval = false;
};

/// A view of nodes and their world bounds, side by side.
struct SceneNodeList {
    std::span<const SceneNode> nodes;
    std::span<const AABB> bounds;
};

/// The lists that a cull goes through, in this order.
enum NodeListKind : int {
    kStaticNodes, // the objects of the occlusion data, in its order
    kDynamicNodes,
    kSceneIntermediateNodes,
    kCameraIntermediateNodes,
    kTerrainNodes,
    kNodeListCount
};
