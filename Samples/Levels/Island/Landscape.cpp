/*
 * Shapes the island and cuts it into two terrains that meet at x = 0. Height, ground cover and
 * planting are functions of world coordinates that build on one another: slope, sand and rock
 * derive from IslandHeight, and greenness from sand and rock. PlanIsland gathers them into one
 * plan, CutOut moves a copy into the coordinates of one half, and MakeLandscape turns each copy
 * into terrain data and places it. Both halves sample the same functions, so the ground agrees
 * along the seam.
 */
#include "Samples/Levels/Island/Landscape.h"
#include "Runtime/Math/PerlinNoise.h"
#include "Samples/Levels/Harbour/Palette.h"
#include "Samples/Levels/Island/Plants.h"
#include "Samples/Scripts/Island/TerrainRow.h"
#include "Samples/Workshop/Materials.h"
#include "Samples/Workshop/Shape.h"

namespace {
constexpr float kSide = 128, kSouthEdge = -36; // metres, of each terrain
constexpr float kSeaBed = -5, kSky = 35;

/// Smoothstep: 0 at `from` and 1 at `to`, which may be the smaller one.
float Ramp(float value, float from, float to) {
    // With `from` 2.1 and `to` 1.5, a value of 1.8 gives -0.3 / -0.6 = 0.5. The two must differ,
    // or this divides by zero.
    const float t = Mathf::Clamp01((value - from) / (to - from));
    return t * t * (3 - 2 * t);
}

/// Perlin noise from about -1 to 1, with features of that length.
float Noise(float x, float z, float length) {
    // Large enough to keep both arguments positive for the lengths in use: -128 / 4 + 100.3 is
    // 68.3.
    constexpr float kAwayFromMirrorAxes = 100.3f;
    return PerlinNoise2D(x / length + kAwayFromMirrorAxes, z / length + kAwayFromMirrorAxes);
}

float Hill(float x, float z, const Vector3& summit, float radius) {
    // summit.y is the height that the hill adds at its middle; it fades to nothing at `radius`.
    return summit.y * Ramp(std::hypot(x - summit.x, z - summit.z), radius, 0);
}

/// 0 on the level ground of the meadow, and 1 away from it.
float Wildness(float x, float z) { return Ramp(std::hypot(x, z), kMeadowRadius + 1, kMeadowRadius + 10); }

float Slope(float x, float z) {
    // Heights are compared across 2 metres, hence the halving. A result of 1 is a slope of 45
    // degrees.
    return std::hypot(IslandHeight(x + 1, z) - IslandHeight(x - 1, z),
                      IslandHeight(x, z + 1) - IslandHeight(x, z - 1)) /
           2;
}

float Sandiness(float x, float z) { return Ramp(IslandHeight(x, z) + 0.7f * Noise(x, z, 4), 2.1f, 1.5f); }

float Rockiness(float x, float z) {
    const float ragged = Noise(x, z, 5);
    // Rock shows where the ground is steep or high, whichever is stronger; the shared noise frays
    // both borders.
    return std::max(Ramp(Slope(x, z) + 0.25f * ragged, 0.75f, 0.95f), Ramp(IslandHeight(x, z) + 4 * ragged, 15, 18));
}

// Together with sand, and rock times (1 - sand), this adds up to 1 everywhere, so the three splat
// weights need no normalising.
float Greenness(float x, float z) { return (1 - Sandiness(x, z)) * (1 - Rockiness(x, z)); }

/// Two colours, in blotches and in grains. It tiles.
Ref<Texture2D> PaintGround(const Color& dark, const Color& light) {
    constexpr int kSize = 64;
    const Ref<Texture2D> texture = PaintTexture(kSize, [&](float x, float y) {
        const auto blotch = [](float u, float v) { return Noise(u, v, 0.23f); };
        // Blends the noise with copies shifted by one tile. At x = 0 and at x = 1 alike the result
        // is blotch(0, y), and y works the same way, so opposite edges match.
        const float blotches = Mathf::Lerp(Mathf::Lerp(blotch(x, y), blotch(x - 1, y), x),
                                           Mathf::Lerp(blotch(x, y - 1), blotch(x - 1, y - 1), x), y);
        return Color::Lerp(dark, light, 0.3f + 0.8f * blotches + 0.4f * Scatter(int(x * kSize), int(y * kSize)));
    });
    // No anisotropic filtering at any quality: the texture is soft anyway, and grazing angles cost most.
    texture->SetAnisoLevel(0);
    return texture;
}

/// One plan for the whole island, in world coordinates.
TerrainPlan PlanIsland() {
    TerrainPlan plan;
    plan.size = {kSide, kSky - kSeaBed, kSide};
    // Terrain heights count from the sea bed; placing the terrain at kSeaBed takes the shift back.
    plan.height = [](float x, float z) { return IslandHeight(x, z) - kSeaBed; };
    // Whole tiles fit a side, so that they go on across the seam.
    plan.splats = {
        {PaintGround(Rgb(0x6F9C48), Rgb(0x9DBE62)), 16, Greenness},
        {PaintGround(Rgb(0xDCC495), Rgb(0xF2E2BA)), 8, Sandiness},
        {PaintGround(Rgb(0x7A7470), Rgb(0xB5AB9F)), 8,
         [](float x, float z) { return Rockiness(x, z) * (1 - Sandiness(x, z)); }},
    };
    // The meadow is grazed short.
    plan.details = {MakeGrass([](float x, float z) { return Greenness(x, z) * (0.1f + 2.2f * Wildness(x, z)); }),
                    MakeFlowers([](float x, float z) { return Greenness(x, z) * 1.2f * Noise(x, z, 6); }),
                    MakePebbles([](float x, float z) { return Sandiness(x, z) * 0.25f * Noise(x, z, 9); })};
    plan.waveTint = Rgb(0x999270);
    // The order matters: a tree's isOak serves as the index here, 0 for pine and 1 for oak.
    plan.treeKinds = {{MakePine()}, {MakeOak()}};

    constexpr int kTries = 5000;
    for (int i = 0; i < kTries; ++i) {
        const float x = kSide * (2 * Scatter(i, 1) - 1), z = kSouthEdge + kSide * Scatter(i, 2);
        // The chance that a tree grows here: patches of noise, with a clearing of radius 29 around
        // (5, -10) that fills in by 38.
        const float woods = Ramp(Noise(x, z, 22), -0.25f, 0.25f) * Ramp(std::hypot(x - 5, z + 10), 29, 38);
        if (Greenness(x, z) < 0.9f || Scatter(i, 3) >= woods) continue;
        // Oaks keep to low ground and pines take over higher up. The random limit mixes them in
        // between: a Scatter of 0.5 puts it at 6.
        const bool isOak = IslandHeight(x, z) < 3 + 6 * Scatter(i, 4);
        const float size = 0.7f + 0.5f * Scatter(i, 5);
        plan.trees.push_back({isOak, x, z, size, size, Color::Lerp(Color::white(), Rgb(0xE8C890), Scatter(i, 6))});
    }
    return plan;
}

// Takes the plan by value, so the island stays whole for the other half.
TerrainPlan CutOut(TerrainPlan plan, const Vector3& corner) {
    const auto shift = [&](TerrainPlan::Field& field) {
        // The old function and the corner are captured by copy, because the new one outlives this
        // call and must not call itself.
        field = [inWorld = field, corner](float x, float z) { return inWorld(x + corner.x, z + corner.z); };
    };
    shift(plan.height);
    for (TerrainPlan::Splat& splat : plan.splats) shift(splat.weight);
    for (TerrainPlan::Detail& detail : plan.details) shift(detail.density);
    for (TerrainPlan::PlantedTree& tree : plan.trees) {
        tree.x -= corner.x;
        tree.z -= corner.z;
    }
    // The range is half open, so a tree right on the seam goes to the east half only. z needs no
    // test, as both halves span the same z.
    std::erase_if(plan.trees, [](const TerrainPlan::PlantedTree& tree) { return tree.x < 0 || tree.x >= kSide; });
    return plan;
}
} // namespace

