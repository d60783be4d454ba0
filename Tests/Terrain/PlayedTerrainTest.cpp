// Terrains that are packed, loaded and drawn by the real player, and changed by scripts.
#include "Packer/Authoring.h"
#include "Packer/Terrain/TerrainPlan.h"
#include "ScriptApi/Graphics/Camera.h"
#include "ScriptApi/Graphics/Light.h"
#include "ScriptApi/Graphics/Mesh.h"
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Physics/Physics.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Time.h"
#include "ScriptApi/Terrain/Terrain.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/PackedGame.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>
#include <numeric>
#include <thread>

using namespace UlmarEngine;
using testing::ElementsAre;

namespace {
// Width and height of the screen in pixels. The fixed sample points in the tests, such as (20,
// 40), were chosen for this size and for the camera of MakeGroundFor, so changing either means
// choosing new points.
constexpr int kSize = 128;
constexpr int kVertexLit = 0, kForward = 1, kDeferred = 2;
constexpr int kSpot = 0, kSun = 1, kPoint = 2;  // a light's m_Type
constexpr int kAutoLight = 0, kVertexLight = 2; // a light's m_RenderMode
const Color kBlue(0, 0, 1), kYellow(1, 1, 0);

/// Runs a test's action between a camera's cull and its drawing, or when a terrain's asset changes.
class Meddler : public ScriptBehaviour {
public:
    static void Describe(Description<Meddler>& type) {
        type.Class<ScriptBehaviour>("Meddler");
        type.Method("OnPreRender", &Meddler::OnPreRender);
        type.Method("OnTerrainChanged", &Meddler::OnTerrainChanged);
    }
    std::function<void()> action;
    std::vector<int> changes;

private:
    void OnPreRender() {
        // The action is taken out before it runs, so it runs once even if it changes a terrain and
        // so lands here again. The taken copy also lives until the call ends, whatever the action
        // does to this component.
        if (action) std::exchange(action, nullptr)();
    }
    void OnTerrainChanged(TerrainChangedFlags flags) {
        // Noted before the action runs, so that a change caused by the action itself comes later
        // in the list.
        changes.push_back(int(flags));
        OnPreRender();
    }
};

// Every texel has the same colour (i = 3 writes the texel at 1, 1), so neither filtering nor
// tiling can alter what a test reads from the screen.
Ref<Texture2D> MakePlain(const Color& color) {
    const Ref<Texture2D> texture = New<Texture2D>(2, 2, UlmarEngine::TextureFormat::RGBA32, true);
    for (int i = 0; i < 4; ++i) texture->SetPixel(i % 2, i / 2, color);
    texture->Apply();
    return texture;
}

/// A lopsided blue pyramid, so that a mirrored or turned image shows.
PackedObject MakeTreePrefab(float scale = 1) {
    const Ref<Mesh> mesh = New<Mesh>();
    // Three uneven corners at the base and a tip 10 high that is off centre. The triangles below
    // all share the tip, vertex 3, so the pyramid has no floor.
    Array<Vector3> vertices = {{-3, 0, -2}, {1, 0, -3}, {2, 0, 3}, {2, 10, 0}};
    for (Vector3& vertex : vertices) vertex = vertex * scale;
    mesh->SetVertices(vertices);
    mesh->SetTriangles({0, 3, 1, 1, 3, 2, 2, 3, 0});
    mesh->RecalculateNormals();
    const Ref<Material> material = New<Material>(Shader::Find("Nature/Soft Occlusion"));
    // The ground and grass of MakeGroundFor have no blue, so the tests measure the tree by the
    // blue channel alone.
    material->SetColor(kBlue);
    const Ref<Transform> prefab = MakePrefab("Tree");
    AddComponent(prefab, "MeshFilter", {{"m_Mesh", mesh}});
    AddComponent(prefab, "MeshRenderer", {{"m_Materials", {material}}});
    return prefab;
}

/// Level ground at y = 2: red in the west, and green, from a fifth splat, in the east. A tree stands in the middle,
/// and yellow grass grows in the north. The camera looks down on it all.
void MakeGroundFor(int renderingPath, const Ref<Transform>& scene) {
    const TerrainPlan::Field nowhere = [](float, float) { return 0.f; };
    TerrainPlan plan;
    plan.levels = 2;
    plan.height = [](float, float) { return 2.f; };
    plan.alphamapResolution = plan.baseMapResolution = 16;
    // Splats 0, 2 and 3 keep this white texture with a weight of zero. If one of them were drawn
    // by mistake, the ground would be bright in all channels and HueAt would no longer return a
    // lone "r" or "g".
    plan.splats.assign(5, {MakePlain(Color::white()), 16, nowhere});
    // The two conditions are exact opposites and convert to 1 or 0, so at each point just one
    // splat has weight: x = 63.9 is purely red, x = 64 purely green.
    plan.splats[1] = {MakePlain(Color::red()), 16, [](float x, float) { return x < 64; }};
    plan.splats[4] = {MakePlain(Color::green()), 16, [](float x, float) { return x >= 64; }};
    plan.details = {{.texture = MakePlain(kYellow), .density = [](float, float z) { return z > 96; }}};
    plan.treeKinds = {{MakeTreePrefab()}};
    // Scaled by 1.5, the pyramid of height 10 rises 15 above the ground at y = 2, so its tip is at
    // y = 17. Tests that aim at the tree rely on this.
    plan.trees = {{0, 64, 64, 1.5f, 1.5f, Color(1, 1, 1, 0)}}; // a tint's alpha hides no tree
    // The camera hangs 108 above the ground, so the grass distance is set far beyond that to keep
    // the grass in the picture.
    PlaceTerrain(scene, "Ground", {}, MakeTerrainData("Ground", plan), {{"m_DetailObjectDistance", 900}});

    SetFields(GetManager("RenderSettings"), {{"m_AmbientLight", Color(0.6f, 0.6f, 0.6f)}});
    // The order of creation matters: the ground is child 0 of the scene and the sun child 1, and
    // MakeBakedGround and several tests fetch them by these numbers.
    const Ref<Transform> sun = Place(scene, "Sun"), eye = Place(scene, "Eye", {64, 110, 50});
    sun->SetLocalRotation(Quaternion::Euler(40, 70, 0));
    AddComponent(sun, "Light", {{"m_Type", 1}, {"m_Intensity", 0.2}});
    eye->SetLocalRotation(Quaternion::Euler(82, 0, 0));
    AddComponent(eye, "Camera",
                 {{"m_ClearFlags", 2}, {"m_BackGroundColor", Color::black()}, {"m_RenderingPath", renderingPath}});
}

// Has the signature that a LevelSource needs, with the scene as its only parameter.
void MakeGround(const Ref<Transform>& scene) { MakeGroundFor(kForward, scene); }

/// The ground of MakeGroundFor, with a lightmap of one colour.
void MakeBakedGround(int renderingPath, const Color& light, const Ref<Transform>& scene) {
    MakeGroundFor(renderingPath, scene);
    // The lightmap stores half of the wanted light because it is doubled when drawn: 0.8 is stored
    // as 0.4 and shows on ground of full red as 0.8 * 255 = 204.
    const FieldValue lightmap = {MakePlain(light * 0.5f), /* indirect */ PackedObject()};
    SetFields(GetManager("LightmapSettings"), {{"m_Lightmaps", std::vector(1, lightmap)}, {"m_LightmapsMode", 0}});
    // Index 0 is the only entry in this level's list. When the level is added to another one the
    // index moves up, which a test below checks.
    SetFields(scene->GetChild(0)->GetComponent<Terrain>(), {{"m_LightmapIndex", 0}});
    // Marks the sun's light as already held in the lightmap, so that the ground is not lit by it a
    // second time.
    SetFields(scene->GetChild(1)->GetComponent<Light>(), {{"m_ActuallyLightmapped", true}});
}

/// Shadows the grass.
void PlaceBoard(const Ref<Transform>& scene) {
    // The unit cube is stretched to x = 44 to 84 and z = 80 to 140, at a height of 17. It thus
    // hangs over part of the grass, which begins at z = 96, and below the lamp that a shadow test
    // puts at y = 22.
    const Ref<Transform> board = Place(scene, "Board", {64, 17, 110});
    board->SetLocalScale({40, 0.1f, 60});
    AddComponent(board, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}});
    AddComponent(board, "MeshRenderer", {{"m_Materials", {New<Material>(Shader::Find("Diffuse"))}}});
}

