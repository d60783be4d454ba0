// The draw calls of a camera that sees a terrain, and the meshes, materials and imposters behind them.
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/WindZones.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Meshes/Strips/TriangleStrips.h"
#include "Runtime/Objects/InstanceIDMap.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/Shader.h"
#include "Runtime/Terrain/TerrainManager.h"
#include "Runtime/Terrain/Trees/Tree.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Terrain/Terrain.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TerrainWorld.h"
#include "Tests/Support/TestShaders.h"
#include <gmock/gmock.h>
#include <map>
#include <set>

using namespace testing;

namespace {
// The flags of AddVegetation leave out the ground, so tests that count draws see trees and grass
// alone.
struct TerrainDrawing : Test, TerrainWorld {
    TerrainInstance& AddVegetation(const TerrainPlan& plan) {
        TerrainInstance& terrain = AddTerrain(MakeData(plan));
        terrain.settings.editorRenderFlags = kTerrainTrees | kTerrainDetails;
        return terrain;
    }
};

// Patches are drawn as strips, while the tests below need three corners for each triangle. The
// count sizes the array that the conversion fills.
std::vector<uint16_t> ToTriangles(std::span<const uint16_t> strip) {
    std::vector<uint16_t> triangles(3 * CountTrianglesInStrip(strip));
    ConvertStripToTriangles(strip, triangles.data());
    return triangles;
}

/// The total length of all edges that belong to only one triangle. Without cracks, these are the ground's outline.
float MeasureOpenEdges(const TerrainWorld::Draws& draws) {
    // Keyed by the x and z of both ends, in the direction of travel. Neighbouring triangles that
    // wind the same way run along their shared edge in opposite directions, so its two entries
    // cancel out to 0. That takes exactly equal coordinates at both ends: one long edge beside two
    // short ones leaves all three open.
    std::map<std::array<float, 4>, int> edges;
    for (const TestGfxDevice::Draw& draw : draws) {
        const std::vector<uint16_t> corners = ToTriangles(draw.indices);
        for (size_t i = 0; i < corners.size(); ++i) {
            const Vector3f from = draw.world.TransformPoint(draw.GetPosition(corners[i]));
            // The next corner of the same triangle, from the last back to the first: corner 4
            // leads to 5, and 5 to 3.
            const Vector3f to = draw.world.TransformPoint(draw.GetPosition(corners[i / 3 * 3 + (i + 1) % 3]));
            ++edges[{from.x, from.z, to.x, to.z}];
            --edges[{to.x, to.z, from.x, from.z}];
        }
    }
    float length = 0;
    // An open edge has 1 in its own direction and -1 in the other. Dropping the negative counts
    // adds its length once.
    for (const auto& [edge, count] : edges)
        length += float(std::max(count, 0)) * std::hypot(edge[2] - edge[0], edge[3] - edge[1]);
    return length;
}

// Counts the meshes of the whole process, so tests compare it with a count from before.
size_t CountMeshes() { return FindObjectsOfClass(Mesh::kClassID).size(); }

/// Tells trees by their indices: the test prefab's mesh is one triangle, and a billboard two.
struct TreeCounts {
    // A draw of 60 indices is 10 billboards. For a mesh, 3 / 6 is 0, so it adds nothing to them.
    size_t meshes = 0, billboards = 0, billboardDraws = 0;

    explicit TreeCounts(const TerrainWorld::Draws& draws) {
        for (const TestGfxDevice::Draw& draw : draws) {
            meshes += draw.indices.size() == 3;
            billboards += draw.indices.size() / 6;
            billboardDraws += draw.indices.size() > 3;
        }
    }
};
} // namespace

