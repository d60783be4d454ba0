#include "Packer/Lighting/ProbeGrid.h"
#include "Packer/Shaders/PackShader.h"
#include "Packer/Terrain/TerrainPlan.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/LightmapSettings.h"
#include "Runtime/Camera/Lighting/Probes/LightProbes.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/Camera/Shadows/ShadowKeywords.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/MeshRenderers/MeshRenderer.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/Graphics/Light.h"
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Graphics/Shader.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "Tests/Support/CountAllocations.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/GameShell.h"
#include "Tests/Support/PackedGame.h"
#include <gmock/gmock.h>

namespace {
using Scene = Script::Ref<UlmarEngine::Transform>;
using UlmarEngine::Color, UlmarEngine::Quaternion, UlmarEngine::Vector3;
constexpr int kSpot = 0, kDirectional = 1, kPoint = 2, kSize = 128;
constexpr float kAmbient = 0.2f;

PackedObject AddShape(const Scene& scene, const char* mesh, const Vector3& position, const StoredFields& fields = {}) {
    const Scene shape = Place(scene, mesh, position);
    AddComponent(shape, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", mesh)}});
    const std::vector<PackedObject> materials = {Material::CreateMaterial(Shader::Find("Diffuse"), 0)};
    SetFields(AddComponent(shape, "MeshRenderer", {{"m_Materials", materials}}), fields);
    return shape;
}

void AddLight(const Scene& scene, int type, const Vector3& position, const Vector3& angles,
              const StoredFields& fields) {
    const Scene place = Place(scene, "Light", position);
    SetFields(place, {{"m_LocalRotation", Quaternion::Euler(angles)}});
    SetFields(AddComponent(place, "Light", fields), {{"m_Type", type}});
}

/// A white floor of 10 by 10 at the height 0, seen from above.
void AddFloor(const Scene& scene, const StoredFields& fields = {}) {
    const Scene eye = Place(scene, "Eye", {0, 9, 0});
    SetFields(eye, {{"m_LocalRotation", Quaternion::Euler({90, 0, 0})}});
    AddComponent(eye, "Camera", {{"m_ClearFlags", 2}, {"m_RenderingPath", kRenderPathForward}});
    AddShape(scene, "New-Plane.fbx", {}, fields);
}

void SetLightmap(const Color& color, LightmapsMode mode = kSingleLightmaps) {
    auto texture = Script::New<UlmarEngine::Texture2D>(1, 1);
    texture->SetPixel(0, 0, color);
    texture->Apply();
    const std::vector<FieldValue> lightmaps = {FieldValue{texture, PackedObject()}};
    SetFields(GetManager("LightmapSettings"), {{"m_Lightmaps", lightmaps}, {"m_LightmapsMode", mode}});
}

void SetRedAndGreenProbes(const MinMaxAABB& room) {
    auto* probes = CreateObject<LightProbes>();
    probes->SetMesh(BakeProbeGrid(room, {2, 2, 2}, [](const Vector3f& position) {
        SphericalHarmonics light;
        light.AddAmbientLight(position.x < 0 ? Vector3f{0.8f, 0, 0} : Vector3f{0, 0.8f, 0});
        return light;
    }));
    SetFields(GetManager("LightmapSettings"), {{"m_LightProbes", probes}});
}

struct Pixels : testing::TestWithParam<int> {
    void Play(const std::vector<LevelSource>& levels) {
        game.emplace(levels, PackedGame::Options{.api = GetParam(), .width = kSize, .height = kSize});
        Quality().pixelLightCount = 2;
        Quality().shadows = Quality().shadowResolution = 2;
        Quality().shadowDistance = 30;
        Quality().antiAliasing = 0;
    }
    static QualitySetting& Quality() { return const_cast<QualitySetting&>(GetQualitySettings().GetCurrent()); }
    static Camera& GetCamera() { return *GetRenderManager().GetOnscreenCameras().at(0).Deref(); }

    /// The floor's colour in the last frame.
    Vector3f GetColor(float x, float z) {
        const Vector3f point = GetCamera().WorldToScreenPoint({x, 0, z});
        const ColorRGBAf color = std::bit_cast<ColorRGBA32>(game->GetPixel(int(point.x), int(point.y))).ToColorRGBAf();
        return {color.r, color.g, color.b};
    }
    void ExpectASunsShadowOnALightmap();
    std::optional<PackedGame> game;
};

MATCHER_P3(IsColor, r, g, b, "") {
    *result_listener << arg.x << " " << arg.y << " " << arg.z;
    const Vector3f error = Abs(arg - Vector3f{float(r), float(g), float(b)});
    return std::max({error.x, error.y, error.z}) < 0.02f;
}
auto IsGrey(float value) { return IsColor(value, value, value); }

/// On the left the shadow leaves the lightmap's light alone; on the right the sun adds its own.
void Pixels::ExpectASunsShadowOnALightmap() {
    for (int pixelLights : {2, 0}) {
        Quality().pixelLightCount = pixelLights;
        game->RunFrames();
        EXPECT_THAT(GetColor(-2, -1), IsGrey(0.5f)) << pixelLights;
        EXPECT_THAT(GetColor(2, 0), IsGrey(0.5f + 0.283f)) << pixelLights;
    }
}
} // namespace

INSTANTIATE_TEST_SUITE_P(Devices, Pixels, testing::Values(2, 3, kOnMetal), testing::PrintToStringParamName());

TEST_P(Pixels, ALampIsAsBrightPerPixelAsPerVertexAndOnBothPaths) {
    Play({{"Lamp", [](const Scene& scene) {
               AddFloor(scene);
               AddLight(scene, kDirectional, {}, {30, 0, 0}, {{"m_Color", Color(0.4f, 0, 0)}});
               AddLight(scene, kPoint, {2, 4, 0}, {}, {{"m_Color", Color(0, 0.5f, 0)}, {"m_Range", 20}});
           }}});
    auto expectLit = [&] {
        game->RunFrames();
        EXPECT_THAT(GetColor(2, 0), IsColor(kAmbient + 0.4f, kAmbient + 0.5f, kAmbient));
        EXPECT_THAT(GetColor(-1, 0), IsColor(kAmbient + 0.4f, kAmbient + 0.8f / 2.5625f, kAmbient));
    };
    expectLit();
    Quality().pixelLightCount = 0;
    expectLit();
    GetCamera().SetRenderingPath(kRenderPathVertexLit);
    expectLit();

    UlmarEngine::GameObject::Find("Light")->GetComponent<UlmarEngine::Light>()->SetColor(Color(0, 0, 0));
    game->RunFrames();
    const Vector3f color = GetColor(2, 0);
    EXPECT_NEAR(std::min(color.x, color.y), kAmbient, 0.02f);
}

TEST_P(Pixels, LightsShineOnAMirroredViewOnBothPaths) {
    Play({{"Lake", [](const Scene& scene) {
               AddFloor(scene);
               AddLight(scene, kDirectional, {}, {90, 0, 0}, {{"m_Intensity", 0.2f}});
               AddLight(scene, kPoint, {3, 2, 0}, {}, {{"m_Color", Color(0, 0.2f, 0)}, {"m_Range", 4}});
           }}});
    Matrix4x4f mirror;
    mirror.SetScale({-1, 1, 1});
    GetCamera().SetWorldToCameraMatrix(mirror * GetCamera().GetWorldToCameraMatrix());
    GetGfxDevice().SetUserBackfaceMode(true);
    for (RenderingPath path : {kRenderPathForward, kRenderPathDeferred}) {
        GetCamera().SetRenderingPath(path);
        game->RunFrames();
        EXPECT_THAT(GetColor(-3, 0), IsGrey(kAmbient + 0.4f)) << path;
        EXPECT_GT(GetColor(3, 0).y, kAmbient + 0.4f + 0.03f) << path;
    }
}

TEST_P(Pixels, TheSunCastsShadowsInBothFitsAndThroughCascades) {
    Play({{"Noon", [](const Scene& scene) {
               AddFloor(scene);
               AddShape(scene, "Cube.fbx", {-2, 2, -3});
               AddShape(scene, "Cube.fbx", {2, 20, -18}); // far out of view
               AddLight(scene, kDirectional, {}, {45, 0, 0}, {{"m_Intensity", 0.5}, {"m_Shadows.m_Type", 2}});
           }}});
    auto expectShadows = [&](const char* variant) {
        game->RunFrames();
        EXPECT_THAT(GetColor(-2, -1), IsGrey(kAmbient)) << variant;
        EXPECT_THAT(GetColor(2, 2), IsGrey(kAmbient)) << variant;
        for (auto [x, z] : {std::pair(0.f, 0.f), {-2, 2}, {2, -1}, {4.5f, 4.5f}, {-4.5f, 0}})
            EXPECT_THAT(GetColor(x, z), IsGrey(kAmbient + 0.707f)) << variant << " " << x << " " << z;
    };
    for (int fit : {0, 1}) {
        Quality().shadowProjection = fit;
        expectShadows(fit ? "stable" : "close");
        GetCamera().SetOrthographic(true);
        expectShadows(fit ? "orthographic-stable" : "orthographic-close");
        GetCamera().SetOrthographic(false);
        if (GetParam() == 2) continue; // the shaders collect only with OpenGL ES 3

        const GraphicsCaps caps = gGraphicsCaps;
        gGraphicsCaps.hasScreenShadowCollection = true;
        for (int count : {2, 4}) {
            Quality().shadowCascades = count;
            gGraphicsCaps.hasSoftShadows = count == 4;
            expectShadows(count == 2 ? "two-cascades" : "four-cascades-blurred");
        }
        gGraphicsCaps = caps;
    }
}

TEST_P(Pixels, SpotAndPointLightsCastShadowsOfTheirOwn) {
    Play({{"Night", [](const Scene& scene) {
               AddFloor(scene);
               AddLight(scene, kPoint, {0, 1.5f, 0}, {},
                        {{"m_Color", Color(1, 0, 0)}, {"m_Range", 20}, {"m_Shadows.m_Type", 1}});
               AddLight(scene, kSpot, {0, 3, 0}, {90, 0, 0},
                        {{"m_Color", Color(0, 1, 0)}, {"m_Range", 20}, {"m_SpotAngle", 140}, {"m_Shadows.m_Type", 1}});
               AddShape(scene, "Cube.fbx", {2, 1, 1});
               AddShape(scene, "Cube.fbx", {-1, 1, -2});
           }}});
    game->RunFrames();
    for (auto [x, z] : {std::pair(3.6f, 1.8f), {-1.8f, -3.6f}}) {
        EXPECT_THAT(GetColor(x, z), IsGrey(kAmbient));
        for (const Vector3f& mirrored : {GetColor(-x, z), GetColor(x, -z), GetColor(-x, -z)})
            EXPECT_GT(std::min(mirrored.x, mirrored.y), kAmbient + 0.1f);
    }
}

TEST_P(Pixels, AShadowIsSeenThroughTheHolesOfANetOnBothPaths) {
    static constexpr char kNet[] = R"(Shader "Net" {
        SubShader {
            Tags { "RenderType" = "Opaque" }
            Pass {
                Tags { "LightMode" = "ForwardBase" }
                #program
                #include "Common.glsl"
                mediump vec4 Albedo(vec2 coord) { discard; return vec4(1.0); }
                #include "ForwardBase.glsl"
                #endprogram
            }
        }
        Fallback "Diffuse"
    })";
    Play({{"Goal", [](const Scene& scene) {
               AddFloor(scene);
               AddShape(scene, "Cube.fbx", {-2, 2, -3});
               AddLight(scene, kDirectional, {}, {45, 0, 0}, {{"m_Intensity", 0.5}, {"m_Shadows.m_Type", 1}});
               const std::vector<PackedObject> net = {MakeAsset("Material", "Net", {{"m_Shader", PackShader(kNet)}})};
               AddShape(scene, "New-Plane.fbx", {0, 4, 0}, {{"m_CastShadows", false}, {"m_Materials", net}});
           }}});
    for (RenderingPath path : {kRenderPathForward, kRenderPathDeferred})
        for (int depthMode : {0, int(Camera::kDepthTexture)}) {
            GetCamera().SetRenderingPath(path);
            GetCamera().SetDepthTextureMode(depthMode);
            game->RunFrames();
            EXPECT_THAT(GetColor(-2, -1), IsGrey(kAmbient)) << path << depthMode;
            EXPECT_THAT(GetColor(2, 0), IsGrey(kAmbient + 0.707f)) << path << depthMode;
        }
}