struct TerrainGame : PackedGame {
    explicit TerrainGame(int api = 3, LevelSource first = {"First", MakeGround},
                         LevelSource second = {"Second", MakeGround})
        : PackedGame({first, second}, {api, kSize, kSize, RegisterTypes<Meddler>}) {
        // Frames have been drawn by the time the constructor returns, so a test may read the
        // screen at once.
        RunFrames(2);
    }

    static Ref<GameObject> Eye() { return GameObject::Find("Eye"); }

    /// The colour channels that are bright in a pixel, such as "r" or "rg".
    std::string HueAt(int x, int y) {
        std::string hue;
        // Red is in the lowest byte, then green, then blue. A pixel whose red and green are 200
        // and whose blue is 0 gives "rg", which stands for yellow; one that is dark in all three
        // gives an empty string.
        for (int channel = 0; channel < 3; ++channel)
            if ((GetPixel(x, y) >> 8 * channel & 0xFF) > 64) hue += "rgb"[channel];
        return hue;
    }

    // Samples the west, the east and a row across the grass in the north; rows count upwards from
    // the bottom of the screen. Ground may show between the blades, so just over half of the row
    // has to be yellow.
    void ExpectGroundAndGrass() {
        EXPECT_EQ(HueAt(20, 40), "r");
        EXPECT_EQ(HueAt(108, 40), "g");
        int yellow = 0;
        for (int x = 0; x < kSize; ++x) yellow += HueAt(x, 110) == "rg";
        EXPECT_GT(yellow, kSize / 2);
    }

