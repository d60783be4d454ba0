// The vertices that renderers hand to the device.
#include "Runtime/Camera/Camera.h"
#include "Runtime/Meshes/Mesh.h"
#include "Tests/Particles/ParticleTest.h"
#include "Tests/Support/TestMeshes.h"

using testing::ElementsAre;

namespace {
struct Drawing : ParticleTest {
    ParticleSystem& AddDrawn(const StoredFields& fields, const StoredFields& rendererFields = {},
                             GameObject* to = nullptr) {
        ParticleSystem& system = AddSystem(StoredFields{{"InitialModule.maxNumParticles", 20000}} + fields, to);
        PhysicsWorld::Set(RendererOf(system), rendererFields);
        RunFrames();
        return system;
    }
    std::vector<ParticleVertex> GetVertices(ParticleSystem& system) {
        const std::vector<uint8_t> bytes = Draw({&system}).at(0).vertices;
        std::vector<ParticleVertex> vertices(bytes.size() / sizeof(ParticleVertex));
        memcpy(static_cast<void*>(vertices.data()), bytes.data(), bytes.size());
        return vertices;
    }
    static std::vector<uint32_t> CountVertices(const std::vector<TestGfxDevice::Draw>& draws) {
        std::vector<uint32_t> counts;
        for (const auto& draw : draws) counts.push_back(draw.vertexCount);
        return counts;
    }
};
} // namespace

TEST_F(Drawing, EachModePlacesItsCorners) {
    const float d = std::sqrt(0.5f),
                limit = 10 * camera.CalculateNearPlaneWorldSpaceLength() / camera.GetNear() * 0.05f;
    const StoredFields sideways = Axes("VelocityModule", Constant(4), Constant(0), Constant(-1));
    const struct {
        StoredFields system, renderer;
        Vector3f first, second; // from the particle, in camera space
    } cases[] = {
        {{}, {}, {-1, 1, 0}, {1, 1, 0}},
        {{{"InitialModule.startRotation", Constant(3.14159265f / 2)}}, {}, {1, 1, 0}, {1, -1, 0}},
        {{}, {{"m_MaxParticleSize", 0.1f}}, {-limit, limit, 0}, {limit, limit, 0}},
        {sideways, {{"m_RenderMode", 1}, {"m_VelocityScale", 0.25f}}, {0, -1, 0}, {-5, -1, 0}},
        {{}, {{"m_RenderMode", 1}}, {1, 0, 0}, {1, 0, 4}}, // along the view ray
        {{}, {{"m_RenderMode", 2}}, {-d, 0, -d}, {d, 0, -d}},
        {{}, {{"m_RenderMode", 3}}, {-d, d, 0}, {d, d, 0}},
    };
    for (const auto& [fields, renderer, first, second] : cases) {
        const auto vertices =
            GetVertices(AddDrawn(Burst(1) + fields + StoredFields{{"InitialModule.startSize", Constant(2)}}, renderer));
        ASSERT_EQ(vertices.size(), 4u);
        const Vector3f center = {0, 0, -10};
        EXPECT_THAT(vertices[0].position - center, IsNear(first, 1e-3f));
        EXPECT_THAT(vertices[1].position - center, IsNear(second, 1e-3f));
        EXPECT_EQ(vertices[0].uv, (Vector2f{0, 1}));
        EXPECT_EQ(vertices[2].uv, (Vector2f{1, 0}));
        EXPECT_EQ(device.GetViewMatrix(), camera.GetWorldToCameraMatrix());
    }
    EXPECT_THAT(GetVertices(AddDrawn(Burst(1)))[0].normal, IsNear({0, 0, 1}, 1e-4f));
    EXPECT_THAT(GetVertices(AddDrawn(Burst(1), {{"m_NormalDirection", 0}}))[0].normal, IsNear({-d, d, 0}, 1e-4f));
    EXPECT_THAT(GetVertices(AddDrawn(Burst(1), {{"m_RenderMode", 2}}))[0].normal, IsNear({0, 1, 0}, 1e-4f));
    EXPECT_THAT(GetVertices(AddDrawn(Burst(1), {{"m_RenderMode", 3}}))[0].normal, IsNear({0, 0, 1}, 1e-4f));
}

