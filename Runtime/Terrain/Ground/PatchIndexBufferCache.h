#pragma once
#include <cstdint>
#include <span>

/// An edge of a patch or of a terrain, and its bit in an edge mask.
enum PatchEdge : int { kLeftEdge, kRightEdge, kTopEdge, kBottomEdge, kPatchEdgeCount }; // -x, +x, +z, -z
constexpr PatchEdge kPatchEdges[] = {kLeftEdge, kRightEdge, kTopEdge, kBottomEdge};

/// The triangles of a patch, shared by all terrains. An edge whose bit is clear in the mask meets a coarser patch, and
/// is stitched to it: it uses only its even vertices, so that no crack opens.
namespace PatchIndexBufferCache {
/// One triangle strip, built on first use. Vertex (a, b), with a along x, has the index 17 a + b.
std::span<const uint16_t> GetPatchIndices(int edgeMask);
void Clear(); // called when the engine ends
} // namespace PatchIndexBufferCache
