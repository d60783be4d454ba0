#include "Runtime/Meshes/Strips/MeshAdjacency.h"
#include "Runtime/Meshes/Strips/RadixSorter.h"
#include <algorithm>
#include <cassert>

static constexpr int kEdgeCorners[3][2] = {{0, 1}, {0, 2}, {1, 2}};

int MeshAdjacency::Triangle::FindEdge(uint32_t a, uint32_t b) const {
    assert(a != b && std::ranges::count(vertices, a) && std::ranges::count(vertices, b));
    auto isOnEdge = [&](int corner) { return vertices[corner] == a || vertices[corner] == b; };
    return !isOnEdge(2) ? 0 : !isOnEdge(1) ? 1 : 2;
}

bool MeshAdjacency::Triangle::HasDirectedEdge(uint32_t from, uint32_t to) const {
    for (int corner = 0; corner < 3; ++corner)
        if (vertices[corner] == from && vertices[(corner + 1) % 3] == to) return true;
    return false;
}

uint32_t MeshAdjacency::Triangle::CountNeighbours() const {
    return uint32_t(3 - std::count(neighbours, neighbours + 3, kNoNeighbour));
}

bool MeshAdjacency::Init(std::span<const uint32_t> indices) {
    triangles.clear();
    Vector<uint32_t, MemLabel::Geometry> lower, higher; // vertices of edge e of triangle t, at 3 * t + e
    for (size_t i = 0; i + 2 < indices.size(); i += 3) {
        const uint32_t* v = &indices[i];
        if (v[0] == v[1] || v[0] == v[2] || v[1] == v[2]) continue;
        triangles.push_back({{v[0], v[1], v[2]}});
        for (const auto& [from, to] : kEdgeCorners) {
            lower.push_back(std::min(v[from], v[to]));
            higher.push_back(std::max(v[from], v[to]));
        }
    }

    RadixSorter sorter(lower.size());
    sorter.Sort(lower);
    const std::span<const uint32_t> order = sorter.Sort(higher);
    for (size_t i = 1; i < order.size(); ++i) {
        const uint32_t a = order[i - 1], b = order[i];
        if (lower[a] != lower[b] || higher[a] != higher[b]) continue;
        uint32_t& neighbour = triangles[a / 3].neighbours[a % 3];
        if (neighbour != kNoNeighbour) return false;
        neighbour = b / 3;
        triangles[b / 3].neighbours[b % 3] = a / 3;
    }
    return true;
}