    /// The blue of each pixel.
    std::vector<int> SeeTree() {
        // Draws a frame first, so that whatever the test has just changed is in the picture.
        RunFrames();
        std::vector<int> blue;
        for (uint32_t pixel : GetScreen().GetPixels()) blue.push_back(pixel >> 16 & 0xFF);
        return blue;
    }
};
} // namespace

TEST(PlayedTerrain, ShowsItsSplatsNearAndFarAndIsSolid) {
    for (int api : {2, 3}) {
        SCOPED_TRACE(api);
        TerrainGame game(api);
        game.ExpectGroundAndGrass();
        const int nearRed = game.GetPixel(20, 40) & 0xFF;
        // The ground is more than 100 away from the camera, so a distance of 1 makes all of it use
        // the base map. Its red may differ from the near look by no more than 3 steps of 255.
        Terrain::activeTerrain()->SetBasemapDistance(1);
        game.RunFrames();
        game.ExpectGroundAndGrass();
        EXPECT_NEAR(game.GetPixel(20, 40) & 0xFF, nearRed, 3);

        // Looking straight down leaves the view without a horizontal direction, a case of its own
        // for grass. The camera moves north too, so that the same sample points still hit red,
        // green and grass.
        game.Eye()->transform()->SetLocalPosition({64, 110, 62});
        game.Eye()->transform()->SetLocalRotation(Quaternion::Euler(90, 0, 0));
        game.RunFrames();
        game.ExpectGroundAndGrass();

        RaycastHit hit;
        // The ray starts at y = 12 and the ground is at y = 2, hence the distance of 10. The mask
        // of -1 has all bits set and so leaves out no layer.
        ASSERT_TRUE(Physics::Raycast({10, 12, 10}, {0, -1, 0}, hit, 100, -1));
        EXPECT_NEAR(hit.distance(), 10, 1e-3);
    }
}

TEST(PlayedTerrain, LooksAlikeOnAllRenderingPaths) {
    std::vector<uint32_t> forward;
    // The forward path must come first, as its picture is the reference for the others. In its own
    // round it is compared with itself.
    for (int path : {kForward, kVertexLit, kDeferred}) {
        SCOPED_TRACE(path);
        TerrainGame game(3, {"First", [=](auto& scene) { MakeGroundFor(path, scene); }});
        const std::vector<uint32_t> pixels = game.GetScreen().GetPixels();
        if (path == kForward) forward = pixels;
        // Counts channels, not pixels: of 128 * 128 * 3 = 49152 values, fewer than 20 may be off
        // by more than 12.
        int different = 0;
        for (size_t i = 0; i < pixels.size(); ++i)
            for (int shift : {0, 8, 16})
                different += std::abs(int(pixels[i] >> shift & 0xFF) - int(forward[i] >> shift & 0xFF)) > 12;
        EXPECT_LT(different, 20);
    }
}

TEST(PlayedTerrain, GroundAndGrassTakeTheirLightmapOnAllRenderingPaths) {
    std::vector<int> grass;
    for (const auto& [api, path] : {std::pair(2, kForward), {3, kForward}, {3, kVertexLit}, {3, kDeferred}}) {
        SCOPED_TRACE(path);
        TerrainGame game(api, {"First", [&](auto& scene) {
                                   MakeBakedGround(path, Color(0.8f, 0, 0), scene);
                                   // The vertex-lit path adds no live sun to a lightmap.
                                   SetFields(scene->GetChild(1)->template GetComponent<Light>(),
                                             {{"m_ActuallyLightmapped", path != kVertexLit}});
                               }});
        EXPECT_NEAR(game.GetPixel(20, 40) & 0xFF, 0.8 * 255, 3);
        // Green ground under purely red light reflects nothing, so no channel is bright. Yellow
        // grass keeps its red, which is why it can be counted against this black ground.
        EXPECT_EQ(game.HueAt(108, 40), "");
        int redGrass = 0; // on green ground, which stays black
        for (int x = kSize / 2; x < kSize; ++x) redGrass += game.HueAt(x, 110) == "r";
        EXPECT_GT(redGrass, kSize / 4);
        grass.push_back(game.GetPixel(20, 110) & 0xFF);
    }
    // No tolerance here: the red of this one grass pixel has to be identical in all four rounds.
    EXPECT_THAT(grass, testing::Each(grass[0]));
}