float IslandHeight(float x, float z) {
    // An oval distance, 1 at 112 metres along x or 57 along z from (0, 28); noise makes the coast
    // uneven.
    const float fromMiddle = std::hypot(x / 112, (z - 28) / 57) + 0.07f * Noise(x, z, 26);
    const float hills = Hill(x, z, {-16, 21, 52}, 34) + Hill(x, z, {36, 13, 44}, 30) + Hill(x, z, {-58, 9, 30}, 28) +
                        Hill(x, z, {22, 5, 14}, 16);
    // Hills are rougher than low ground: the factor is 0.9 where they add nothing and 2.9 where
    // they add 10.
    const float rough = (0.9f + 0.2f * hills) * (Noise(x, z, 15) + 0.35f * Noise(x, z, 5));
    // Sea bed beyond 1.08, full land within 0.68, and the shore in between.
    const float land = Mathf::Lerp(kSeaBed, kMeadowHeight + hills + rough, Ramp(fromMiddle, 1.08f, 0.68f));
    // Comes last so that nothing disturbs the meadow, which is exactly kMeadowHeight where
    // Wildness is 0.
    return Mathf::Lerp(kMeadowHeight, land, Wildness(x, z));
}

std::array<IslandHalf, 2> MakeLandscape(const Ref<Transform>& scene) {
    const TerrainPlan island = PlanIsland();
    const Ref<Transform> landscape = Place(scene, "Landscape");
    const Ref<TerrainRow> row = AddScript<TerrainRow>(landscape);
    const auto makeHalf = [&](const char* name, float westEdge) {
        const Vector3 corner(westEdge, kSeaBed, kSouthEdge);
        const PackedObject data = MakeTerrainData(name, CutOut(island, corner));
        const Ref<Transform> place = PlaceTerrain(landscape, name, corner, data,
                                                  {{"m_HeightmapPixelError", 3},
                                                   {"m_SplatMapDistance", 110},
                                                   {"m_DetailObjectDistance", 85},
                                                   {"m_TreeBillboardDistance", 85},
                                                   {"m_TreeCrossFadeLength", 10}});
        row->terrains.Add(place->GetComponent<Terrain>());
        return IslandHalf{data, place};
    };
    // Braces evaluate from left to right, so the row receives the west terrain before the east
    // one.
    return {makeHalf("West", -kSide), makeHalf("East", 0)};
}
