// The asset: heights, splats, its stored form, and what a damaged file does to it.
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Terrain/TerrainManager.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TerrainWorld.h"
#include <gmock/gmock.h>

using namespace testing;

namespace {
struct TerrainAssets : Test, TerrainWorld {};

// Red covers x below 96 and blue x above 64, so both have weight between 64 and 96 and a blend can
// be checked there.
TerrainPlan PlanRedAndBlue() {
    TerrainPlan plan = TerrainWorld::PlanHills(0);
    plan.splats = {{TerrainWorld::MakeTexture({200, 0, 0, 255}), 16, [](float x, float) { return x < 96; }},
                   {TerrainWorld::MakeTexture({0, 0, 100, 255}), 16, [](float x, float) { return x > 64; }}};
    return plan;
}

// Copies the first row out as four-byte colors, so the texture must be in such a format and have
// its pixels in memory. The copy stays valid if the texture is rebuilt later.
std::vector<ColorRGBA32> GetFirstRow(const Texture2D& texture) {
    const auto* texels = reinterpret_cast<const ColorRGBA32*>(texture.GetImageData());
    return {texels, texels + texture.GetDataWidth()};
}
} // namespace

TEST_F(TerrainAssets, HeightsLieOnTheTwoTrianglesOfACell) {
    TerrainPlan plan = PlanHills(0);
    plan.size = {16, 8, 16};
    // Samples lie one unit apart here, so the exact comparisons pick out single samples: a peak of
    // 8 at (1, 0) and a corner of 4 at (16, 16).
    plan.height = [](float x, float z) { return x == 1 && z == 0 ? 8.f : x == 16 && z == 16 ? 4 : 0; };
    TerrainData& data = MakeData(plan);
    const Heightmap& map = data.GetHeightmap();
    // The cell is split along the diagonal from (0, 0) to (1, 1). Below it the height is 0.75 * 8
    // - 0.25 * 8 = 4, where bilinear blending would give 4.5. Above it all three corners are 0.
    EXPECT_EQ(map.InterpolatedHeightAt(0.75f / 16, 0.25f / 16), 4);
    EXPECT_EQ(map.InterpolatedHeightAt(0.25f / 16, 0.75f / 16), 0);
    EXPECT_EQ(map.InterpolatedHeightAt(1, 1), 4);
    // Coordinates far outside are clamped to the edge, so a huge float gives the corner's height.
    EXPECT_EQ(map.InterpolatedHeightAt(1e30f, 1e30f), 4);
    EXPECT_EQ(map.NormalAt(8, 8), (Vector3f{0, 1, 0}));
    // Sample (2, 0) is just past the peak, where the ground falls towards +x and the normal
    // therefore leans that way.
    EXPECT_GT(map.NormalAt(2, 0).x, 0.5f);

    float height = 0;
    // The far edge counts as inside: 100 + 16 = 116 is found and 116.01 is not. The terrain's y is
    // added, giving 10 + 4 = 14. An object that is no terrain data gives false.
    EXPECT_TRUE(GetTerrainManager()->SampleHeightAt(&data, {100, 10, 0}, {116, 0, 16}, height));
    EXPECT_EQ(height, 14);
    EXPECT_FALSE(GetTerrainManager()->SampleHeightAt(&data, {100, 10, 0}, {116.01f, 0, 16}, height));
    EXPECT_FALSE(GetTerrainManager()->SampleHeightAt(MakeTexture({}), {}, {}, height));
    EXPECT_EQ(AddTerrain(data, {100, 10, 0}).SampleHeight({116, 0, 16}), 4); // without the terrain's y
}

TEST_F(TerrainAssets, APatchsErrorCountsSkippedSamplesAndItsBoundsDoNot) {
    TerrainPlan plan = PlanHills(2);
    plan.size = {64, 8, 64};
    // Both coordinates of the peak are odd, so level 0 draws it but coarser levels, which step by
    // 2 and 4 samples, skip it.
    plan.height = [](float x, float z) { return x == 33 && z == 5 ? 8.f : 0; };
    const Heightmap& map = MakeData(plan).GetHeightmap();
    // Patches are stored from the finest level up. With top level 5 the levels before it hold 1024
    // + 256 + 64 + 16 + 4 = 1364 patches, which is the index of the last one.
    EXPECT_EQ(Heightmap::PatchIndex(0, 0, 5, 5), 1364);
    EXPECT_THAT((std::array{map.PatchError(2, 0, 0), map.PatchError(0, 0, 1), map.PatchError(1, 0, 1),
                            map.PatchError(0, 0, 2)}),
                ElementsAre(0, 0, 8, 8));
    EXPECT_EQ(map.PatchBounds(2, 0, 0), (AABB{{40, 4, 8}, {8, 4, 8}}));
    // The arguments are x, z and level. Level 2 covers the whole terrain but never draws the peak,
    // so its box is flat, while its error of 8 above records what is lost.
    EXPECT_EQ(map.PatchBounds(0, 0, 2), (AABB{{32, 0, 32}, {32, 0, 32}}));
}

