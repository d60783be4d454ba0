#include "Packer/Lighting/ProbeGrid.h"
#include <cassert>
#include <map>

namespace {
/// The probes at a face's corners, ascending. -1 is the corner at infinity, which all outer cells share.
using Face = std::array<int32_t, 3>;

struct CellCorner {
    size_t cell, corner;
};

Face GetOppositeFace(const ProbeCell& cell, size_t corner) {
    Face face;
    for (size_t i = 0; i < 3; ++i) face[i] = std::max(cell.indices[(corner + 1 + i) % 4], -1);
    std::ranges::sort(face);
    return face;
}

/// Links the cells that share a face, and returns the faces that have no second cell.
std::map<Face, CellCorner> LinkNeighbours(ProbeMesh& mesh) {
    std::map<Face, CellCorner> open;
    for (size_t cell = 0; cell < mesh.cells.size(); ++cell)
        for (size_t corner = 0; corner < 4; ++corner) {
            const auto [place, isFirst] = open.try_emplace(GetOppositeFace(mesh.cells[cell], corner), cell, corner);
            if (isFirst) continue;
            const CellCorner other = place->second;
            mesh.cells[cell].neighbours[corner] = int32_t(other.cell);
            mesh.cells[other.cell].neighbours[other.corner] = int32_t(cell);
            open.erase(place);
        }
    return open;
}

void SetRows(ProbeCell& cell, const Vector3f& x, const Vector3f& y, const Vector3f& z) {
    for (int column = 0; column < 3; ++column) cell.matrix[column] = {x[column], y[column], z[column]};
}

ProbeCell MakeInnerCell(const ProbeMesh& mesh, const std::array<int32_t, 4>& probes) {
    auto edge = [&](size_t i) { return mesh.positions[size_t(probes[i])] - mesh.positions[size_t(probes[3])]; };
    const Vector3f a = edge(0), b = edge(1), c = edge(2);
    const float volume = Dot(a, Cross(b, c));
    ProbeCell cell;
    std::ranges::copy(probes, cell.indices);
    SetRows(cell, Cross(b, c) / volume, Cross(c, a) / volume, Cross(a, b) / volume);
    return cell;
}

/// An outer cell is what a hull triangle sweeps as its corners move along their hull rays. Moved by t, the triangle has
/// the inward normal N(t) = n0 + n1 t + n2 t². It reaches the position p where N(t) . (p - corner - t ray) is 0, for
/// any of its corners and that corner's ray.
ProbeCell MakeOuterCell(const ProbeMesh& mesh, Face face, const Vector3f& innerPoint) {
    auto corner = [&](size_t i) { return mesh.positions[size_t(face[i])]; };
    auto ray = [&](size_t i) { return mesh.hullRays[size_t(face[i])]; };
    if (Dot(Cross(corner(1) - corner(0), corner(2) - corner(0)), innerPoint - corner(0)) < 0)
        std::swap(face[0], face[1]);
    const Vector3f a = corner(0) - corner(2), b = corner(1) - corner(2);
    const Vector3f aRate = ray(0) - ray(2), bRate = ray(1) - ray(2);
    const Vector3f n0 = Cross(a, b), n1 = Cross(a, bRate) + Cross(aRate, b), n2 = Cross(aRate, bRate);

    constexpr float kNegligible = 1e-5f; // such a cubic term is no more than rounding
    const float leading = -Dot(n2, ray(2));
    const bool isCubic = std::abs(leading) > kNegligible;
    const float scale = isCubic ? 1 / leading : 1 / Magnitude(n0);
    ProbeCell cell;
    std::ranges::copy(face, cell.indices);
    cell.indices[3] = isCubic ? ProbeCell::kCubicOuterCell : ProbeCell::kQuadraticOuterCell;
    SetRows(cell, n2 * scale, n1 * scale, n0 * scale);
    cell.constants =
        Vector3f{Dot(n2, corner(2)) + Dot(n1, ray(2)), Dot(n1, corner(2)) + Dot(n0, ray(2)), Dot(n0, corner(2))} *
        -scale;
    return cell;
}

/// The Kuhn triangulation: one tetrahedron for each order in which the three axes can lead across the grid cube. The
/// diagonals of neighbouring cubes agree.
void AddCube(ProbeMesh& mesh, int32_t lowestProbe, std::array<int32_t, 3> ascendingStrides) {
    do {
        const auto [first, second, third] = ascendingStrides;
        const int32_t p = lowestProbe;
        mesh.cells.push_back(MakeInnerCell(mesh, {p, p + first, p + first + second, p + first + second + third}));
    } while (std::ranges::next_permutation(ascendingStrides).found);
}
} // namespace

ProbeMesh BakeProbeGrid(const MinMaxAABB& box, const std::array<int, 3>& counts,
                        const std::function<SphericalHarmonics(const Vector3f& position)>& sample) {
    assert(std::ranges::min(counts) >= 2);
    const std::array<int32_t, 3> strides = {1, counts[0], counts[0] * counts[1]};
    ProbeMesh mesh;
    std::vector<int32_t> cubes;
    for (int32_t probe = 0; probe < strides[2] * counts[2]; ++probe) {
        Vector3f fraction, ray;
        for (int axis = 0; axis < 3; ++axis) {
            const int last = counts[size_t(axis)] - 1, step = probe / strides[size_t(axis)] % (last + 1);
            fraction[axis] = float(step) / float(last);
            ray[axis] = step == 0 ? -1.f : step == last ? 1.f : 0.f; // the hull grows outwards as a box
        }
        mesh.positions.push_back(box.min + Scale(box.max - box.min, fraction));
        mesh.hullRays.push_back(ray);
        mesh.coefficients.push_back(sample(mesh.positions.back()));
        if (ray.x < 1 && ray.y < 1 && ray.z < 1) cubes.push_back(probe);
    }
    for (int32_t lowestProbe : cubes) AddCube(mesh, lowestProbe, strides);
    for (const auto& [face, owner] : LinkNeighbours(mesh))
        mesh.cells.push_back(MakeOuterCell(mesh, face, AABB(box).center));
    LinkNeighbours(mesh);
    return mesh;
}