TEST(PlayedTerrain, ALampBrightensGrassAndTreesOnAllRenderingPaths) {
    for (const auto& [path, mode] : {std::pair(kForward, kAutoLight), {kForward, kVertexLight}, {kVertexLit, 0}}) {
        SCOPED_TRACE(path);
        SCOPED_TRACE(mode);
        TerrainGame game(3, {"First", [&](auto& scene) {
                                 MakeGroundFor(path, scene);
                                 // The lamp hangs between the tree at z = 64 and the grass beyond
                                 // z = 96, and its range of 90 reaches both.
                                 AddComponent(
                                     Place(scene, "Lamp", {70, 25, 85}), "Light",
                                     {{"m_Type", kPoint}, {"m_Range", 90}, {"m_Intensity", 2}, {"m_RenderMode", mode}});
                             }});
        const auto measure = [&] {
            game.RunFrames();
            int grass = 0, tree = 0; // the red of grass on green ground, and all blue
            for (int x = kSize / 2; x < kSize; ++x) grass += game.GetPixel(x, 110) & 0xFF;
            for (uint32_t pixel : game.GetScreen().GetPixels()) tree += pixel >> 16 & 0xFF;
            return std::pair(grass, tree);
        };
        const auto [litGrass, litTree] = measure();
        // Both measurements come from the same game with the lamp as the only thing switched, so
        // the gain of a tenth must come from the lamp.
        GameObject::Find("Lamp")->SetActive(false);
        const auto [grass, tree] = measure();
        EXPECT_GT(litGrass, 1.1 * grass);
        EXPECT_GT(litTree, 1.1 * tree);
    }
}

TEST(PlayedTerrain, OnTheDeferredPathEveryLampLightsTheGround) {
    TerrainGame game(
        3, {"First", [](auto& scene) {
                MakeGroundFor(kDeferred, scene);
                const Ref<Transform> lamps = Place(scene, "Lamps");
                // Six lamps, at x = 14, 34 and so on to 114, three over red ground and three over
                // green. Each is 6 above the ground with a range of 10, so it lights a circle of
                // radius 8. With 20 between lamps the circles never meet, and no lamp can hide the
                // failure of its neighbour.
                for (float x = 14; x < 128; x += 20)
                    AddComponent(Place(lamps, "Lamp", {x, 8, 30}), "Light", {{"m_Type", kPoint}, {"m_Range", 10}});
            }});
    const auto measure = [&] {
        game.RunFrames();
        std::vector<int> light; // below each lamp, on red and on green ground
        // These steps must match those that placed the lamps. The camera turns each spot into a
        // pixel, so the test needs no fixed screen positions.
        for (float x = 14; x < 128; x += 20) {
            const Vector3 at = game.Eye()->GetComponent<Camera>()->WorldToScreenPoint({x, 2, 30});
            const uint32_t pixel = game.GetPixel(int(at.x), int(at.y));
            // Red ground answers in the red channel and green ground in the green one; the larger
            // value serves both halves.
            light.push_back(std::max(pixel & 0xFF, pixel >> 8 & 0xFF));
        }
        return light;
    };
    const std::vector<int> lit = measure();
    GameObject::Find("Lamps")->SetActive(false);
    const std::vector<int> unlit = measure();
    for (size_t i = 0; i < lit.size(); ++i) EXPECT_GT(lit[i], unlit[i] + 20) << i;
}

TEST(PlayedTerrain, GrassStaysDarkInTheShadowOfALampOrSun) {
    for (const auto& [api, type] : {std::pair(2, kSpot), {3, kSpot}, {3, kPoint}, {2, kSun}, {3, kSun}}) {
        SCOPED_TRACE(api);
        SCOPED_TRACE(type);
        TerrainGame game(api, {"First", [&](auto& scene) {
                                   // A live sun lights lightmapped grass in a pass of its own, as a lamp does.
                                   if (type == kSun)
                                       MakeBakedGround(kForward, Color(0.2f, 0.2f, 0.2f), scene);
                                   else
                                       MakeGround(scene);
                                   const Ref<Transform> lamp = Place(scene, "Lamp", {64, 22, 110});
                                   // The sun shines towards positive x and falls 15, from board to
                                   // ground, over a run of 15 / tan(22.6) = 36. The board's shadow
                                   // therefore covers x = 80 to 120, with the eye at x = 100 in
                                   // its middle. The other lamps point straight down.
                                   lamp->SetLocalRotation(type == kSun ? Quaternion::Euler(22.6f, 90, 0)
                                                                       : Quaternion::Euler(90, 0, 0));
                                   AddComponent(lamp, "Light",
                                                {{"m_Type", type},
                                                 {"m_SpotAngle", 140},
                                                 {"m_Range", 90},
                                                 {"m_Intensity", 4},
                                                 {"m_Shadows.m_Type", 1}});
                                   PlaceBoard(scene);
                               }});
        // At x = 100 the eye is beyond the board's edge at x = 84, so it looks down past the board
        // on to shadowed grass.
        game.Eye()->transform()->SetLocalPosition({100, 25, 114}); // shadows are drawn only nearby
        const auto measure = [&] {
            game.RunFrames();
            int grass = 0; // the red of grass on green ground
            for (uint32_t pixel : game.GetScreen().GetPixels()) grass += pixel & 0xFF;
            return grass;
        };
        // Each step takes away one thing, first the board and then the lamp, so the order must
        // stay. If the unlit grass sums to 1000, the lit grass must exceed 1100 and the shadowed
        // grass must stay below 1050.
        const int shadowed = measure();
        GameObject::Find("Board")->SetActive(false);
        const int lit = measure();
        GameObject::Find("Lamp")->SetActive(false);
        const int unlit = measure();
        EXPECT_GT(lit, 1.1 * unlit);
        EXPECT_LT(shadowed, 1.05 * unlit);
    }
}