TEST_P(Pixels, WhatIsCutOutByItsAlphaCastsNoShadowThere) {
    static constexpr char kFence[] = R"(Shader "Fence" {
        Properties { _MainTex ("Texture", 2D) = "white" {} _Cutoff ("Alpha Cutoff", Float) = 0.5 }
        SubShader {
            Pass {
                Tags { "LightMode" = "ShadowCaster" }
                Cull Off
                #program
                #define CUTOUT
                #include "ShadowCaster.glsl"
                #endprogram
            }
        }
    })";
    for (int type : {kDirectional, kPoint}) {
        Play({{"Yard", [type](const Scene& scene) {
                   AddFloor(scene);
                   AddLight(scene, type, {0, 8, 0}, {90, 0, 0}, {{"m_Range", 50}, {"m_Shadows.m_Type", 1}});
                   auto halfClear = Script::New<UlmarEngine::Texture2D>(2, 1);
                   halfClear->SetPixel(0, 0, Color(1, 1, 1, 0));
                   halfClear->SetPixel(1, 0, Color(1, 1, 1, 1));
                   halfClear->Apply();
                   const Script::Ref<UlmarEngine::Material> fence =
                       Script::New<UlmarEngine::Material>(As<UlmarEngine::Shader>(PackShader(kFence)));
                   fence->SetMainTexture(halfClear);
                   AddShape(scene, "New-Plane.fbx", {0, 4, 0}, {{"m_Materials", std::vector<PackedObject>{fence}}});
               }}});
        game->RunFrames();
        const float left = GetColor(-2, 1).x, right = GetColor(2, 1).x;
        EXPECT_NEAR(std::min(left, right), kAmbient, 0.02f) << type;
        EXPECT_GT(std::max(left, right), kAmbient + 0.3f) << type;
    }
}

