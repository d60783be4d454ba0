#pragma once
#include "Runtime/Camera/Lighting/SphericalHarmonics.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/Math/Vector4.h"

/// A tetrahedron between four probes; or an outer cell: all that a triangle of the convex hull sweeps when its corners
/// move outwards along their hull rays.
struct ProbeCell {
    static constexpr const char* kTypeName = "ProbeCell";
    static constexpr int32_t kCubicOuterCell = -1, kQuadraticOuterCell = -2; // in place of a fourth probe

    int32_t indices[4] = {};    // the probes at its corners
    int32_t neighbours[4] = {}; // the cell across the face opposite each corner
    /// Column-major. Inner cell: takes a position relative to the fourth probe to the weights of the first three. Outer
    /// cell: takes a position, with the constants, to the coefficients of the polynomial whose root is the sweep that
    /// reaches it.
    Vector3f matrix[3];
    Vector3f constants;

    bool IsOuter() const { return indices[3] < 0; }
    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(indices, "indices");
        transfer.Transfer(neighbours, "neighbours");
        transfer.Transfer(matrix, "matrix");
        transfer.Transfer(constants, "constants");
    }
};

/// Baked light at points of the world, and cells that fill all of space between and around them.
struct ProbeMesh {
    Vector<Vector3f> positions;
    Vector<SphericalHarmonics> coefficients; // for each probe
    Vector<ProbeCell> cells;
    Vector<Vector3f> hullRays; // for each probe; those of inner probes are not read

    bool HasValidIndices() const; // the functions below rely on it
};

struct ProbeLocation {
    int cell = -1;
    Vector4f weights; // barycentric; the fourth is 0 in an outer cell
    float t = 0;      // how far an outer cell's triangle was swept, in hull rays
};

/// Walks from the start cell (any number will do) towards the position, always across the face that it lies farthest
/// beyond. The cell is -1 when there are none.
ProbeLocation FindCell(const ProbeMesh& mesh, const Vector3f& position, int startCell);

/// The light at a position; black without cells. cellHint is where the search starts, and becomes where it ended: for
/// something that moves little, the next search takes a step or two.
SphericalHarmonics InterpolateLightProbes(const ProbeMesh& mesh, const Vector3f& position, int& cellHint);
