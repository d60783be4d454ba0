// A height map's patches: their errors, bounds and meshes.
#include "Runtime/GfxDevice/Geometry/VBO.h"
#include "Runtime/Meshes/SubMesh.h"
#include "Runtime/Meshes/VertexLayout.h"
#include "Runtime/Terrain/Ground/Heightmap.h"
#include "Runtime/Terrain/Ground/PatchIndexBufferCache.h"
#include <algorithm>

AABB Heightmap::PatchBounds(int x, int y, int level) const {
    const float* range = &m_MinMaxPatchHeights[2 * size_t(PatchIndex(x, y, level))];
    const int cells = kPatchCells << level;
    const Vector3f min = {float(x * cells), range[0], float(y * cells)};
    const Vector3f max = {float((x + 1) * cells), range[1], float((y + 1) * cells)};
    return AABB(MinMaxAABB(Scale(min, m_Scale), Scale(max, m_Scale)));
}

void Heightmap::ReadPatchGrid(int x, int y, int level, PatchGrid& grid) const {
    for (int i = 0; i < kPatchVertices; ++i)
        for (int j = 0; j < kPatchVertices; ++j)
            grid[i][j] = SampleHeight((x * kPatchCells + i) << level, (y * kPatchCells + j) << level);
}

float Heightmap::MeasurePatchError(int x, int y, int level) const {
    if (level == 0) return 0;
    PatchGrid grid;
    ReadPatchGrid(x, y, level, grid);
    const int step = 1 << level, cells = kPatchCells * step;
    const auto mix = [](float a, float b, float t) { return (1 - t) * a + t * b; };
    float error = 0;
    for (int i = 0; i <= cells; ++i)
        for (int j = 0; j <= cells; ++j) {
            const int a = i >> level, nextA = std::min(a + 1, kPatchCells);
            const int b = j >> level, nextB = std::min(b + 1, kPatchCells);
            const float alongA = float(i & (step - 1)) / float(step), alongB = float(j & (step - 1)) / float(step);
            const float drawn =
                mix(mix(grid[a][b], grid[nextA][b], alongA), mix(grid[a][nextB], grid[nextA][nextB], alongA), alongB);
            error = std::max(error, std::abs(SampleHeight(x * cells + i, y * cells + j) - drawn));
        }
    return error;
}

void Heightmap::MeasurePatchMinMax(int x, int y, int level) {
    PatchGrid grid;
    ReadPatchGrid(x, y, level, grid);
    float lowest = grid[0][0], highest = grid[0][0];
    for (const auto& row : grid)
        for (float height : row) {
            lowest = std::min(lowest, height);
            highest = std::max(highest, height);
        }
    float* range = &m_MinMaxPatchHeights[2 * size_t(PatchIndex(x, y, level))];
    range[0] = lowest / m_Scale.y;
    range[1] = highest / m_Scale.y;
}

void Heightmap::RefreshStalePatches(TerrainVector<int>& refreshed) {
    refreshed.clear();
    if (IsEmpty()) return;
    for (int level = 0; level <= m_Levels; ++level) {
        const int side = 1 << (m_Levels - level);
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x) {
                if (PatchError(x, y, level) != kStaleError) continue;
                refreshed.push_back(PatchIndex(x, y, level));
                m_PrecomputedError[size_t(refreshed.back())] = MeasurePatchError(x, y, level);
                MeasurePatchMinMax(x, y, level);
            }
    }
}

// ---- Meshes

namespace {
struct PatchVertex {
    Vector3f position, normal;
    Vector2f uv; // across the whole terrain
};

/// Lightmaps cover the terrain as its alphamaps do, so both texture coordinates read the same floats.
VertexBufferData DescribeVertices(std::span<const PatchVertex> vertices) {
    VertexBufferData data;
    data.channels[kShaderChannelVertex] = {0, offsetof(PatchVertex, position), kVertexFormatFloat, 3};
    data.channels[kShaderChannelNormal] = {0, offsetof(PatchVertex, normal), kVertexFormatFloat, 3};
    data.channels[kShaderChannelTexCoord0] = {0, offsetof(PatchVertex, uv), kVertexFormatFloat, 2};
    data.channels[kShaderChannelTexCoord1] = data.channels[kShaderChannelTexCoord0];
    data.streams[0].channelMask = kPositionChannel | kNormalChannel | kUv0Channel | kUv1Channel;
    data.streams[0].stride = sizeof(PatchVertex);
    data.data = vertices.data();
    data.dataSize = int(vertices.size_bytes());
    data.vertexCount = int(vertices.size());
    return data;
}
} // namespace

// The normals are those of the finest level, so that light doesn't change with the level of detail.
void Heightmap::BuildPatchVertices(VBO& buffer, SubMesh& subMesh, int x, int y, int level,
                                   const HeightmapRenderer& renderer) const {
    alignas(32) PatchVertex vertices[kPatchVertices * kPatchVertices];
    for (int i = 0; i < kPatchVertices; ++i)
        for (int j = 0; j < kPatchVertices; ++j) {
            const int sampleX = (x * kPatchCells + i) << level, sampleY = (y * kPatchCells + j) << level;
            vertices[i * kPatchVertices + j] = {
                {float(sampleX) * m_Scale.x, SampleHeight(sampleX, sampleY), float(sampleY) * m_Scale.z},
                NormalAcrossNeighbours(sampleX, sampleY, renderer),
                {float(sampleX) / float(m_Width - 1), float(sampleY) / float(m_Height - 1)}};
        }
    buffer.UpdateVertexData(DescribeVertices(vertices));
    subMesh.vertexCount = uint32_t(std::size(vertices));
    subMesh.localAABB = PatchBounds(x, y, level);
}

void Heightmap::BuildPatchIndices(VBO& buffer, SubMesh& subMesh, int edgeMask) {
    const std::span<const uint16_t> strip = PatchIndexBufferCache::GetPatchIndices(edgeMask);
    buffer.UpdateIndexData({strip.data(), int(strip.size()), int(strip.size_bytes())});
    subMesh.indexCount = uint32_t(strip.size());
    subMesh.topology = kPrimitiveTriangleStrip;
}