TEST_P(Pixels, ALampsShadowsLeaveTheLightOnASlantingFloorAloneHoweverCoarse) {
    Play({{"Lamp", [](const Scene& scene) {
               AddFloor(scene);
               AddLight(scene, kPoint, {0, 1.5f, 0}, {},
                        {{"m_Range", 20}, {"m_Intensity", 0.4}, {"m_Shadows.m_Type", 2}});
               AddShape(scene, "Cube.fbx", {0, 4, 0}); // its shadow falls upwards
           }}});
    EXPECT_EQ(SoftShadowsEnabled(), GetParam() != 2);
    for (RenderingPath path : {kRenderPathForward, kRenderPathDeferred}) {
        GetCamera().SetRenderingPath(path);
        auto getLight = [&](int shadows, int resolution) {
            Quality().shadows = shadows;
            Quality().shadowResolution = resolution;
            game->RunFrames();
            std::vector<float> light;
            for (float x = 1; x < 3.5f; x += 0.05f) light.push_back(GetColor(x, 0.3f).x);
            return light;
        };
        const auto isUnshadowed = testing::Pointwise(testing::FloatNear(0.02f), getLight(0, 0));
        for (int resolution : {0, 3}) EXPECT_THAT(getLight(2, resolution), isUnshadowed) << path << resolution;
    }
}