TEST_F(TerrainDrawing, TakesItsSettingsFromScriptsAndGivesThemToItsCopies) {
    const Script::Ref<UlmarEngine::Material> paint =
        Wrap<UlmarEngine::Material>(Material::CreateMaterial(Shader::Find("Diffuse"), 0));
    const auto original =
        UlmarEngine::Terrain::CreateTerrainGameObject(Wrap<UlmarEngine::TerrainData>(&MakeData(PlanHills(1))))
            ->GetComponent<UlmarEngine::Terrain>();
    original->transform()->SetPosition({10, 30, 0});
    original->SetHeightmapPixelError(1);
    original->SetHeightmapMaximumLOD(2);
    // The numbers from 1 to 8 all differ, so two settings that were mixed up would show in the
    // comparison below. This one arrives as basemapDistance.
    original->SetSplatmapDistance(3);
    original->SetTreeDistance(4);
    original->SetTreeBillboardDistance(5);
    original->SetTreeCrossFadeLength(6);
    original->SetTreeMaximumFullLODCount(7);
    original->SetDetailObjectDistance(8);
    original->SetCastShadows(false);
    original->SetDrawTreesAndFoliage(false);
    original->SetCollectDetailPatches(false);
    original->SetMaterialTemplate(paint);
    // The copy becomes an active terrain of its own, and the loop checks both, so a setting that
    // was lost in copying fails there.
    UlmarEngine::Object::Instantiate(original->gameObject());
    EXPECT_THAT(GetTerrainManager()->GetActiveTerrains(), SizeIs(2));
    for (const TerrainInstance* terrain : GetTerrainManager()->GetActiveTerrains()) {
        const TerrainSettings& s = terrain->settings;
        EXPECT_THAT((std::array{s.heightmapPixelError, float(s.heightmapMaximumLOD), s.basemapDistance, s.treeDistance,
                                s.treeBillboardDistance, s.treeCrossFadeLength, float(s.treeMaximumFullLODCount),
                                s.detailObjectDistance}),
                    ElementsAre(1, 2, 3, 4, 5, 6, 7, 8));
        EXPECT_FALSE(s.castShadows || s.drawTreesAndFoliage || s.collectDetailPatches);
        EXPECT_EQ(s.materialTemplate.GetInstanceID(), paint->GetInstanceID());
    }
    const Script::Ref<UlmarEngine::Terrain> copy = UlmarEngine::Terrain::activeTerrain();
    EXPECT_NE(copy, original);
    EXPECT_EQ(copy->GetPosition(), UlmarEngine::Vector3(10, 30, 0));
    // The point is the terrain's own corner. The ground there is 10 high, and the 30 of the
    // terrain's position are not added.
    EXPECT_NEAR(copy->SampleHeight({10, 0, 0}), 10, 0.01f) << "relative to the terrain's position";
}

// ---- Ground

TEST_F(TerrainDrawing, EachEdgeMaskCoversThePatchOnce) {
    // One bit for each of the four edges, in all 16 combinations.
    for (int mask = 0; mask < 16; ++mask) {
        const std::vector<uint16_t> corners = ToTriangles(PatchIndexBufferCache::GetPatchIndices(mask));
        // A patch has 17 by 17 vertices, so its full grid is 16 * 16 * 2 = 512 triangles, which is
        // mask 15. Each edge whose bit is clear has 8 fewer, down to 480 for mask 0.
        EXPECT_EQ(corners.size() / 3, 480 + 8 * std::popcount(unsigned(mask)));
        int doubleArea = 0;
        for (size_t i = 0; i < corners.size(); i += 3) {
            // The row and, below, the column of a corner, relative to the triangle's first.
            // Corners 0, 1 and 17 give 1 * 1 - 0 * 0 = 1, twice the area of half a square.
            const auto a = [&](size_t k) { return corners[i + k] / 17 - corners[i] / 17; };
            const auto b = [&](size_t k) { return corners[i + k] % 17 - corners[i] % 17; };
            ASSERT_GT(b(1) * a(2) - a(1) * b(2), 0) << mask;
            doubleArea += b(1) * a(2) - a(1) * b(2);
        }
        // No triangle is flipped or empty, as checked above, so an overlap would make the sum too
        // large and a hole too small.
        EXPECT_EQ(doubleArea, 2 * 256) << mask;
    }
}