TEST_F(Drawing, LampsLightBillboardsWhereTheyAre) {
    const TestGfxDevice::Draw draw = Draw({&AddDrawn(Burst(1), {}, &Place({3, 0, 5}))}).at(0);
    EXPECT_THAT(draw.world.TransformPoint(draw.GetPosition(0)), IsNear({2.5f, 0.5f, 5}, 1e-3f));
}

TEST_F(Drawing, StreaksKeepTheirWidthWhileTheyPassTheCamera) {
    for (float z : {-7, -13}) {
        const auto vertices =
            GetVertices(AddDrawn(Burst(1), {{"m_RenderMode", 1}}, &PlaceTurned({1, 0, z}, {0, 1, 0}, 180)));
        EXPECT_NEAR(Magnitude(vertices[0].position - vertices[3].position), 1, 1e-4f) << z;
    }
}

TEST_F(Drawing, StreaksAreStraightAtTheEdgeOfAnOrthographicView) {
    camera.SetOrthographic(true);
    const StoredFields sideways = Axes("VelocityModule", Constant(4), Constant(0), Constant(0));
    const auto vertices = GetVertices(AddDrawn(Burst(1) + sideways, {{"m_RenderMode", 1}}, &Place({0, 4, 0})));
    EXPECT_THAT(vertices[0].position, IsNear({0, 3.5f, -10}, 1e-3f));
}

TEST_F(Drawing, ModulesChangeColourAndSizeOnlyForTheDraw) {
    using UlmarEngine::Color;
    ParticleSystem& system = AddDrawn(
        Burst(1) + StoredFields{{"SizeModule.enabled", true},
                                {"SizeModule.curve", Line({{0, 0}, {1, 4}})},
                                {"SizeBySpeedModule.enabled", true},
                                {"SizeBySpeedModule.curve", Line({{0, 1}, {1, 3}})},
                                {"SizeBySpeedModule.range", {0, 4}},
                                {"ColorModule.enabled", true},
                                {"ColorModule.gradient", Fade({{0, Color(1, 1, 1, 1)}, {1, Color(1, 0, 1, 1)}})},
                                {"ColorBySpeedModule.enabled", true},
                                {"ColorBySpeedModule.gradient", Fade({{0, Color()}, {1, Color(1, 1, 0, 1)}})}});
    RunFrames(25);
    for (int draw = 0; draw < 2; ++draw) {
        const auto vertices = GetVertices(system);
        EXPECT_NEAR(vertices[1].position.x, 1.5f, 1e-3f);
        EXPECT_NEAR(vertices[1].color.g, 127, 1);
        EXPECT_EQ(vertices[1].color.b, 0);
    }
    ParticleSystem& stillborn = AddDrawn(Burst(1) + StoredFields{{"InitialModule.startLifetime", Line({{0, -1}})}});
    EXPECT_EQ(stillborn.GetParticles().GetAge(0), 0);
}

TEST_F(Drawing, SheetsShowTheFrameAndItsSuccessorAndKeepToTheirRow) {
    const auto addSheet = [&](int columns, int rows, float frame, const StoredFields& more = {}) -> ParticleSystem& {
        return AddDrawn(Burst(50) + more +
                        StoredFields{{"UVModule.enabled", true},
                                     {"UVModule.tilesX", columns},
                                     {"UVModule.tilesY", rows},
                                     {"UVModule.frameOverTime", Constant(frame)}});
    };
    const ParticleVertex corner = GetVertices(addSheet(4, 2, 0.49f))[0];
    EXPECT_EQ(corner.uv, (Vector2f{0.75f, 1}));
    EXPECT_THAT((Vector3f{corner.tangent.x, corner.tangent.y, corner.tangent.z}), IsNear({0, 0.5f, 0.92f}, 1e-4f));

    for (int tiles : {3, 5, 7, 11})
        for (int row = 0; row < tiles; ++row)
            for (float frame : {0.f, 0.99999994f}) {
                const StoredFields oneRow = {
                    {"UVModule.animationType", 1}, {"UVModule.randomRow", false}, {"UVModule.rowIndex", row}};
                ASSERT_NEAR(GetVertices(addSheet(tiles, tiles, frame, oneRow))[0].uv.y, 1 - float(row) / tiles, 1e-5f);
            }
    std::set<float> tops;
    const auto vertices = GetVertices(addSheet(2, 4, 0, {{"UVModule.animationType", 1}}));
    for (size_t i = 0; i < vertices.size(); i += 4) tops.insert(vertices[i].uv.y);
    EXPECT_THAT(tops, ElementsAre(0.25f, 0.5f, 0.75f, 1));
}

