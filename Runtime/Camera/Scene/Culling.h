#pragma once
#include "Runtime/Camera/Scene/SceneCullingParameters.h"

/// Fills the results by their own sceneCullingParameters: visible nodes, lights, and the lights of each node. Scripts
/// hear OnBecameVisible and OnWillRenderObject from here.
void CullScene(CullResults& results);

/// The nodes of each list that touch the volume of the culling planes and pass IsNodeVisible.
void CullSceneFrustum(const SceneCullingParameters& parameters, IndexLists& visible);

/// The tests beside the planes: layer mask, removal, level of detail, and the layer's cull distance.
bool IsNodeVisible(const SceneNode& node, const AABB& bounds, const SceneCullingParameters& parameters);
void FilterVisibleNodes(IndexList& indices, const SceneNodeList& list, const SceneCullingParameters& parameters);
