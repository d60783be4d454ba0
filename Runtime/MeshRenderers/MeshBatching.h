#pragma once
#include "Runtime/Camera/Scene/BatchInstance.h"
#include <span>

class Mesh;
class VertexChannelBindings;

/// Draws mesh renderers that share one pass and one property block, in their order and with as few draw calls as the
/// limits allow. Neighbours that are parts of one combined mesh become a static batch (one list of indices); small
/// meshes become a dynamic batch (their vertices are moved to world space on the CPU).
void DrawMeshInstances(std::span<const BatchInstance> instances, const VertexChannelBindings& channels);

/// Whether a sub-mesh of that many vertices is cheaper to transform than to draw on its own.
bool CanUseDynamicBatching(const Mesh& mesh, uint32_t channelMask, uint32_t vertexCount);