TEST_F(Drawing, ASheetThatHasPlayedShowsItsLastFrame) {
    const auto addSheet = [&](const FieldValue& frameOverTime) -> ParticleSystem& {
        return AddDrawn(Burst(1) + StoredFields{{"UVModule.enabled", true},
                                                {"UVModule.tilesX", 4},
                                                {"UVModule.tilesY", 4},
                                                {"UVModule.frameOverTime", frameOverTime}});
    };
    ParticleSystem& explosion = addSheet(Line({{0, 0}, {0.5f, 1}, {1, 1}}));
    ParticleSystem& blinking = addSheet(Line({{0, 0}, {1, 2}}));
    RunFrames(37); // of 50
    EXPECT_EQ(GetVertices(explosion)[0].uv, (Vector2f{0.75f, 0.25f}));
    EXPECT_EQ(GetVertices(blinking)[0].uv, (Vector2f{0.75f, 0.75f})) << "a curve that goes on plays it again";
}

TEST_F(Drawing, SortsByDistanceOrAgeAlsoFarFromTheOrigin) {
    for (int mode : {1, 2, 3}) {
        ParticleSystem& system = AddDrawn({{"EmissionModule.rate", Constant(200)}}, {{"m_SortMode", mode}});
        RunFrames(70);
        if (mode == 1) system.GetParticles().position[7].z = 1e6f;
        const auto vertices = GetVertices(system);
        ASSERT_GT(vertices.size(), 700u);
        for (size_t i = 4; i < vertices.size(); i += 4)
            ASSERT_EQ(vertices[i].position.z > vertices[i - 4].position.z, mode != 2) << mode << " at " << i;
    }
}

TEST_F(Drawing, LargeSystemsGoInChunksAndSmallOnesTogether) {
    ParticleSystem &large = AddDrawn(Burst(12000)), &small = AddDrawn(Burst(3000)), &tiny = AddDrawn(Burst(3));
    ParticleSystem& empty = AddDrawn(Burst(0));
    EXPECT_THAT(CountVertices(Draw({&large})), ElementsAre(4 * 5333, 4 * 5333, 4 * 1334));
    EXPECT_THAT(CountVertices(Draw({&small, &empty, &tiny, &small, &large, &tiny})),
                ElementsAre(4 * 3003, 4 * 3000, 4 * 5333, 4 * 5333, 4 * 1334, 4 * 3));
    EXPECT_TRUE(Draw({&empty}).empty());
}

TEST_F(Drawing, AParentDrawsAndBoundsChildrenThatHaveNoRenderer) {
    GameObject& root = PlaceTurned({1, 0, 0}, {0, 1, 0}, 90);
    ParticleSystem& parent = AddDrawn(Burst(1) + StoredFields{{"lengthInSec", 9}}, {{"m_SortMode", 1}}, &root);
    AddDrawn(Burst(5), {}, &Place({}, &root));
    const StoredFields red = {{"InitialModule.startColor", Solid({1, 0, 0, 1})},
                              {"InitialModule.startSpeed", Constant(0)}};
    ParticleSystem& child = AddSystem(Burst(1) + red, &Place({0, 3, 40}, &root));
    DestroyObjectChecked(&RendererOf(child));
    RunFrames();
    const auto vertices = GetVertices(parent);
    ASSERT_EQ(vertices.size(), 8u);
    EXPECT_THAT(vertices[0].position, IsNear({-0.5f, 3.5f, -50}, 1e-3f));
    EXPECT_EQ(vertices[0].color, (ColorRGBA32{255, 0, 0, 255}));
    EXPECT_EQ(vertices[4].color, kOpaqueWhite32);
    EXPECT_TRUE(RendererOf(parent).GetWorldAABB().IsInside({0, 3, 40}));

    parent.Stop();
    parent.Clear();
    TransformOf(child).SetPosition({0, 90, 0});
    RunFrames();
    EXPECT_TRUE(RendererOf(parent).GetWorldAABB().IsInside({0, 90, 0})) << "also after the parent has ended";
}