TEST(PlayedTerrain, OnTheDeferredPathABakedSunsShadowsSkipGrassAsTheyDoItsGround) {
    TerrainGame game(3, {"First", [](const Ref<Transform>& scene) {
                             MakeBakedGround(kDeferred, Color(0.8f, 0.8f, 0.8f), scene);
                             const Ref<Transform> sun = scene->GetChild(1);
                             sun->SetLocalRotation(Quaternion::Euler(22.6f, 90, 0));
                             SetFields(sun->GetComponent<Light>(), {{"m_Intensity", 1}, {"m_Shadows.m_Type", 1}});
                             PlaceBoard(scene);
                         }});
    game.Eye()->transform()->SetLocalPosition({100, 25, 114}); // shadows are drawn only nearby
    // A time step of zero keeps the wind still. Otherwise the waving grass would differ between
    // the two pictures, which are compared for exact equality.
    game.RunFrames(1, 0);
    const std::vector<uint32_t> below = game.GetScreen().GetPixels();
    GameObject::Find("Board")->SetActive(false);
    game.RunFrames(1, 0);
    EXPECT_TRUE(game.GetScreen().GetPixels() == below);
}

TEST(PlayedTerrain, KeepsItsLightmapInAnAddedLevelAndReportsABadIndexOnce) {
    TerrainGame game(3, {"First", [](auto& scene) { MakeBakedGround(kForward, Color::red(), scene); }},
                     {"Second", [](auto& scene) { MakeBakedGround(kForward, Color::green(), scene); }});
    // Both terrains lie in the same place, so the first is switched off to leave just the added
    // one in the picture.
    Terrain::activeTerrain()->SetEnabled(false);
    game.LoadLevel("Second", true);
    game.RunFrames();
    const Ref<Terrain> added = Terrain::activeTerrain();
    // The added level's own index 0 became 1, as the first level's lightmap already holds place 0.
    // With the wrong lightmap, the red one, the two hues below would be "r" and an empty string.
    EXPECT_EQ(added->lightmapIndex(), 1);
    EXPECT_EQ(game.HueAt(20, 40), "");
    EXPECT_EQ(game.HueAt(108, 40), "g");

    // The list has just two lightmaps. The bad index is kept as set, the terrain is drawn without
    // a lightmap, and neither the Flush nor the second frame may add another report.
    added->SetLightmapIndex(1000);
    game.RunFrames();
    added->Flush();
    game.RunFrames();
    EXPECT_EQ(added->lightmapIndex(), 1000);
    EXPECT_THAT(TakeReports(), ElementsAre(testing::HasSubstr("Lightmap index")));
    game.ExpectGroundAndGrass();
}

TEST(PlayedTerrain, LoadsAShaderOnlyOnceSomeGrassNeedsIt) {
    const auto makeMarsh = [](const Ref<Transform>& scene) {
        TerrainPlan plan;
        plan.details = {{.look = TerrainPlan::Detail::kWaving,
                         .texture = MakePlain(kYellow),
                         .density = [](float, float) { return 1.f; }}};
        PlaceTerrain(scene, "Marsh", {}, MakeTerrainData("Marsh", plan));
    };
    TerrainGame game(3, {"First", MakeGround}, {"Second", makeMarsh});
    // Created after the first level has started, so the programs linked for that level are not
    // counted. A link during the second load shows that this kind of grass needed a program not
    // yet there.
    const GLCallCounter counter;
    game.LoadLevel("Second", true);
    EXPECT_GT(counter.Count("LinkProgram"), 0);
}