TEST_F(TerrainDrawing, NoCrackOpensWithinOrBetweenTerrainsFromAnywhere) {
    // Flat ground beside rough ground: without stitching, touching patches would differ by several levels.
    TerrainPlan flat = PlanHills(4);
    flat.height = [](float, float) { return 10.f; };
    TerrainInstance &west = AddTerrain(MakeData(flat), {-128, 0, 0}), &east = AddTerrain(MakeData(PlanHills(4)));
    flat.levels = 3; // with samples twice as far apart
    TerrainInstance& north = AddTerrain(MakeData(flat), {0, 0, 128});
    // The order is left, top, right, bottom. Each link is set on both terrains, as setting it on
    // one does not tell the other.
    west.SetNeighbors(nullptr, nullptr, &east, nullptr);
    east.SetNeighbors(&west, &north, nullptr, nullptr);
    north.SetNeighbors(nullptr, nullptr, nullptr, &east);
    Rand random(7);
    for (int view = 0; view < 12; ++view) {
        // The error and the camera's place vary, so that patches of many different levels meet.
        // The fixed seed repeats the same twelve views in each run.
        east.settings.heightmapPixelError = 0.5f + 4 * random.NextFraction();
        MoveCamera({128 * random.NextFraction() - 20, 21, 148 * random.NextFraction()});
        const Draws draws = Draw();
        EXPECT_GT(draws.size(), 12);
        // Three squares have 12 sides of 128, and each of the two seams hides 2 of them, which
        // leaves 8.
        EXPECT_EQ(MeasureOpenEdges(draws), 8 * 128) << view;
    }

    // The neighbour must forget a destroyed terrain, or it would go on stitching to freed memory.
    // The two squares that are left have 8 sides, less 2 at their seam.
    GetTerrainManager()->DestroyTerrain(&west);
    EXPECT_EQ(east.GetNeighbor(kLeftEdge), nullptr);
    EXPECT_EQ(MeasureOpenEdges(Draw()), 6 * 128);
}

TEST_F(TerrainDrawing, AnOrthographicCameraSeesTheSameGroundFromAnyHeight) {
    AddTerrain(MakeData(PlanHills()));
    // Lets the projection follow from the orthographic settings below instead of from a matrix set
    // by hand.
    camera->ResetProjectionMatrix();
    camera->SetOrthographic(true);
    camera->SetOrthographicSize(10);
    const auto drawFrom = [&](float height) {
        MoveCamera({64, height, 64});
        return Draw();
    };
    // Without perspective, distance doesn't change how large an error looks, so the height of the
    // camera must not change the levels either.
    const Draws near = drawFrom(50), far = drawFrom(500);
    // Two empty lists would be equal as well, and a single patch would say little about the choice
    // of levels.
    EXPECT_THAT(near, SizeIs(Gt(1)));
    constexpr auto kVertices = &TestGfxDevice::Draw::vertices;
    EXPECT_TRUE(std::ranges::equal(near, far, {}, kVertices, kVertices));
}

TEST_F(TerrainDrawing, HeightsThatAreNotMeasuredYetAreDrawnAtTheFinestLevel) {
    TerrainPlan plan = PlanWoods(0);
    plan.levels = 3;
    plan.height = [](float, float) { return 5.f; };
    TerrainData& data = MakeData(plan);
    TerrainInstance& terrain = AddTerrain(data);
    terrain.settings.editorRenderFlags = kTerrainHeightmap;
    const auto lift = [&](int16_t sample) {
        Heightmap& map = data.GetHeightmap();
        // Three levels make 8 patches of 16 steps along each side, and so 129 samples.
        map.SetHeights(3, map.GetScale(), std::vector(size_t(129 * 129), sample));
    };
    // Flat ground has no error at any level, so a single patch is enough.
    EXPECT_THAT(Draw(), SizeIs(1));
    EXPECT_TRUE(data.GetTreeDatabase().AddTree({{0.5f, 0, 0.5f}, 1, 1, {}, {}, 0}));

    // All samples go to the top, at 20. Until the errors are measured anew, the 8 by 8 finest
    // patches are drawn, already at the new height.
    lift(int16_t(Heightmap::kFullSample));
    terrain.OnTerrainChanged(TerrainChanged::kHeightmap);
    Draws draws = Draw();
    ASSERT_THAT(draws, SizeIs(64));
    EXPECT_EQ(draws[0].GetPosition(0).y, 20);

    // Measures the errors, so that the flat ground is one patch again, and puts the trees on the
    // new ground. Their heights are fractions of the terrain's, so 20 of 20 is 1.
    terrain.ApplyDelayedHeightmapModification();
    EXPECT_EQ(data.GetTreeDatabase().instances[0].position.y, 1);
    draws = Draw();
    ASSERT_THAT(draws, SizeIs(1));
    EXPECT_EQ(draws[0].GetPosition(0).y, 20);
}

