#include "Runtime/Camera/Lighting/Probes/ProbeMesh.h"
#include "Runtime/Math/PolynomialRoots.h"
#include <array>

namespace {
int GetProbeCount(const ProbeCell& cell) { return cell.IsOuter() ? 3 : 4; }

Vector3f ApplyMatrix(const ProbeCell& cell, const Vector3f& v) {
    return cell.matrix[0] * v.x + cell.matrix[1] * v.y + cell.matrix[2] * v.z;
}

/// Barycentric coordinates of a point in the triangle's plane, computed in the coordinate plane in which the triangle
/// is largest.
Vector4f GetTriangleWeights(const std::array<Vector3f, 3>& corners, const Vector3f& point) {
    const Vector3f normal = Cross(corners[1] - corners[0], corners[2] - corners[0]);
    const Vector3f size = Abs(normal);
    const int axis = size.x >= size.y && size.x >= size.z ? 0 : size.y >= size.z ? 1 : 2;
    if (size[axis] == 0) return {1, 0, 0, 0};
    const float w0 = Cross(corners[1] - point, corners[2] - point)[axis] / normal[axis];
    const float w1 = Cross(corners[2] - point, corners[0] - point)[axis] / normal[axis];
    return {w0, w1, 1 - w0 - w1, 0};
}

ProbeLocation LocateInOuterCell(const ProbeMesh& mesh, int index, const Vector3f& position) {
    const ProbeCell& cell = mesh.cells[size_t(index)];
    std::array<Vector3f, 3> corners;
    for (size_t i = 0; i < 3; ++i) corners[i] = mesh.positions[size_t(cell.indices[i])];
    const float side = Dot(position - corners[0], Cross(corners[2] - corners[0], corners[1] - corners[0]));
    if (side < 0) return {index, {0, 0, 0, -1}, side}; // the position is inside the hull

    const auto [a, b, c] = cell.constants + ApplyMatrix(cell, position);
    const bool isCubic = cell.indices[3] == ProbeCell::kCubicOuterCell;
    // A quadratic without a root gives 0.
    const float t = isCubic ? float(FindOneCubicRoot(1, a, b, c)) : SolveQuadratic(a, b, c).values[0];
    for (size_t i = 0; i < 3; ++i) corners[i] += mesh.hullRays[size_t(cell.indices[i])] * t;
    return {index, GetTriangleWeights(corners, position), t};
}

ProbeLocation LocateInCell(const ProbeMesh& mesh, int index, const Vector3f& position) {
    const ProbeCell& cell = mesh.cells[size_t(index)];
    if (cell.IsOuter()) return LocateInOuterCell(mesh, index, position);
    const Vector3f w = ApplyMatrix(cell, position - mesh.positions[size_t(cell.indices[3])]);
    return {index, {w.x, w.y, w.z, 1 - w.x - w.y - w.z}};
}

int FindSmallestWeight(const Vector4f& w) {
    if (w.x < w.y && w.x < w.z && w.x < w.w) return 0;
    if (w.y < w.z && w.y < w.w) return 1;
    return w.z < w.w ? 2 : 3;
}
} // namespace

bool ProbeMesh::HasValidIndices() const {
    auto isBelow = [](int32_t index, size_t count) { return index >= 0 && size_t(index) < count; };
    for (const ProbeCell& cell : cells) {
        size_t probeCount = std::min(positions.size(), coefficients.size());
        if (cell.IsOuter()) probeCount = std::min(probeCount, hullRays.size());
        for (int i = 0; i < GetProbeCount(cell); ++i)
            if (!isBelow(cell.indices[i], probeCount)) return false;
        for (int32_t neighbour : cell.neighbours)
            if (!isBelow(neighbour, cells.size())) return false;
    }
    return true;
}

ProbeLocation FindCell(const ProbeMesh& mesh, const Vector3f& position, int startCell) {
    const int count = int(mesh.cells.size());
    ProbeLocation location;
    int cell = startCell >= 0 && startCell < count ? startCell : 0;
    int beforeLast = -1;
    for (int step = 0; step < count; ++step) {
        const int last = location.cell;
        location = LocateInCell(mesh, cell, position);
        const int smallest = FindSmallestWeight(location.weights);
        // On a shared face, rounding can put the position just outside of both cells.
        if (location.weights[smallest] >= 0 || cell == beforeLast) break;
        beforeLast = last;
        cell = mesh.cells[size_t(cell)].neighbours[smallest];
    }
    return location;
}

SphericalHarmonics InterpolateLightProbes(const ProbeMesh& mesh, const Vector3f& position, int& cellHint) {
    SphericalHarmonics light;
    const ProbeLocation location = FindCell(mesh, position, cellHint);
    cellHint = location.cell;
    if (location.cell < 0) return light;
    const ProbeCell& cell = mesh.cells[size_t(location.cell)];
    for (int i = 0; i < GetProbeCount(cell); ++i)
        light.AddScaled(mesh.coefficients[size_t(cell.indices[i])], location.weights[i]);
    return light;
}