TEST(PlayedTerrain, GrassStillWavesAfterDays) {
    TerrainGame game(3,
                     {"First", [](const Ref<Transform>& scene) {
                          TerrainPlan plan;
                          plan.details = {{.texture = MakePlain(kYellow), .density = [](float, float) { return 1.f; }}};
                          plan.waveStrength = 500; // a day of wind in seconds
                          plan.waveTint = Color::black();
                          PlaceTerrain(scene, "Meadow", {}, MakeTerrainData("Meadow", plan));
                          SetFields(GetManager("RenderSettings"), {{"m_AmbientLight", Color::white()}});
                          AddComponent(Place(scene, "Eye", {64, 2, 40}), "Camera");
                      }});
    Time::SetTimeScale(100);
    // 100 frames of 0.3 seconds at a hundredfold speed make 3000 seconds of game time, multiplied
    // further by the strong wind.
    game.RunFrames(100, 0.3);
    Time::SetTimeScale(1);
    game.RunFrames();
    const std::vector<uint32_t> before = game.GetScreen().GetPixels();
    // These 20 frames cover just 0.002 seconds. A float that had kept growing with the time would
    // be too coarse for such small steps, and the grass would stand still.
    game.RunFrames(20, 0.0001);
    EXPECT_TRUE(game.GetScreen().GetPixels() != before);
}

TEST(PlayedTerrain, ATreeLooksTheSameAsAMeshSquashedAndAsABillboard) {
    TerrainGame game;
    const Ref<Terrain> terrain = Terrain::activeTerrain();
    terrain->SetEditorRenderFlags(TerrainRenderFlags::trees);
    terrain->SetTreeCrossFadeLength(20);
    // At a distance of 100, an angle of 12 degrees shows about 21 units, so the tree, 15 high,
    // fills most of the picture.
    game.Eye()->GetComponent<Camera>()->SetFieldOfView(12);
    for (const Vector3& angles : {Vector3(0, 0, 0), Vector3(20, 130, 0), Vector3(50, 250, 0)}) {
        SCOPED_TRACE(angles.x);
        const Quaternion rotation = Quaternion::Euler(angles);
        // Steps back 100 along the line of sight, so that each rotation looks at (64, 9, 64),
        // about the middle of the tree.
        const Vector3 offset = rotation * Vector3(0, 0, -100);
        game.Eye()->transform()->SetLocalRotation(rotation);
        game.Eye()->transform()->SetLocalPosition(Vector3(64, 9, 64) + offset);
        // The billboard distance is compared with the horizontal distance only: with the camera
        // tilted by 50 degrees, 100 units count as about 64.
        const float distance = std::hypot(offset.x, offset.z);

        // The limit is just beyond the tree, so the reference is the plain mesh.
        terrain->SetTreeBillboardDistance(distance + 1);
        std::vector<int> previous = game.SeeTree();
        const auto area = std::ranges::count_if(previous, [](int blue) { return blue > 64; });
        // Makes sure that the tree really is in view; with an empty picture the comparisons below
        // would prove nothing.
        EXPECT_GT(area, 800);
        // With a fade length of 20, these values show the tree half squashed, almost flat, and
        // just turned into a billboard. Each picture is compared with the one before it, so a jump
        // at any single step fails.
        for (float beyond : {10.f, 19.9f, 20.1f}) {
            terrain->SetTreeBillboardDistance(distance - beyond);
            const std::vector<int> next = game.SeeTree();
            int changed = 0;
            for (size_t i = 0; i < next.size(); ++i) changed += std::abs(next[i] - previous[i]) > 24;
            EXPECT_LT(changed, area / 5) << beyond;
            previous = next;
        }
    }
}

TEST(PlayedTerrain, MeshesOfAnySizeBecomeBillboards) {
    TerrainGame game(3, {"First", [](const Ref<Transform>& scene) {
                             TerrainPlan plan;
                             // Mesh size and tree scale cancel out: 10 * 0.001 * 1000 and 10 * 100
                             // * 0.01 both give a tree 10 high. They stand 8 to either side of the
                             // camera's x, so both should cover about the same area.
                             plan.treeKinds = {{MakeTreePrefab(0.001f)}, {MakeTreePrefab(100)}};
                             plan.trees = {{0, 56, 64, 1000, 1000}, {1, 72, 64, 0.01f, 0.01f}};
                             PlaceTerrain(scene, "Ground", {}, MakeTerrainData("Ground", plan),
                                          {{"m_TreeBillboardDistance", 0}, {"m_TreeCrossFadeLength", 0}});
                             SetFields(GetManager("RenderSettings"), {{"m_AmbientLight", Color::white()}});
                             AddComponent(Place(scene, "Eye", {64, 5, 40}), "Camera",
                                          {{"m_ClearFlags", 2}, {"m_BackGroundColor", Color::black()}});
                         }});
    Terrain::activeTerrain()->SetEditorRenderFlags(TerrainRenderFlags::trees);
    const std::vector<int> blue = game.SeeTree();
    int counts[2] = {};
    // The remainder is the pixel's column, and the comparison picks the left tree's count (0) or
    // the right one's (1).
    for (size_t i = 0; i < blue.size(); ++i) counts[i % kSize >= kSize / 2] += blue[i] > 64;
    EXPECT_GT(counts[0], 100);
    EXPECT_NEAR(counts[1], counts[0], 30);
}