TEST_P(Pixels, ALightmapIsShownOnceAndALiveSunShinesOnTopOfIt) {
    Play({{"Hall", [](const Scene& scene) {
               AddFloor(scene, {{"m_LightmapIndex", 0}});
               SetLightmap(Color(0.25f, 0.25f, 0.25f), kDualLightmaps);
               AddShape(scene, "Cube.fbx", {-2, 2, -3});
               AddLight(scene, kDirectional, {}, {45, 0, 0}, {{"m_Intensity", 0.2}, {"m_Shadows.m_Type", 2}});
               AddLight(scene, kPoint, {0, 2, 0}, {}, {{"m_Range", 20}, {"m_ActuallyLightmapped", true}});
           }}});
    ExpectASunsShadowOnALightmap();
}

TEST_P(Pixels, ALiveSunsShadowFallsOnATerrainWithALightmap) {
    Play(
        {{"Field", [](const Scene& scene) {
              AddFloor(scene);
              auto white = Script::New<UlmarEngine::Texture2D>(2, 2);
              for (int i = 0; i < 4; ++i) white->SetPixel(i % 2, i / 2, Color::white());
              white->Apply();
              TerrainPlan plan;
              plan.size = {10, 1, 10};
              plan.splats = {{white}};
              PlaceTerrain(scene, "Ground", {-5, 0.05f, -5}, MakeTerrainData("Ground", plan), {{"m_LightmapIndex", 0}});
              SetLightmap(Color(0.25f, 0.25f, 0.25f));
              AddShape(scene, "Cube.fbx", {-2, 2, -3}, {{"m_LightmapIndex", 0}});
              AddLight(scene, kDirectional, {}, {45, 0, 0}, {{"m_Intensity", 0.2}, {"m_Shadows.m_Type", 2}});
          }}});
    ExpectASunsShadowOnALightmap();
}

