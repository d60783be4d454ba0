#pragma once
#include "Runtime/Core/Memory.h"

/// Which triangles of a list share an edge, found by sorting the edges.
struct MeshAdjacency {
    static constexpr uint32_t kNoNeighbour = ~0u;

    struct Triangle {
        uint32_t vertices[3];
        uint32_t neighbours[3] = {kNoNeighbour, kNoNeighbour, kNoNeighbour}; // across (0, 1), (0, 2) and (1, 2)

        int FindEdge(uint32_t a, uint32_t b) const; // in either direction
        uint32_t GetOppositeVertex(uint32_t a, uint32_t b) const { return vertices[2 - FindEdge(a, b)]; }
        bool HasDirectedEdge(uint32_t from, uint32_t to) const;
        uint32_t CountNeighbours() const;
    };
    Vector<Triangle, MemLabel::Geometry> triangles;

    /// Degenerate triangles, which draw nothing, are left out. False when three triangles share an edge.
    bool Init(std::span<const uint32_t> indices);
};
