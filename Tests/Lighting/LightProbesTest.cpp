#include "Packer/Lighting/ProbeGrid.h"
#include "Runtime/GfxDevice/Programs/BuiltinShaderParamValues.h"
#include <gtest/gtest.h>
#include <random>

namespace {
const MinMaxAABB kRoom({-2, 0, -3}, {4, 2, 3});

/// Each probe's light is its own position, which interpolation must then give back.
ProbeMesh BakePositions(const std::array<int, 3>& counts) {
    return BakeProbeGrid(kRoom, counts, [](const Vector3f& position) { return SphericalHarmonics{{position}}; });
}

/// Evaluates the constants as a shader does.
Vector3f Shade(const SphericalHarmonics& sh, const Vector3f& n) {
    BuiltinShaderParamValues values;
    SetSHShaderConstants(sh, values);
    Vector3f color = values.vectors[BuiltinVector("ulmar_SHC")].GetXYZ() * (n.x * n.x - n.y * n.y);
    for (int channel = 0; channel < 3; ++channel)
        color[channel] += Dot(values.vectors[BuiltinVector("ulmar_SHAr") + channel], Vector4f{n.x, n.y, n.z, 1}) +
                          Dot(values.vectors[BuiltinVector("ulmar_SHBr") + channel],
                              Vector4f{n.x * n.y, n.y * n.z, n.z * n.z, n.z * n.x});
    return color;
}
} // namespace

TEST(SphericalHarmonics, ASurfaceThatFacesALightGetsItsColourOnTopOfTheAmbientLight) {
    for (const Vector3f& direction : {Vector3f{0, 1, 0}, Vector3f{-1, 0, 0}, Normalize(Vector3f{1, -2, 3})}) {
        SphericalHarmonics sh;
        sh.AddAmbientLight({0.1f, 0.2f, 0.3f});
        sh.AddDirectionalLight(direction, {1, 0.5f, 0});
        EXPECT_LT(Magnitude(Shade(sh, direction) - Vector3f{1.1f, 0.7f, 0.3f}), 1e-5f);
        EXPECT_LT(Magnitude(Shade(sh, -direction) - Vector3f{0.1f, 0.2f, 0.3f}), 0.07f); // the harmonics ring a little
    }
}

TEST(LightProbes, EveryPositionFindsItsCellFromAnyStart) {
    const ProbeMesh mesh = BakePositions({4, 2, 3});
    ASSERT_TRUE(mesh.HasValidIndices());
    std::mt19937 random(1);
    std::uniform_real_distribution<float> coordinate(-5, 6);
    int inner = 0, cubic = 0, quadratic = 0;
    for (int i = 0; i < 3000; ++i) {
        const Vector3f position = {coordinate(random), coordinate(random) / 2, coordinate(random)};
        const ProbeLocation found = FindCell(mesh, position, int(random() % (mesh.cells.size() + 9)) - 4);
        const ProbeCell& cell = mesh.cells[size_t(found.cell)];
        ++(!cell.IsOuter() ? inner : cell.indices[3] == ProbeCell::kCubicOuterCell ? cubic : quadratic);

        Vector3f rebuilt;
        for (int corner = 0; corner < (cell.IsOuter() ? 3 : 4); ++corner) {
            const size_t probe = size_t(cell.indices[corner]);
            ASSERT_GT(found.weights[corner], -1e-3f) << i;
            rebuilt += (mesh.positions[probe] + mesh.hullRays[probe] * found.t) * found.weights[corner];
        }
        ASSERT_LT(Magnitude(rebuilt - position), 1e-3f) << i;
    }
    EXPECT_GT(std::min({inner, cubic, quadratic}), 100);
}

TEST(LightProbes, LightIsBlendedInsideAndCarriedOutwardsAndTheHintFollows) {
    const ProbeMesh mesh = BakePositions({3, 3, 3});
    int hint = -1;
    EXPECT_LT(Magnitude(InterpolateLightProbes(mesh, {3, 0.5f, -1}, hint).coefficients[0] - Vector3f{3, 0.5f, -1}),
              1e-5f);
    EXPECT_FALSE(mesh.cells[size_t(hint)].IsOuter());
    EXPECT_LT(Magnitude(InterpolateLightProbes(mesh, {1, 9, 0}, hint).coefficients[0] - Vector3f{1, 2, 0}), 1e-4f);
    EXPECT_TRUE(mesh.cells[size_t(hint)].IsOuter());

    EXPECT_EQ(InterpolateLightProbes({}, {}, hint).coefficients[0], Vector3f());
    EXPECT_EQ(hint, -1);
}

TEST(LightProbes, ACubicWithoutALinearTermHasARoot) {
    ProbeMesh mesh = {{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, {{}, {}, {}}, {}, {{0, 1, 0}, {0, 1, 0}, {0, 1, 0}}};
    mesh.cells.push_back({{0, 1, 2, ProbeCell::kCubicOuterCell}, {}, {}, {0, 0, 8}}); // t³ + 8
    EXPECT_FLOAT_EQ(FindCell(mesh, {0.2f, 1, 0.2f}, 0).t, -2);
}

TEST(LightProbes, IndicesThatNameNothingAreFound) {
    using Damage = void (*)(ProbeMesh&);
    for (Damage damage : std::initializer_list<Damage>{
             [](ProbeMesh& mesh) { mesh.cells[0].indices[1] = -1; },
             [](ProbeMesh& mesh) { mesh.cells[0].indices[3] = 8; },
             [](ProbeMesh& mesh) { mesh.cells[5].neighbours[2] = int32_t(mesh.cells.size()); },
             [](ProbeMesh& mesh) { mesh.coefficients.pop_back(); }, [](ProbeMesh& mesh) { mesh.hullRays.clear(); }}) {
        ProbeMesh mesh = BakePositions({2, 2, 2});
        damage(mesh);
        EXPECT_FALSE(mesh.HasValidIndices());
    }
}