TEST_P(Pixels, ABakedLampLightsWhatHasNoLightmapAtAnyDistance) {
    Play({{"Lamp", [](const Scene& scene) {
               AddFloor(scene);
               AddLight(scene, kPoint, {0, 1, 0}, {}, {{"m_Range", 2}, {"m_ActuallyLightmapped", true}});
           }}});
    for (RenderingPath path : {kRenderPathForward, kRenderPathDeferred}) {
        GetCamera().SetRenderingPath(path);
        for (float shadowDistance : {30.f, 5.f}) { // the lamp lights depths from 6 on
            Quality().shadowDistance = shadowDistance;
            game->RunFrames();
            EXPECT_GT(GetColor(0, 0).x, kAmbient + 0.2f) << path << " " << shadowDistance;
        }
    }
}

TEST_P(Pixels, AnAddedLevelKeepsItsOwnLightmapOnBothPaths) {
    Play({{"Floor",
           [](const Scene& scene) {
               AddFloor(scene, {{"m_LightmapIndex", 0}});
               SetLightmap(Color(0.4f, 0, 0));
           }},
          {"Crate", [](const Scene& scene) {
               AddShape(scene, "Cube.fbx", {}, {{"m_LightmapIndex", 0}});
               SetLightmap(Color(0, 0, 0.3f));
           }}});
    game->LoadLevel("Crate", true);
    for (RenderingPath path : {kRenderPathForward, kRenderPathVertexLit}) {
        GetCamera().SetRenderingPath(path);
        game->RunFrames();
        EXPECT_THAT(GetColor(3, 0), IsColor(0.8f, 0, 0));
        EXPECT_THAT(GetColor(0, 0), IsColor(0, 0, 0.6f));
    }
}