TEST_F(Drawing, MeshesAreCopiedInBatchesThatIndicesCanAddress) {
    Mesh &quad = MakeGridMesh(), &grid = MakeGridMesh(3, 3), &twoParts = MakeGridMesh(4, 4);
    twoParts.SetSubMeshCount(2);
    const StoredFields turned = {{"InitialModule.startSize", Constant(2)},
                                 {"InitialModule.startRotation", Constant(3.14159265f / 2)}};
    ParticleSystem& one = AddDrawn(Burst(1) + turned, {{"m_RenderMode", 4}, {"m_Mesh", &twoParts}, {"m_Mesh2", &quad}},
                                   &Place({0, 7, 0}));
    EXPECT_FALSE(RendererOf(one).IsBatchable());
    const TestGfxDevice::Draw draw = Draw({&one}).at(0);
    EXPECT_THAT(draw.world.TransformPoint(draw.GetPosition(1)), IsNear({0, 9, 0}, 1e-4f));
    EXPECT_EQ(draw.stride, 24);
    EXPECT_EQ(Draw({&one}, kShaderChannelNormal).at(0).stride, 36);
    EXPECT_EQ(Draw({&one}, kShaderChannelTangent).at(0).stride, 52);

    ParticleSystem& mixed = AddDrawn(Burst(1000), {{"m_RenderMode", 4}, {"m_Mesh", &quad}, {"m_Mesh1", &grid}});
    EXPECT_NEAR(Draw({&mixed}).at(0).vertexCount, 6500, 300);
    DestroyObjectChecked(&grid);
    quad.SetTriangles(std::array{0u, 1u, 2u});
    EXPECT_EQ(Draw({&mixed}).at(0).indices.size(), 3000u);

    Mesh& sparse = MakeGridMesh(200, 200);
    sparse.SetTriangles(std::array{0u, 1u, 39999u});
    EXPECT_THAT(CountVertices(Draw({&AddDrawn(Burst(2), {{"m_RenderMode", 4}, {"m_Mesh", &sparse}})})),
                ElementsAre(40000, 40000));
}

TEST_F(Drawing, ALargeMeshParticleLiesWithinItsBounds) {
    Mesh& plank = MakeGridMesh();
    plank.SetVertices(std::vector<Vector3f>{{-3, 0, 0}, {3, 0, 0}, {-3, 1, 0}, {3, 1, 0}});
    plank.SetTriangles(std::array{0u, 1u, 2u});
    ParticleSystem& debris = AddDrawn(Burst(1), {{"m_RenderMode", 4}, {"m_Mesh", &plank}});
    EXPECT_TRUE(RendererOf(debris).GetWorldAABB().IsInside({3, 1, 0}));
}

TEST_F(Drawing, MeshesWithoutNormalsGetSomeThatAShaderCanNormalize) {
    Mesh& leaf = MakeGridMesh();
    leaf.SetNormals({});
    ParticleSystem& leaves = AddDrawn(Burst(1), {{"m_RenderMode", 4}, {"m_Mesh", &leaf}});
    const std::vector<uint8_t> vertices = Draw({&leaves}, kShaderChannelNormal).at(0).vertices;
    Vector3f normal;
    memcpy(&normal, &vertices.at(sizeof(Vector3f)), sizeof normal);
    EXPECT_GT(Magnitude(normal), 0.5f);
}

TEST_F(Drawing, ARendererWithoutASystemStaysOutOfTheScene) {
    auto& renderer = PhysicsWorld::Add<ParticleSystemRenderer>(Place());
    RunFrames();
    EXPECT_FALSE(renderer.IsInScene());
    AddSystem({}, renderer.GetGameObject());
    RunFrames();
    EXPECT_TRUE(renderer.IsInScene());
}