TEST_F(TerrainDrawing, NormalsAgreeAcrossASeam) {
    TerrainPlan rising = PlanHills(0), falling = PlanHills(1); // of different resolutions
    // The two slopes meet in a ridge of height 16 at the seam: west climbs by 1/8 for each unit
    // and east falls by as much.
    rising.height = [](float x, float) { return x / 8; };
    falling.height = [](float x, float) { return 16 - x / 8; };
    TerrainInstance &west = AddTerrain(MakeData(rising), {-128, 0, 0}), &east = AddTerrain(MakeData(falling));
    const Draws alone = Draw();
    west.SetNeighbors(nullptr, nullptr, &east, nullptr);
    constexpr auto kVertices = &TestGfxDevice::Draw::vertices;
    EXPECT_FALSE(std::ranges::equal(Draw(), alone, {}, kVertices, kVertices)); // a mesh on the screen changes, too
    const auto slopeAt = [&](TerrainInstance& terrain, int x) {
        return terrain.GetTerrainData()
            ->GetHeightmap()
            .NormalAcrossNeighbours(x, 8, terrain.FindRenderers(*camera)->heightmap)
            .x;
    };
    // Column 16 is the last of west's 17. With both sides taken into account the slopes cancel
    // out, and the normal there points straight up.
    EXPECT_NEAR(slopeAt(west, 16), 0, 1e-4);
    EXPECT_GT(slopeAt(east, 0), 0.05f); // its neighbour is not set
}

TEST_F(TerrainDrawing, SplatWeightsAgreeAcrossASeam) {
    // Two terrains side by side share one ramp of weight, the second going on at 128 where the
    // first ends. The ramp ignores z, so texels of different rows can be compared.
    const auto weighFrom = [](float westBorder) {
        TerrainPlan plan = PlanHills(0);
        plan.splats = {{MakeTexture({}), 32, [=](float x, float) { return (westBorder + x) / 128; }},
                       {MakeTexture({})}};
        TerrainVector<uint8_t> weights;
        // The weights of a texel lie next to each other, one for each splat: index 1 is the second
        // splat in the first texel.
        MakeData(plan).GetSplatDatabase().GetAlphamapWeights(weights);
        return weights;
    };
    EXPECT_EQ(weighFrom(0).back(), weighFrom(128)[1]); // the second splat's weight, in the last texel and in the first
}

TEST_F(TerrainDrawing, FourSplatsTakeAPassAndFarPatchesTheBaseMap) {
    TerrainPlan plan = PlanHills();
    // Four splats fit into the first pass, and the fifth needs a second one.
    plan.splats.assign(5, {MakeTexture({}), 32});
    TerrainData& data = MakeData(plan);
    TerrainSettings& settings = AddTerrain(data).settings;
    // A high limit on the detail leaves one coarse patch, so the number of draws below is the
    // number of passes.
    settings.heightmapMaximumLOD = 9;
    EXPECT_THAT(Draw(), SizeIs(2));
    // Beyond this distance a patch is drawn once with the base map, whatever the number of splats.
    settings.basemapDistance = 1;
    EXPECT_THAT(Draw(), SizeIs(1));
    // With this flag alone the splats are drawn in spite of the distance, in two passes again.
    settings.editorRenderFlags = kTerrainHeightmap;
    EXPECT_THAT(Draw(), SizeIs(2));

    SplatMaterialSet set;
    const auto passes = set.GetPassMaterials(data, nullptr);
    // The second pass adds to what the first has drawn, so it has to come later in the queue.
    EXPECT_EQ(passes[1].Get()->GetActualRenderQueue(), passes[0].Get()->GetActualRenderQueue() + 1);
    // A tile of 32 fits 4 times into the 128 of the terrain.
    EXPECT_EQ(passes[1].Get()->GetTextureScale(FastPropertyName("_Splat0")), (Vector2f{4, 4}));
    // A template replaces the splat passes by a single material, even with five splats. The
    // default of _Gloss is 0, so the 3 can only come from the template.
    Material* plain = MakeMaterial(R"(Shader "Plain" { Properties { _Gloss ("", Float) = 0 } SubShader { Pass {} } })");
    plain->SetFloat(FastPropertyName("_Gloss"), 3);
    ASSERT_THAT(set.GetPassMaterials(data, plain), SizeIs(1));
    EXPECT_EQ(set.GetPassMaterials(data, plain)[0].Get()->GetFloat(FastPropertyName("_Gloss")), 3);
}