TEST_F(TerrainAssets, TheBaseMapBlendsTheSplatsWithoutAlpha) {
    const Texture2D& baseMap = *MakeData(PlanRedAndBlue()).GetSplatDatabase().GetBaseMap();
    // The four texels are 32 units wide each: two of red, one of both at half weight, one of blue.
    // Values come out slightly below the sources, as 199 for 200, and alpha is 0 although the
    // sources have 255.
    EXPECT_THAT(GetFirstRow(baseMap), ElementsAre(ColorRGBA32{199, 0, 0, 0}, ColorRGBA32{199, 0, 0, 0},
                                                  ColorRGBA32{100, 0, 49, 0}, ColorRGBA32{0, 0, 99, 0}));
    EXPECT_EQ(baseMap.GetHideFlags(), kHideAndDontSave);
}

TEST_F(TerrainAssets, AMissingAlphamapIsMadeAndAMissingSplatIsWhite) {
    TerrainData& data = MakeData(PlanRedAndBlue());
    SplatDatabase& splats = data.GetSplatDatabase();
    splats.alphaTextures[0] = splats.splats[0].texture = nullptr;
    // Waking the asset is what makes the missing alphamap and rebuilds the base map, so it must
    // follow the edits.
    data.AwakeAfterLoad(kAwakeFromFile);
    EXPECT_THAT(TakeReports(), ElementsAre("Terrain splat 0 is null."));
    EXPECT_STREQ(splats.GetAlphaTexture(0)->GetName(), "SplatAlpha 1");
    // The new alphamap gives all weight to the first splat, whose missing texture counts as white.
    // Any weight on the blue splat would tint the row.
    EXPECT_THAT(GetFirstRow(*splats.GetBaseMap()), Each(ColorRGBA32{254, 254, 254, 0}));
}

TEST_F(TerrainAssets, APictureThatIsClampedCoversAllTheGround) {
    Texture2D* grass = MakeTexture({0, 200, 0, 255});
    grass->SetWrapMode(kTexWrapClamp);
    TerrainPlan plan = PlanHills(0);
    plan.splats = {{grass}};
    MakeData(plan);
    // Splat textures tile over the ground, and a clamped one would smear its border past the first
    // tile. The wrap mode is changed on the caller's own texture, not on a copy.
    EXPECT_EQ(grass->GetSettings().wrapMode, kTexWrapRepeat);
}

TEST_F(TerrainAssets, AStoneWithoutATextureIsRefused) {
    GameObject* stone = MakeTreePrefab();
    stone->FindComponent<MeshRenderer>()->GetMaterial(0)->SetTexture(FastPropertyName("_MainTex"), nullptr);
    TerrainPlan plan = PlanMeadow(1);
    // With the detail's own texture cleared, the prefab's material is the one place left to find a
    // texture, and that was emptied above.
    plan.details[0].texture = {};
    plan.details[0].prefab = stone;
    EXPECT_EQ(MakeTerrainData("Beach", plan).instanceID, 0);
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("each detail needs a texture")));
}

TEST_F(TerrainAssets, AnEmptyAssetStoresDefaultsAndDrawsNothing) {
    TerrainData& data = *CreateObject<TerrainData>();
    SerializedBytes bytes;
    WriteObjectToVector(data, bytes);
    // The stream is compared as integers, so floats are given by their bit patterns. A field that
    // is added, moved or given another default changes this list, and with it the stored form.
    const auto f = [](float value) { return std::bit_cast<int32_t>(value); };
    std::vector<int32_t> words(bytes.size() / 4);
    memcpy(words.data(), bytes.data(), bytes.size());
    EXPECT_THAT(words, ElementsAreArray({0,       0,       0, 512,     512,     0,       0,    0,    8,   0, f(0.7f),
                                         f(0.6f), f(0.5f), 0, f(0.5f), f(0.5f), f(0.5f), 0,    0,    0,   0, 0,
                                         0,       0,       0, 0,       0,       0,       f(1), f(1), f(1)}));
    EXPECT_EQ(AddTerrain(data).SampleHeight({}), 0);
    EXPECT_THAT(Draw(), IsEmpty());
}