TEST(PlayedTerrain, BillboardsDarkenWithTheSunWhileTheCameraRests) {
    TerrainGame game(2); // where the imposters of a resting camera have mip maps
    const Ref<Terrain> terrain = Terrain::activeTerrain();
    terrain->SetEditorRenderFlags(TerrainRenderFlags::trees);
    terrain->SetTreeBillboardDistance(0);
    terrain->SetTreeCrossFadeLength(0);
    // Lets the camera rest long enough for its resting images to be in use before the sun changes.
    game.RunFrames(20);
    const std::vector<int> day = game.SeeTree();
    GameObject::Find("Sun")->GetComponent<Light>()->SetColor(Color::black());
    const std::vector<int> night = game.SeeTree();
    EXPECT_LT(std::ranges::max(night), std::ranges::max(day) - 20);
    const auto hasFringe = [](uint32_t pixel) { return (pixel & 0xFF) > 12; }; // the tree is blue
    EXPECT_EQ(std::ranges::count_if(game.GetScreen().GetPixels(), hasFringe), 0);
    // A tiny turn ends the rest. The tree must be just as dark then, which shows that the resting
    // image had fully followed the sun.
    game.Eye()->transform()->SetLocalRotation(Quaternion::Euler(82, 0.2f, 0));
    EXPECT_EQ(std::ranges::max(night), std::ranges::max(game.SeeTree()));
}

TEST(PlayedTerrain, ASunThatIsOnlyBakedLightsNeitherMeshesNorBillboards) {
    TerrainGame game(3, {"First", [](const Ref<Transform>& scene) {
                             MakeGround(scene);
                             SetFields(scene->GetChild(1)->GetComponent<Light>(),
                                       {{"m_ActuallyLightmapped", true}, {"m_Lightmapping", 2 /* baked only */}});
                         }});
    const Ref<Terrain> terrain = Terrain::activeTerrain();
    terrain->SetEditorRenderFlags(TerrainRenderFlags::trees);
    // Taken while the tree is still near enough to be a mesh. The billboard's brightest blue then
    // has to come within 5 of it.
    const int mesh = std::ranges::max(game.SeeTree());
    terrain->SetTreeBillboardDistance(0);
    terrain->SetTreeCrossFadeLength(0);
    EXPECT_NEAR(std::ranges::max(game.SeeTree()), mesh, 5);
}

TEST(PlayedTerrain, BillboardsStaySharpWhenTheCameraComesToRest) {
    TerrainGame game(2);
    const Ref<Terrain> terrain = Terrain::activeTerrain();
    terrain->SetEditorRenderFlags(TerrainRenderFlags::trees);
    terrain->SetTreeBillboardDistance(0);
    terrain->SetTreeCrossFadeLength(0);
    game.Eye()->transform()->SetLocalPosition({64, 9, 10});
    game.Eye()->transform()->SetLocalRotation(Quaternion::identity());
    // The first picture after the move, before the camera counts as resting. The change to the
    // resting picture is judged against the tree's total blue: for a total of 150000 it must stay
    // below 10000.
    const std::vector<int> turning = game.SeeTree();
    game.RunFrames(20);
    const std::vector<int> resting = game.SeeTree();
    int change = 0;
    for (size_t i = 0; i < resting.size(); ++i) change += std::abs(resting[i] - turning[i]);
    EXPECT_LT(change, std::accumulate(turning.begin(), turning.end(), 0) / 15);
}

TEST(PlayedTerrain, LoadsOnTheLoadingThreadAndGoesWithItsLevel) {
    TerrainGame game(3, {"Empty", [](auto&) {}});
    // The second round loads the same level over itself, so a count of one terrain shows that the
    // earlier one has gone.
    for (int round = 0; round < 2; ++round) {
        Application::LoadLevelAsync("Second");
        do {
            // Loading needs frames to finish, so the loop must keep running them; yielding gives
            // the loading thread time in between.
            game.RunFrames();
            std::this_thread::yield();
        } while (Application::isLoadingLevel());
        game.RunFrames(2);
        game.ExpectGroundAndGrass();
        EXPECT_EQ(Terrain::activeTerrains().size(), 1);
    }
    game.LoadLevel("Empty");
    EXPECT_FALSE(Terrain::activeTerrain());
}

TEST(PlayedTerrain, AStillCameraBuildsAndAllocatesNothing) {
    TerrainGame game;
    // The tree is about 14 away horizontally, so it is a mesh at the first distance and a
    // billboard at the second.
    for (float billboardDistance : {50.f, 0.f}) {
        Terrain::activeTerrain()->SetTreeBillboardDistance(billboardDistance);
        // Lets everything that is built once be built before the counting starts.
        game.RunFrames(20);
        const long before = CountAllocations();
        game.RunFrames(3);
        EXPECT_EQ(CountAllocations(), before);
        // Created only after the allocations have been compared, so it cannot add to them.
        GLCallCounter calls;
        game.RunFrames();
        EXPECT_EQ(calls.Count("BufferData") + calls.Count("BufferSubData") + calls.Count("MapBufferRange"), 0);
    }
}

