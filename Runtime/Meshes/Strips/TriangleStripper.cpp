#include "Runtime/Meshes/Strips/TriangleStripper.h"
#include "Runtime/Meshes/Strips/RadixSorter.h"
#include <algorithm>

bool TriangleStripper::Init(std::span<const uint32_t> triangles) {
    if (triangles.size() < 3 || !m_Adjacency.Init(triangles)) return false;
    m_Taken.assign(m_Adjacency.triangles.size(), false);
    return true;
}

void TriangleStripper::SetTaken(const Strip& strip, bool taken) {
    for (uint32_t triangle : strip.triangles) m_Taken[triangle] = taken;
}

/// Continues the strip, whose last two vertices are an edge of the triangle, through free neighbours of the same
/// winding.
void TriangleStripper::TrackStrip(uint32_t triangle, bool flipped, Strip& strip) {
    uint32_t older = strip.vertices.end()[-2], newer = strip.vertices.back();
    for (;; flipped = !flipped) {
        const MeshAdjacency::Triangle& current = m_Adjacency.triangles[triangle];
        const uint32_t third = current.GetOppositeVertex(older, newer);
        strip.vertices.push_back(third);
        strip.triangles.push_back(triangle);
        m_Taken[triangle] = true;
        older = newer;
        newer = third;

        triangle = current.neighbours[current.FindEdge(older, newer)];
        if (triangle == MeshAdjacency::kNoNeighbour || m_Taken[triangle]) return;
        const MeshAdjacency::Triangle& next = m_Adjacency.triangles[triangle];
        if (!(flipped ? next.HasDirectedEdge(older, newer) : next.HasDirectedEdge(newer, older))) return;
    }
}

void TriangleStripper::GrowStrip(uint32_t triangle, uint32_t first, uint32_t second, Strip& strip) {
    strip.vertices.assign({first, second});
    strip.triangles.clear();
    TrackStrip(triangle, false, strip);
    strip.forwardLength = strip.vertices.size();

    // Reversed, the strip ends with the first triangle, and grows on from there.
    std::reverse(strip.vertices.begin(), strip.vertices.end());
    strip.vertices.pop_back();
    TrackStrip(triangle, true, strip);
    SetTaken(strip, false);
}

const TriangleStripper::Indices& TriangleStripper::ComputeBestStrip(uint32_t triangle) {
    const auto [a, b, c] = m_Adjacency.triangles[triangle].vertices;
    m_Best.vertices.clear();
    for (const auto& [first, second] : {std::pair{a, b}, {c, a}, {b, c}}) {
        GrowStrip(triangle, first, second, m_Candidate);
        if (m_Candidate.vertices.size() > m_Best.vertices.size()) std::swap(m_Best, m_Candidate);
    }
    SetTaken(m_Best, true);

    // Reversing an odd number of vertices has flipped the winding.
    Indices& vertices = m_Best.vertices;
    if (m_Best.forwardLength % 2) {
        if (vertices.size() <= 4) {
            std::swap(vertices[1], vertices[2]);
        } else {
            std::reverse(vertices.begin(), vertices.end());
            if ((vertices.size() - m_Best.forwardLength) % 2) vertices.insert(vertices.begin(), vertices.front());
        }
    }
    return vertices;
}

/// Appends a strip after degenerate triangles. It must begin at an even position to keep its winding.
static void ConnectStrip(std::span<const uint32_t> strip, TriangleStripper::Indices& joined) {
    if (!joined.empty()) {
        joined.insert(joined.end(), {joined.back(), strip[0]});
        if (joined.size() % 2) {
            if (strip[0] == strip[1])
                strip = strip.subspan(1);
            else
                joined.push_back(strip[0]);
        }
    }
    joined.insert(joined.end(), strip.begin(), strip.end());
}

TriangleStripper::Indices TriangleStripper::Compute() {
    Indices degrees, joined;
    for (const MeshAdjacency::Triangle& triangle : m_Adjacency.triangles) degrees.push_back(triangle.CountNeighbours());
    RadixSorter sorter(degrees.size());
    for (uint32_t triangle : sorter.Sort(degrees))
        if (!m_Taken[triangle]) ConnectStrip(ComputeBestStrip(triangle), joined);
    return joined;
}