TEST_F(TerrainDrawing, MissingShadersOfTheGroundAreReportedOnce) {
    TerrainPlan plan = PlanHills(0);
    // Nine splats need three passes, of which the second and third share a shader. The passes are
    // still made without their shaders, and the report comes once instead of for each pass.
    plan.splats.assign(9, {MakeTexture({}), 32});
    TerrainData& data = MakeData(plan);
    for (const char* name : {"Nature/Terrain/Diffuse", "Hidden/TerrainEngine/Splatmap/Lightmap-AddPass"})
        DeleteSingleObject(Shader::Find(name));
    SplatMaterialSet set;
    EXPECT_THAT(set.GetPassMaterials(data, nullptr), SizeIs(3));
    EXPECT_THAT(TakeReports(), ElementsAre(HasSubstr("Unable to find shaders used for the terrain engine.")));
}

TEST_F(TerrainDrawing, ACamerasRenderersGoAfterAHundredUnusedFramesOrAMove) {
    TerrainInstance& terrain = AddTerrain(MakeData(PlanHills(0)));
    Camera& second = PhysicsWorld::Add<Camera>(PhysicsWorld::Place());
    Draw();
    // The second camera drew in the first frame and is unused from here on. Its renderers, which
    // are not shared with the other camera, outlast 100 such frames and go in the next.
    second.SetEnabled(false);
    for (int frame = 0; frame < 100; ++frame) Draw();
    EXPECT_THAT(terrain.FindRenderers(second), AllOf(NotNull(), Ne(terrain.FindRenderers(*camera))));
    Draw();
    EXPECT_EQ(terrain.FindRenderers(second), nullptr);

    // The ground's matrices hold the terrain's position, so the renderers must be made anew after
    // a move.
    terrain.GetGameObject()->GetTransform()->SetPosition({7, 0, 0});
    EXPECT_EQ(Draw().at(0).world.GetPosition().x, 7);
    // The mask 2 is layer 1 alone, and the terrain is not on it.
    camera->SetCullingMask(2);
    EXPECT_THAT(Draw(), IsEmpty());
}

// ---- Grass

TEST_F(TerrainDrawing, GrassIsTheSameWheneverItIsBuiltAndThinsOutEvenly) {
    DetailDatabase& details = MakeData(PlanMeadow(3.f / 16)).GetDetailDatabase(); // three on each of 64 samples
    details.UpdateIfDirty();
    const auto build = [&](int x, float density) {
        const Mesh* mesh = details.BuildPatchMesh(x, 1, kDetailBillboard, density);
        std::vector<Vector3f> vertices(mesh ? mesh->GetVertexCount() : 0);
        if (mesh) mesh->ExtractVertexArray(vertices.data());
        return vertices;
    };
    const std::vector<Vector3f> first = build(2, 1);
    // Three on each of 64 samples are 192, with 4 vertices each. The patch at x = 2 spans 64 to
    // 96, as a patch is 32 wide.
    EXPECT_THAT(first, SizeIs(4 * 192));
    EXPECT_THAT(first, Each(Field(&Vector3f::x, AllOf(Ge(64), Le(96)))));
    EXPECT_THAT(build(0, 0.5f), SizeIs(4 * 96));
    EXPECT_THAT(build(0, 0), IsEmpty());
    // Other patches were built in between. The same result means that the places don't depend on
    // the order in which patches are built, so grass doesn't jump when its mesh is made again.
    EXPECT_EQ(build(2, 1), first);
    // Nothing in this plan waves, and a patch without any vertices has no mesh at all.
    EXPECT_EQ(details.BuildPatchMesh(0, 0, kDetailWaving, 1), nullptr);

    // Index 4 is the patch at (0, 1), with four patches in a row. 255 on 64 samples would make
    // 16320 quads with 65280 vertices, so the limit cuts them off. At 0.9 the patch still has to
    // come close to it.
    std::ranges::fill(details.patches[4].numberOfObjects, 255);
    EXPECT_THAT(build(0, 1), SizeIs(DetailDatabase::kMaxPatchVertices));
    EXPECT_THAT(build(0, 0.9f), SizeIs(AllOf(Gt(49000), Le(DetailDatabase::kMaxPatchVertices))));
}