TEST_P(Pixels, StoredProbesAndFogEndWithTheirLevel) {
    Play({{"Probes",
           [](const Scene& scene) {
               AddFloor(scene, {{"m_UseLightProbes", true}});
               SetRedAndGreenProbes({{-1, -1, -1}, {3, 1, 1}});
           }},
          {"Fog",
           [](const Scene& scene) {
               AddFloor(scene, {{"m_UseLightProbes", true}});
               SetFields(GetManager("RenderSettings"),
                         {{"m_Fog", true}, {"m_FogMode", 1}, {"m_LinearFogEnd", 16.8}, {"m_FogColor", Color(0, 0, 1)}});
           }},
          {"Plain", [](const Scene& scene) { AddFloor(scene); }}});
    game->RunFrames();
    EXPECT_THAT(GetColor(0, 0), IsColor(kAmbient + 0.6f, kAmbient + 0.2f, kAmbient));
    game->LoadLevel("Fog"); // fog goes by clip-space depth, which is 8.4 at the floor
    game->RunFrames();
    EXPECT_THAT(GetColor(0, 0), IsColor(0.1f, 0.1f, 0.6f));
    game->LoadLevel("Plain");
    game->RunFrames();
    EXPECT_THAT(GetColor(0, 0), IsGrey(kAmbient));
}

TEST_P(Pixels, PartsOfAStaticBatchHaveTheProbeLightOfTheirPlacesOnBothPaths) {
    Play({{"Probes", [](const Scene& scene) {
               AddFloor(scene);
               SetRedAndGreenProbes({{-3, -1, -3}, {3, 3, 3}});
           }}});
    auto* combined = CreateObject<Mesh>();
    combined->SetVertices(std::vector<Vector3f>{{-3, 1, 0}, {-2, 1, 2}, {-1, 1, 0}, {1, 1, 0}, {2, 1, 2}, {3, 1, 0}});
    combined->SetSubMeshCount(2);
    combined->SetTriangles(std::vector<uint32_t>{0, 1, 2}, 0);
    combined->SetTriangles(std::vector<uint32_t>{3, 4, 5}, 1);
    combined->RecalculateNormals();
    Material* material = Material::CreateMaterial(Shader::Find("Diffuse"), 0);
    for (int part : {0, 1}) {
        GameObject* gameObject = GameObject::Create("Part");
        gameObject->AddComponent<MeshFilter>()->SetMesh(combined);
        auto* renderer = gameObject->AddComponent<MeshRenderer>();
        SetFields(renderer, {{"m_UseLightProbes", true}});
        renderer->SetMaterialPPtr(0, material);
        renderer->SetSubsetIndex(0, part);
    }
    for (RenderingPath path : {kRenderPathForward, kRenderPathDeferred}) {
        GetCamera().SetRenderingPath(path);
        game->RunFrames();
        EXPECT_THAT(GetColor(-2, 0.7f), IsColor(kAmbient + 0.8f * 5 / 6, kAmbient + 0.8f / 6, kAmbient)) << path;
        EXPECT_THAT(GetColor(2, 0.7f), IsColor(kAmbient + 0.8f / 6, kAmbient + 0.8f * 5 / 6, kAmbient)) << path;
    }
}

TEST_P(Pixels, ASteadyFrameAllocatesNothing) {
    Play({{"Busy", [](const Scene& scene) {
               AddFloor(scene);
               for (int i = 0; i < 200; ++i)
                   AddShape(scene, "Cube.fbx", {float(i % 20 - 10) / 2, 0, float(i / 20 - 5)});
               for (int i = 0; i < 12; ++i)
                   AddLight(scene, i % 3, {float(i - 6), 3, 0}, {80, 0, 0}, {{"m_Shadows.m_Type", i < 3}});
           }}});
    for (int fit : {0, 1})
        for (RenderingPath path : {kRenderPathForward, kRenderPathVertexLit}) {
            Quality().shadowProjection = fit;
            GetCamera().SetRenderingPath(path);
            game->RunFrames(4); // the mixer takes turns among its plans, and each has to grow once
            const long before = CountAllocations();
            ASSERT_GT(before, 0);
            game->RunFrames(2);
            EXPECT_EQ(CountAllocations() - before, 0) << fit << path;
        }
}