TEST(PlayedTerrain, SurvivesWhatScriptsDoBetweenCullingAndDrawing) {
    TerrainGame game;
    const Ref<Meddler> meddler = game.Eye()->AddComponent<Meddler>();
    const Ref<Terrain> terrain = Terrain::activeTerrain();
    const Ref<TerrainData> data = terrain->terrainData();
    const std::function<void()> actions[] = {
        [&] { terrain->Flush(); },
        [&] {
            // Tree positions are fractions of the terrain's size. This one is 0.1 south of the
            // middle, outside the radius of 0.01 in which the next action removes trees.
            terrain->AddTreeInstance({{0.5f, 0, 0.4f}, 1, 1, {}, {}});
        },
        [&] {
            terrain->RemoveTrees({0.5f, 0.5f}, 0.01f, -1);
        },
        [&] {
            terrain->SetEnabled(false);
            terrain->SetEnabled(true);
        },
        [&] {
            // This must stay the last action, because the terrain that the others use is gone
            // afterwards. Its successor shares the data but not the settings, so the grass
            // distance is set again.
            Object::DestroyImmediate(terrain->gameObject());
            Terrain::CreateTerrainGameObject(data)->GetComponent<Terrain>()->SetDetailObjectDistance(900);
        },
    };
    for (const auto& action : actions) {
        meddler->action = action;
        // The first frame runs the action and still has to draw properly; the second shows what
        // the action left behind.
        for (int frame = 0; frame < 2; ++frame) {
            game.RunFrames();
            game.ExpectGroundAndGrass();
        }
    }
    // Destroys the data while the terrain that uses it lives on. The ground must then vanish
    // without failing.
    meddler->action = [&] { Object::DestroyImmediate(data, true); };
    game.RunFrames(2);
    EXPECT_EQ(game.HueAt(20, 40), "");
}

TEST(PlayedTerrain, KeepsItsListsOfTerrainsAndUsers) {
    TerrainGame game;
    const Ref<Terrain> first = Terrain::activeTerrain();
    const Ref<TerrainData> data = first->terrainData();
    const Ref<Terrain> second = Terrain::CreateTerrainGameObject(data)->GetComponent<Terrain>();
    EXPECT_TRUE(Terrain::activeTerrain() == second && data->HasUser(second->gameObject()));

    // The handler removes its terrain from the users while they are being notified.
    const Ref<Meddler> onSecond = second->gameObject()->AddComponent<Meddler>();
    const Ref<Meddler> onFirst = first->gameObject()->AddComponent<Meddler>();
    onSecond->action = [&] { second->SetEnabled(false); };
    first->AddTreeInstance({});
    // The first terrain hears of its new tree exactly once, although the second one left the list
    // of users during the same round.
    EXPECT_THAT(onFirst->changes, ElementsAre(2));
    // Disabling the active terrain leaves none active, even though the first is still enabled and
    // listed.
    EXPECT_FALSE(Terrain::activeTerrain());
    EXPECT_TRUE(Terrain::activeTerrains().size() == 1 && !data->HasUser(second->gameObject()));

    first->SetDetailObjectDensity(3);
    EXPECT_EQ(first->detailObjectDensity(), 3);
    // The index was -1, which means no lightmap, and -1 + 2 = 1. It is set back before the next
    // frame because this level has no lightmap to match it.
    first->gameObject()->SendMessage("ShiftLightmapIndex", 2);
    EXPECT_EQ(first->lightmapIndex(), 1);
    first->SetLightmapIndex(-1);

    const Ref<TerrainData> copy(Object::Instantiate(data));
    first->SetTerrainData(copy);
    // Changing the data moves the terrain from one list of users to the other, so destroying the
    // copy below reaches this terrain.
    EXPECT_TRUE(copy->HasUser(first->gameObject()) && !data->HasUser(first->gameObject()));
    game.RunFrames();
    EXPECT_EQ(game.HueAt(20, 40), "r");
    Object::DestroyImmediate(copy);
    // Destroying the data is itself reported, as 256. The exchange of data in between has added no
    // entry.
    EXPECT_THAT(onFirst->changes, ElementsAre(2, 256));
    game.RunFrames();
    EXPECT_EQ(game.HueAt(20, 40), "");

    Object::DestroyImmediate(second);
    // The reference outlives its terrain, and a call through it throws instead of touching a dead
    // object.
    EXPECT_THROW(second->Flush(), NullReferenceException);
}
