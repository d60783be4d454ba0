#include "Runtime/Terrain/Ground/PatchIndexBufferCache.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Meshes/Strips/TriangleStrips.h"
#include "Runtime/Terrain/Ground/Heightmap.h"
#include <cassert>

namespace {
constexpr int kMaskCount = 1 << kPatchEdgeCount;
constexpr int kCells = Heightmap::kPatchCells;

struct GridPoint {
    int a, b;
};

class PatchTriangles {
public:
    explicit PatchTriangles(int edgeMask) : m_EdgeMask(edgeMask) {
        for (PatchEdge edge : kPatchEdges)
            if (IsStitched(edge)) AddStitchedEdge(edge);
        for (PatchEdge end : {kTopEdge, kBottomEdge})
            for (PatchEdge side : {kLeftEdge, kRightEdge}) AddCorner(side, end);
        AddInterior();
    }

    TerrainVector<uint32_t> indices;

private:
    bool IsStitched(PatchEdge edge) const { return !(m_EdgeMask >> edge & 1); }

    /// Adds a triangle, in the winding that faces upwards.
    void Add(GridPoint p, GridPoint q, GridPoint r) {
        if ((q.a - p.a) * (r.b - p.b) > (q.b - p.b) * (r.a - p.a)) std::swap(q, r);
        for (GridPoint point : {p, q, r}) indices.push_back(uint32_t(point.a * Heightmap::kPatchVertices + point.b));
    }

    /// The edge without its corners: three triangles for every two cells.
    void AddStitchedEdge(PatchEdge edge) {
        const auto at = [edge](int depth, int along) {
            const int across = edge == kRightEdge || edge == kTopEdge ? kCells - depth : depth;
            return edge == kLeftEdge || edge == kRightEdge ? GridPoint{across, along} : GridPoint{along, across};
        };
        for (int k = 2; k < kCells - 2; k += 2) {
            Add(at(1, k), at(0, k), at(1, k + 1));
            Add(at(0, k), at(0, k + 2), at(1, k + 1));
            Add(at(0, k + 2), at(1, k + 2), at(1, k + 1));
        }
    }

    /// A fan around the vertex that is diagonally adjacent to the corner.
    void AddCorner(PatchEdge side, PatchEdge end) {
        if (!IsStitched(side) && !IsStitched(end)) return;
        const auto at = [&](int a, int b) {
            return GridPoint{side == kRightEdge ? kCells - a : a, end == kTopEdge ? kCells - b : b};
        };
        const GridPoint corner = at(0, 0), hub = at(1, 1);
        Add(hub, corner, at(0, IsStitched(side) ? 2 : 1));
        Add(hub, corner, at(IsStitched(end) ? 2 : 1, 0));
        if (IsStitched(side)) Add(hub, at(0, 2), at(1, 2));
        if (IsStitched(end)) Add(hub, at(2, 0), at(2, 1));
    }

    void AddInterior() {
        for (int b = IsStitched(kBottomEdge); b < kCells - IsStitched(kTopEdge); ++b)
            for (int a = IsStitched(kLeftEdge); a < kCells - IsStitched(kRightEdge); ++a) {
                Add({a, b}, {a, b + 1}, {a + 1, b + 1});
                Add({a, b}, {a + 1, b + 1}, {a + 1, b});
            }
    }

    const int m_EdgeMask;
};

constinit TerrainVector<uint16_t> s_Strips[kMaskCount];
} // namespace

std::span<const uint16_t> PatchIndexBufferCache::GetPatchIndices(int edgeMask) {
    assert(IsMainThread());
    TerrainVector<uint16_t>& cached = s_Strips[edgeMask & (kMaskCount - 1)];
    if (cached.empty()) {
        Vector<uint32_t, MemLabel::Geometry> strip;
        Stripify(PatchTriangles(edgeMask).indices, strip);
        cached.assign(strip.begin(), strip.end());
    }
    return cached;
}

void PatchIndexBufferCache::Clear() {
    for (TerrainVector<uint16_t>& strip : s_Strips) strip = TerrainVector<uint16_t>();
}