TEST_F(TerrainDrawing, GrassReadsItsPictureUpToTheMiddleOfTheOutermostTexels) {
    TerrainPlan plan = PlanMeadow(0.1f);
    plan.details.push_back({.texture = MakeTexture({255, 0, 0, 255}), .density = plan.details[0].density});
    DetailDatabase& details = MakeData(plan).GetDetailDatabase();
    details.UpdateIfDirty();
    const Mesh* mesh = details.BuildPatchMesh(0, 0, kDetailBillboard, 1);
    std::vector<Vector2f> coords(mesh->GetVertexCount());
    mesh->ExtractUvArray(0, coords.data());
    std::set<float> columns, rows; // in texels
    for (const Vector2f& uv : coords) {
        columns.insert(uv.x * float(details.GetAtlas()->GetDataWidth()));
        rows.insert(uv.y * float(details.GetAtlas()->GetDataHeight()));
    }
    // Two pictures of 4 texels lie side by side. Each is read from half a texel inside its border,
    // so that filtering doesn't mix in its neighbour's colour.
    EXPECT_THAT(columns, ElementsAre(0.5f, 3.5f, 4.5f, 7.5f));
    EXPECT_THAT(rows, ElementsAre(0.5f, 3.5f));
}

TEST_F(TerrainDrawing, AMeshInTheMeadowKeepsItsPlaceInItsPicture) {
    GameObject* pebble = MakeTreePrefab();
    // All corners point at one texel of the picture: with 4 texels to a side, 0.375 is 1.5 and
    // 0.125 is 0.5. Packing the picture into the atlas must not shift that.
    pebble->FindComponent<MeshFilter>()->GetMeshPPtr()->SetUv(0, std::vector<Vector2f>(3, {0.375f, 0.125f}));
    pebble->FindComponent<MeshRenderer>()->GetMaterial(0)->SetTexture(FastPropertyName("_MainTex"), MakeTexture({}));
    TerrainPlan plan = PlanMeadow(0.1f);
    plan.details[0] = {.look = TerrainPlan::Detail::kStill, .prefab = pebble, .density = plan.details[0].density};
    DetailDatabase& details = MakeData(plan).GetDetailDatabase();
    details.UpdateIfDirty();
    const Mesh* mesh = details.BuildPatchMesh(0, 0, kDetailVertexLit, 1);
    std::vector<Vector2f> coords(mesh->GetVertexCount());
    mesh->ExtractUvArray(0, coords.data());
    EXPECT_EQ(coords[0] * float(details.GetAtlas()->GetDataWidth()), (Vector2f{1.5f, 0.5f})); // a texel's middle
}

TEST_F(TerrainDrawing, GrassPatchesLiveWhileTheyAreInRange) {
    TerrainInstance& terrain = AddVegetation(PlanMeadow(0.2f));
    terrain.settings.detailObjectDistance = 20;
    const size_t meshesBefore = CountMeshes();
    EXPECT_THAT(Draw(), SizeIs(1));
    // Meshes are made for the patches in range only, 9 of the 16 here.
    EXPECT_EQ(CountMeshes() - meshesBefore, 9);
    MoveCamera({1000, 25, 1000});
    EXPECT_THAT(Draw(), IsEmpty());
    EXPECT_EQ(CountMeshes() - meshesBefore, 1);
    // Without collection, patches are built however far away they are: all 4 by 4 of them.
    terrain.settings.collectDetailPatches = false;
    Draw();
    EXPECT_EQ(CountMeshes() - meshesBefore, 16);

    // Only the mesh of the changed patch is dropped, which leaves 15.
    terrain.GetTerrainData()->GetDetailDatabase().patches[3].isDirty = true;
    terrain.OnTerrainChanged(TerrainChanged::kRemoveDirtyDetailsImmediately);
    terrain.SetDetailObjectDensity(1.7f); // clamped to 1, its present value
    EXPECT_EQ(CountMeshes() - meshesBefore, 15);
    // A density that really changes concerns every patch, so all meshes go until the next draw.
    terrain.SetDetailObjectDensity(0.5f);
    EXPECT_EQ(CountMeshes(), meshesBefore);
}

// ---- Trees

