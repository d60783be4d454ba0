#pragma once
#include "Runtime/Meshes/Strips/MeshAdjacency.h"

/// Greedy stripification. From each triangle that is still free, those with the fewest neighbours first, a strip is
/// grown both ways across each of the three edges, and the longest is kept. Degenerate triangles join the strips into
/// one.
class TriangleStripper {
public:
    using Indices = Vector<uint32_t, MemLabel::Geometry>;

    bool Init(std::span<const uint32_t> triangles); // false without triangles, and if three share an edge
    Indices Compute();

private:
    struct Strip {
        Indices vertices, triangles;
        size_t forwardLength = 0; // number of vertices before the strip was grown the other way
    };
    void TrackStrip(uint32_t triangle, bool flipped, Strip& strip);
    void GrowStrip(uint32_t triangle, uint32_t first, uint32_t second, Strip& strip);
    const Indices& ComputeBestStrip(uint32_t triangle);
    void SetTaken(const Strip& strip, bool taken);

    MeshAdjacency m_Adjacency;
    Vector<uint8_t, MemLabel::Geometry> m_Taken; // one flag for each triangle
    Strip m_Best, m_Candidate;
};