TEST_F(TerrainAssets, DamagedDataIsReportedOnceAndRemoved) {
    const std::pair<StoredField, const char*> damages[] = {
        {{"m_Heightmap.m_Levels", 2}, "size does not fit"},
        {{"m_Heightmap.m_Levels", 31}, "size does not fit"},
        {{"m_Heightmap.m_Heights", {1, 2, 3}}, "arrays do not fit"},
        {{"m_Heightmap.m_PrecomputedError", {}}, "arrays do not fit"},
        {{"m_Heightmap.m_MinMaxPatchHeights", {}}, "arrays do not fit"},
        {{"m_Heightmap.m_Scale", {0, 1, 1}}, "scale"},
        {{"m_SplatDatabase.m_BaseMapResolution", -4}, "resolution"},
        {{"m_SplatDatabase.m_AlphamapResolution", 1 << 20}, "resolution"},
        {{"m_SplatDatabase.m_AlphaTextures", {MakeTexture({}), MakeTexture({})}}, "more alphamaps"},
        {{"m_DetailDatabase.m_PatchCount", 5}, "do not fit their count"},
        {{"m_DetailDatabase.m_PatchSamples", 0}, "do not fit their count"},
        {{"m_DetailDatabase.m_PatchSamples", 9}, "wrong size"},
        {{"m_DetailDatabase.m_PreloadTextureAtlasData", {MakeTexture({}), MakeTexture({})}}, "preloaded"},
    };
    for (const auto& [field, complaint] : damages) {
        SCOPED_TRACE(field.path);
        // Fresh data for each case, so a repair made for one field cannot hide or cause a
        // complaint about the next.
        TerrainData& data = MakeData(PlanMeadow(0.1f));
        PhysicsWorld::Set(data, {field});
        EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr(complaint)));
        TerrainInstance& terrain = AddTerrain(data);
        // Drawing must work on what the repair left. A report made here would turn up in the next
        // TakeReports and fail that check.
        Draw();
        // Takes the terrain out of the drawing before the next case adds its own.
        terrain.OnDisable();
    }

    TerrainData& data = MakeData(PlanMeadow(0.1f));
    // The meadow has no detail prototype with index 1. Just the patch that names it is emptied,
    // and its neighbour (1, 0) keeps its details.
    data.GetDetailDatabase().patches[0].layerIndices[0] = 1;
    data.GetSplatDatabase().splats.resize(129);
    data.CheckConsistency();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("128 splats"), HasSubstr("missing prototypes")));
    EXPECT_TRUE(data.GetDetailDatabase().IsPatchEmpty(0, 0));
    EXPECT_FALSE(data.GetDetailDatabase().IsPatchEmpty(1, 0));
}

TEST_F(TerrainAssets, TreesAreValidatedAddedOnTheGroundAndRemovedByRadius) {
    TerrainData& data = MakeData(PlanWoods(0));
    TreeDatabase& trees = data.GetTreeDatabase();
    EXPECT_FLOAT_EQ(trees.GetPrototypeData()[0].aspect, 0.38f);
    // Index 5 occurs twice but is reported once, after -1. The one instance with a valid index
    // stays, its x of 1.3 clamped to 1 and its NaN replaced by 0.
    for (int index : {5, 0, -1, 5}) trees.instances.push_back({{1.3f, NAN, 0}, 1, 1, {}, {}, index});
    data.CheckConsistency();
    EXPECT_THAT(TakeReports(), ElementsAre(EndsWith("index -1"), EndsWith("index 5")));
    EXPECT_THAT(trees.instances, ElementsAre(Field(&TreeInstance::position, Vector3f{1, 0, 0})));

    EXPECT_FALSE(trees.AddTree({{}, 1, 1, {}, {}, 1}));
    EXPECT_THAT(TakeReports(), ElementsAre("Cannot add tree instance: invalid prototype index 1"));
    EXPECT_TRUE(trees.AddTree({{0, 0.9f, 0}, 1, 1, {}, {}, 0}));
    // The y passed in, 0.9, is ignored in favour of the ground's height there, as a fraction of
    // the terrain's height.
    EXPECT_FLOAT_EQ(trees.instances[1].position.y, 0.5f);
    // The trees stand at x = 1 and x = 0, both exactly 0.5 from the centre, so it is the prototype
    // filter that spares them.
    EXPECT_EQ(trees.RemoveTrees({0.5f, 0}, 0.5f, 3), 0);
    // A tree exactly on the radius is removed: the one at 0 is 0.25 away, while the one at 1 is
    // 0.75 away and stays.
    EXPECT_EQ(trees.RemoveTrees({0.25f, 0}, 0.25f, TreeDatabase::kAnyPrototype), 1);

    trees.prototypes = {{nullptr}, {&PhysicsWorld::Place()}};
    trees.RefreshPrototypes();
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("prefab is missing"), HasSubstr("no valid mesh renderer")));
    AddTerrain(data);
    // The remaining tree refers to a prototype that cannot be drawn, so just the ground's triangle
    // strips may appear.
    EXPECT_THAT(Draw(), Each(Field(&TestGfxDevice::Draw::topology, kPrimitiveTriangleStrip)));
}