TEST_F(TerrainDrawing, EachTreeInRangeIsAMeshOrABillboard) {
    TerrainInstance& terrain = AddVegetation(PlanWoods(3000));
    // Tree positions are fractions of the terrain's 128 units. The distance is measured on the
    // ground from the corner at the origin, without the height.
    const auto countWithin = [&](float distance) {
        return size_t(std::ranges::count_if(terrain.GetTerrainData()->GetTreeDatabase().instances, [&](auto& tree) {
            return std::hypot(tree.position.x, tree.position.z) * 128 < distance;
        }));
    };
    Draw(); // paints the imposters too
    const TreeCounts drawn(Draw());
    // Together with the next line this shows that no tree is drawn twice or left out.
    EXPECT_EQ(drawn.meshes, countWithin(55));
    EXPECT_EQ(drawn.meshes + drawn.billboards, 3000);
    // Billboards are drawn in groups, so thousands of trees take only a handful of draws.
    EXPECT_THAT(drawn.billboardDraws, AllOf(Gt(2), Lt(10)));

    // The far corner is beyond the range of meshes and adds a billboard, while the tree at the
    // origin adds a mesh.
    terrain.AddTreeInstance({{1, 0, 1}, 1, 1, {}, {}, 0});
    terrain.AddTreeInstance({{0, 0, 0}, 1, 1, {}, {}, 0});
    const TreeCounts more(Draw());
    EXPECT_EQ(more.meshes, drawn.meshes + 1);
    EXPECT_EQ(more.billboards, drawn.billboards + 1);
    // The radius is a fraction too: 0.5 is 64 units, which takes in all trees within the 55 where
    // meshes are drawn.
    terrain.RemoveTrees({0, 0}, 0.5f, -1);
    EXPECT_EQ(TreeCounts(Draw()).meshes, 0);

    // Imposters are painted into a render texture. Without one, the trees up to the billboard
    // distance are meshes and those beyond are not drawn.
    gGraphicsCaps.hasRenderToTexture = false;
    terrain.settings.treeBillboardDistance = 80;
    const TreeCounts withoutImposters(Draw());
    EXPECT_EQ(withoutImposters.meshes, countWithin(80));
    EXPECT_EQ(withoutImposters.billboards, 0);
}

TEST_F(TerrainDrawing, AFarLeafIsDrawnBackToFrontAndAHugeOneInSeveralMeshes) {
    TerrainInstance& terrain = AddVegetation(PlanWoods(400));
    Draw();
    for (const float side : {-1.f, 1.f}) {
        MoveCamera({500 * side, 25, 64});
        const TestGfxDevice::Draw leaf = Draw().at(0);
        std::vector<float> nearness;
        // The sign turns x into a value that grows towards the camera on either side. Sorted
        // upwards, it means that the farthest come first, as blending needs.
        for (uint16_t index : leaf.indices) nearness.push_back(leaf.GetPosition(index).x * side);
        EXPECT_THAT(nearness, SizeIs(6 * 400));
        EXPECT_TRUE(std::ranges::is_sorted(nearness));
    }

    TreeDatabase& trees = terrain.GetTerrainData()->GetTreeDatabase();
    // The copy is needed because assign overwrites the very element it would otherwise read from.
    trees.instances.assign(17000, TreeInstance(trees.instances[0]));
    terrain.OnTerrainChanged(TerrainChanged::kTreeInstances);
    const TreeCounts heap(Draw());
    EXPECT_EQ(heap.billboards, 17000);
    // 17000 billboards have 68000 vertices, more than the 65536 that 16-bit indices can reach.
    EXPECT_EQ(heap.billboardDraws, 2);
}

TEST_F(TerrainDrawing, AMeshTreeFlattensOverTheCrossFade) {
    const Forest forest = {MakeData(PlanWoods(1)).GetTreeDatabase(), {}, {128, 20, 128}};
    MeshTrees trees;
    trees.CreateTreeRenderers(forest);
    // The fade starts at 50 and is 10 long. Halfway, at 55, the tree has lost half of 0.96, which
    // leaves 0.52, and at 60 it is almost flat at 0.04.
    for (const auto& [distance, squash] : {std::pair(50.f, 1.f), {55.f, 0.52f}, {60.f, 0.04f}}) {
        // The distance is kept squared.
        forest.GetTree(0).temporaryDistance = distance * distance;
        trees.SetupTreeRenderer(forest, 0, {50, 10, {0, 0, 1}, 0.1f, 0, 3, 0});
        DynamicArray<SceneNode> nodes;
        DynamicArray<AABB> bounds;
        trees.Collect(0, nodes, bounds);
        const BaseRenderer& renderer = *nodes[0].renderer;
        EXPECT_FLOAT_EQ(*renderer.customProperties->GetFloat(FastPropertyName("_SquashAmount")), squash);
        // Only a tree that has not begun to flatten casts a shadow.
        EXPECT_EQ(renderer.castShadows, squash == 1);
        EXPECT_EQ(renderer.lightmapIndex, 254);
        EXPECT_EQ(nodes[0].layer, 3);
    }
}

