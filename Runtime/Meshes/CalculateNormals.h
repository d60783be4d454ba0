#pragma once
#include "Runtime/Math/Vector3.h"
#include "Runtime/Meshes/ChannelIterator.h"
#include <span>

/// Smooth normals: each is the area-weighted mean of its triangles' face normals, and zero for a vertex that has none.
void CalculateNormalsFromTriangles(ChannelIterator<const Vector3f> positions, std::span<const uint32_t> triangles,
                                   size_t vertexCount, ChannelIterator<Vector3f> normals);