TEST_F(TerrainDrawing, ImpostersArePaintedWhenTheViewTurnsAndOnceMoreWhenItRests) {
    TreeImposterRenderer imposters(MakeData(PlanWoods(0)).GetTreeDatabase());
    const auto paints = [&](float yaw) {
        TransformOf(*camera).SetRotation(TurnAbout({0, 1, 0}, yaw));
        imposters.Update(*camera);
        // Takes the draws away as it looks at them, so each call tells only of its own update.
        return !std::exchange(device.draws, {}).empty();
    };
    EXPECT_TRUE(paints(0));
    // A turn of 0.05 degrees is too small to show, so the old picture serves on; the turn to 0.2
    // is not.
    EXPECT_FALSE(paints(-0.05f));
    EXPECT_TRUE(paints(0.2f));
    // Mipmaps wait until the view has rested for 16 frames. The frame after these paints a last
    // time with them, and then nothing more is painted until the view turns.
    for (int frame = 0; frame < 16; ++frame) EXPECT_FALSE(paints(0.2f));
    EXPECT_FALSE(imposters.GetTexture()->HasMipMap());
    EXPECT_TRUE(paints(0.2f));
    EXPECT_TRUE(imposters.GetTexture()->HasMipMap());
    EXPECT_FALSE(paints(0.2f));
    EXPECT_EQ(imposters.GetTexture()->GetDataWidth(), 128);
}

TEST_F(TerrainDrawing, ACameraThatTurnsAwayFromAForestPaintsNoImposters) {
    TerrainSettings& settings = AddVegetation(PlanWoods(10)).settings;
    // With both at 0, the trees are billboards from the start, so the draws depend on imposters.
    settings.treeBillboardDistance = settings.treeCrossFadeLength = 0;
    EXPECT_THAT(Draw(), Not(IsEmpty()));
    // A turn this large would call for new imposters, but with no tree in view even the painting
    // is left out.
    TransformOf(*camera).SetRotation(TurnAbout({1, 0, 0}, -90));
    EXPECT_THAT(Draw(), IsEmpty());
}

TEST_F(TerrainDrawing, WindBendsTrees) {
    WindZone zone = {.gameObject = &PhysicsWorld::Place(), .mainStrength = 2}; // along +z
    GetWindZones().Add(zone.node);

    const Forest forest = {MakeData(PlanWoods(1)).GetTreeDatabase(), {}, {128, 20, 128}};
    MeshTrees trees;
    trees.CreateTreeRenderers(forest);
    trees.SetupTreeRenderer(forest, 0, {50, 10, {0, 0, 1}, 0.1f, 0, 0, -1});
    DynamicArray<SceneNode> nodes;
    DynamicArray<AABB> bounds;
    trees.Collect(0, nodes, bounds);
    // A matrix of 4 by 4, stored column by column: element 6 is the third of the second column.
    // The wind along +z leans the tree's upright axis by 14 degrees that way.
    const float* bend = nodes[0].renderer->customProperties->Find(FastPropertyName("_TerrainEngineBendTree"), 4, 4);
    EXPECT_NEAR(bend[6], std::sin(14 * 3.14159f / 180), 1e-4); // z of the tree's y axis

    // A tree that is a game object gets the wind in its own space, and loses its other properties.
    GameObject& object = *MakeTreePrefab();
    object.GetTransform()->SetRotation(TurnAbout({0, 1, 0}, 90));
    object.AddComponent<Tree>();
    object.SetActive(true);
    PropertyBlock& block = object.FindComponent<MeshRenderer>()->GetOrCreateCustomProperties();
    // Stands for a property that something else has set. Only one is left after the draw, and that
    // is the wind.
    block.AddFloat(FastPropertyName("_Other"), 1);
    Draw();
    ASSERT_THAT(block.GetView().properties, SizeIs(1));
    // The object is turned by 90 degrees about y, so the world's +z is its own -x, and the
    // strength of 2 becomes -2 there.
    EXPECT_NEAR(block.GetVector(FastPropertyName("_Wind"))[0], -2, 1e-4);
}
