/*
 * Draws small levels that are built in code and judges the pixels, on OpenGL ES 2 and 3 and on
 * Metal. A test passes level builders to Play(), which starts a packed game and sets its quality;
 * Draw() then runs frames and reads back the picture. Some tests switch the rendering path or a
 * quality setting between two draws and require that the pictures agree, others look up pixels
 * whose place follows from the camera's set-up. The camera and the quality settings are those of
 * the running game, so tests change them after Play().
 */
#include "Packer/Authoring.h"
#include "Packer/Shaders/PackShader.h"
#include "Packer/Terrain/TerrainPlan.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/ShaderTags.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/Cubemap.h"
#include "ScriptApi/Object/GameObject.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/GameShell.h"
#include "Tests/Support/PackedGame.h"
#include <gmock/gmock.h>

namespace {
using Scene = Script::Ref<UlmarEngine::Transform>;
using UlmarEngine::Color, UlmarEngine::Quaternion, UlmarEngine::Vector3;
using Picture = std::vector<uint32_t>;
constexpr int kSpot = 0, kDirectional = 1, kPoint = 2;
constexpr int kSize = 256, kMiddle = kSize / 2;
// Pixels are 0xAABBGGRR, with red in the lowest byte.
constexpr uint32_t kRed = 0xFF0000FF, kGreen = 0xFF00FF00, kBlue = 0xFFFF0000, kMagenta = 0xFFFF00FF;

// Calls paint(face, x, y) for each texel, row by row: with size 4, i = 6 is x = 2, y = 1. A cube
// map has six faces, other textures are painted as face 0.
template <class T = Texture2D, class Paint> T* MakeTexture(int size, Paint paint) {
    constexpr int kFaces = std::is_same_v<T, Cubemap> ? 6 : 1;
    auto* texture = CreateObjectAsleep<T>();
    texture->InitTexture(size, size, RGBA32, 0, kFaces);
    for (int face = 0; face < kFaces; ++face) {
        auto* texels = reinterpret_cast<uint32_t*>(texture->GetImageData(face));
        for (int i = 0; i < size * size; ++i) texels[i] = paint(face, i % size, i / size);
    }
    return texture;
}
template <class T = Texture2D> T* MakeChecker(uint32_t even, uint32_t odd) {
    // Squares of 4 texels, 8 by 8 of them. Texel (5, 2) gives 1 + 0, which is odd.
    return MakeTexture<T>(32, [=](int, int x, int y) { return (x / 4 + y / 4) % 2 ? odd : even; });
}

Material* MakeMaterialOf(const char* shader, const ColorRGBAf& color = {1, 1, 1, 1}, Texture* texture = nullptr) {
    auto* material = CreateObjectAsleep<Material>();
    material->SetStoredShader(Shader::Find(shader));
    material->GetSavedProperties().colors[{"_Color"}] = color;
    material->GetSavedProperties().textures[{"_MainTex"}].texture = texture;
    return material;
}

Scene PlaceTurned(const Scene& scene, const Vector3& position, const Vector3& angles) {
    const Scene place = Place(scene, "Thing", position);
    SetFields(place, {{"m_LocalRotation", Quaternion::Euler(angles)}});
    return place;
}
// Returns the renderer, so that a caller can set more of its fields, as the lightmap test does. A
// null material is allowed and leaves an empty slot.
PackedObject AddShape(const Scene& place, const char* mesh, Material* material) {
    AddComponent(place, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", mesh)}});
    return AddComponent(place, "MeshRenderer", {{"m_Materials", std::vector<PackedObject>{material}}});
}
void AddCamera(const Scene& place, const StoredFields& fields = {}) {
    // The given fields are set last, so they override the blue background and the clear flags.
    SetFields(AddComponent(place, "Camera", {{"m_ClearFlags", 2}, {"m_BackGroundColor", Color(0, 0, 1, 1)}}), fields);
}

// The view axis meets the floor at the origin, since 5 / tan 32° = 8, and no object stands in its
// way there. The depth test relies on that for its middle pixels.
void AddCourtyard(const Scene& scene) {
    AddCamera(PlaceTurned(scene, {0, 5, -8}, {32, 0, 0}));
    AddShape(Place(scene, "Floor"), "New-Plane.fbx",
             MakeMaterialOf("Diffuse", {1, 1, 1, 1}, MakeChecker(0xFFC0C0C0, 0xFF909090)));
    AddShape(PlaceTurned(scene, {-1.5f, 0.5f, 0}, {0, 30, 0}), "Cube.fbx",
             MakeMaterialOf("Diffuse", {1, 0.5f, 0.3f, 1}));
    AddShape(Place(scene, "Ball", {1.5f, 1, 0}), "New-Sphere.fbx", MakeMaterialOf("Diffuse", {0.4f, 0.7f, 1, 1}));
    AddShape(Place(scene, "Post", {0, 1, 2}), "New-Capsule.fbx", MakeMaterialOf("Diffuse"));
    AddShape(Place(scene, "Pane", {0, 0.6f, -2.5f}), "Quad.fbx",
             MakeMaterialOf("Transparent/Diffuse", {0, 1, 0, 0.5f}));
}

/// The courtyard under one light.
LevelSource MakeLitLevel(const char* name, int type, bool hasCookie) {
    // Captures by value, because the level is built after this function has returned.
    auto make = [=](const Scene& scene) {
        AddCourtyard(scene);
        const PackedObject light = AddComponent(PlaceTurned(scene, {-4, 4, -1.5f}, {42, 70, 0}), "Light",
                                                {{"m_Type", type},
                                                 {"m_Range", 20},
                                                 {"m_SpotAngle", 80},
                                                 {"m_Intensity", type == kDirectional ? 0.5 : 1.5},
                                                 {"m_Shadows.m_Type", 2}});
        if (!hasCookie) return;
        // A point light takes a cube map, the others a flat texture. The squares differ in alpha
        // alone, 255 against 64, so the pattern shows only if the cookie is read from alpha.
        Texture2D* cookie = type == kPoint ? MakeChecker<Cubemap>(~0u, 0x40FFFFFF) : MakeChecker(~0u, 0x40FFFFFF);
        SetFields(light, {{"m_Cookie", cookie}});
    };
    return {name, make};
}

// The largest difference in one of red, green and blue. Alpha is left out: 0xFF000010 and
// 0x00000000 are 16 apart.
int GetDistance(uint32_t a, uint32_t b) {
    int distance = 0;
    for (int shift : {0, 8, 16}) distance = std::max(distance, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
    return distance;
}
MATCHER_P(IsNear, color, "") { return GetDistance(arg, color) <= 3; }
// Needed beside IsNear, which doesn't look at alpha.
MATCHER(IsOpaque, "") { return arg >> 24 == 255; }

/// The fraction of the pixels that are plainly different.
float Compare(const Picture& a, const Picture& b) {
    constexpr int kTolerance = 16;
    int count = 0;
    for (size_t i = 0; i < a.size(); ++i) count += GetDistance(a[i], b[i]) > kTolerance;
    return float(count) / float(a.size());
}

/// Shows the view-space normal in red and green, and the depth in blue: from the one texture on the left, from the
/// other on the right.
constexpr char kShowDepth[] = R"(Shader "Show Depth" { SubShader { Tags { "Queue" = "Overlay" } Pass {
    ZTest Always ZWrite Off
    #program
    #include "Common.glsl"
    uniform sampler2D _CameraDepthNormalsTexture;
    varying vec2 uv;

    vec4 vertex() {
        uv = _glesMultiTexCoord0.xy;
        return vec4((uv * 2.0 - 1.0) * vec2(1.0, _ProjectionParams.x), 0.0, 1.0);
    }
    vec4 fragment() {
        vec4 texel = texture2D(_CameraDepthNormalsTexture, uv);
        return vec4(texel.xy, uv.x < 0.5 ? DecodeFloatRG(texel.zw) : SceneDepth01(uv), 1.0);
    }
    #endprogram
} } })";

struct Pictures : testing::TestWithParam<int> {
    void Play(const std::vector<LevelSource>& levels) {
        // The game has to exist before the next lines, which write to its current quality
        // settings. A test that wants other values sets them after Play().
        game.emplace(levels, PackedGame::Options{.api = GetParam(), .width = kSize, .height = kSize});
        GetQuality().shadows = GetQuality().shadowResolution = GetQuality().pixelLightCount = 2;
        GetQuality().shadowDistance = 30;
    }
    Picture Draw() {
        game->RunFrames();
        return GetShownPixels(*game);
    }
    // The manager hands out a const reference. Casting that away lets a test change the current
    // setting in place, for the frames that follow.
    static QualitySetting& GetQuality() { return const_cast<QualitySetting&>(GetQualitySettings().GetCurrent()); }
    // Looked up at each call, since loading a level replaces the camera. at() throws if there is
    // none on screen.
    static Camera& GetCamera() { return *GetRenderManager().GetOnscreenCameras().at(0).Deref(); }

    std::optional<PackedGame> game;
};
} // namespace

INSTANTIATE_TEST_SUITE_P(Devices, Pictures, testing::Values(2, 3, kOnMetal), testing::PrintToStringParamName());

// Without a bound on the cookie's coordinates, a software rasteriser takes hours for this.
TEST_P(Pictures, ASpotLightsCookieBearsAnisotropicFilteringBesideTheLight) {
    auto make = [](const Scene& scene) {
        AddCourtyard(scene);
        // White in all its texels, so the kind of filtering must not change the picture. The light
        // stands low among the objects with a wide cone: where the distance along its axis nears
        // zero, the projected coordinates grow without limit.
        Texture2D* cookie = MakeChecker(~0u, ~0u);
        cookie->SetWrapMode(kTexWrapClamp);
        cookie->SetAnisoLevel(9);
        AddComponent(PlaceTurned(scene, {-1, 1, -1}, {10, 80, 0}), "Light",
                     {{"m_Type", kSpot}, {"m_SpotAngle", 120}, {"m_Cookie", cookie}});
    };
    Play({{"Grazing", make}});
    const Picture filtered = Draw();
    // A static setting that applies to textures at large, so it is switched after the filtered
    // picture has been taken.
    Texture::SetAnisotropicFilteringMode(kAnisoDisabled);
    EXPECT_LT(Compare(filtered, Draw()), 0.01f);
}

TEST_P(Pictures, EveryKindOfLightLooksTheSameForwardAndDeferred) {
    const std::vector<LevelSource> levels = {
        MakeLitLevel("Sun", kDirectional, false), MakeLitLevel("SunCookie", kDirectional, true),
        MakeLitLevel("Lamp", kPoint, false),      MakeLitLevel("LampCookie", kPoint, true),
        MakeLitLevel("Spot", kSpot, false),       MakeLitLevel("SpotCookie", kSpot, true),
    };
    Play(levels);
    // Starts out as all zeros, so that the first level too has something to differ from. After
    // that, each light is held against the one before it in the list, and a cookie against the
    // same light without one: a cookie that had no effect would fail here.
    Picture previous(kSize * kSize);
    for (const LevelSource& level : levels) {
        SCOPED_TRACE(level.name);
        game->LoadLevel(level.name.c_str());
        // Drawn without shadows first, then with them. The share of pixels that changes must lie
        // between 0.5 and 8 percent: less would mean that the shadows are absent, more that lit
        // surfaces shadow themselves.
        GetQuality().shadows = 0;
        const Picture unshadowed = Draw();
        GetQuality().shadows = 2;
        const Picture forward = Draw();
        EXPECT_GT(Compare(forward, previous), 0.05f);
        EXPECT_GT(Compare(forward, unshadowed), 0.005f);
        EXPECT_LT(Compare(forward, unshadowed), 0.08f); // no shadow acne

        // Comes after the forward pictures, which rely on the path that the level's camera starts
        // with.
        GetCamera().SetRenderingPath(kRenderPathDeferred);
        for (bool hdr : {false, true}) {
            GetCamera().SetHDR(hdr);
            // Both rounds are held against the same forward picture, so HDR must not change the
            // look either.
            EXPECT_LT(Compare(Draw(), forward), 0.01f);
        }
        previous = forward;
    }
}

TEST_P(Pictures, VertexLightingAgreesWithPixelLightingUnderTheSun) {
    Play({MakeLitLevel("Sun", kDirectional, false)});
    // Without shadows, the two pictures can differ by the lighting alone.
    GetQuality().shadows = 0;
    const Picture forward = Draw();
    GetCamera().SetRenderingPath(kRenderPathVertexLit);
    EXPECT_LT(Compare(Draw(), forward), 0.002f);
}

TEST_P(Pictures, AHeadlightKeepsItsConeWhereItIsOnlyLitAtVertices) {
    Play({MakeLitLevel("Spot", kSpot, false)});
    // With no pixel lights allowed, the forward path has to light the spot at the vertices too,
    // which makes it comparable with the vertex-lit path.
    GetQuality().shadows = GetQuality().pixelLightCount = 0;
    const Picture forward = Draw();
    GetCamera().SetRenderingPath(kRenderPathVertexLit);
    EXPECT_LT(Compare(Draw(), forward), 0.002f);
}

TEST_P(Pictures, ALampThatIsOnlyLitAtVerticesEndsAtItsRange) { // the next tile of the floor isn't lit at all
    Play({{"Lamp", [](const Scene& scene) {
               // Black ambient light leaves the lamp as the one source, so floor beyond its reach
               // must come out black.
               SetFields(GetManager("RenderSettings"), {{"m_AmbientLight", Color(0, 0, 0, 1)}});
               // Looks straight down on 8 units of floor across 256 pixels, which is 32 pixels to
               // a unit, with the lamp over the middle.
               AddCamera(PlaceTurned(scene, {0, 9, 0}, {90, 0, 0}), {{"orthographic", true}, {"orthographic size", 4}});
               AddShape(Place(scene, "Floor"), "New-Plane.fbx", MakeMaterialOf("Diffuse"));
               // At a height of 3, a range of 4 reaches √(16 − 9) = 2.6 units along the floor.
               AddComponent(Place(scene, "Lamp", {0, 3, 0}), "Light", {{"m_Range", 4}, {"m_Intensity", 4}});
           }}});
    GetQuality().pixelLightCount = 0;
    const Picture picture = Draw();
    EXPECT_GT(GetDistance(picture[kMiddle * kSize + kMiddle], 0), 100);
    // Column 10 is (10 − 128) / 32 = −3.7 units from the middle, out of the lamp's range. The blue
    // background would fail here too, so this pixel has to be floor.
    EXPECT_THAT(picture[kMiddle * kSize + 10], IsNear(0u));
}

TEST_P(Pictures, BothSkiesShowTheFaceThatTheCameraLooksAt) {
    // By the faces of a cube map: +X, -X, +Y, -Y, +Z, -Z.
    static constexpr uint32_t kColors[] = {kRed, 0xFFFFFF00, kGreen, kMagenta, 0xFFFFFFFF, 0xFF00FFFF};
    static constexpr const char* kTextures[] = {"_RightTex", "_LeftTex", "_UpTex", "_DownTex", "_FrontTex", "_BackTex"};
    // In the order of kColors: entry i turns the camera towards face i, so a yaw of 90 looks along
    // +X and a pitch of −90 looks up.
    const Vector3 angles[] = {{0, 90, 0}, {0, -90, 0}, {-90, 0, 0}, {90, 0, 0}, {0, 0, 0}, {0, 180, 0}};

    auto makeLevel = [](const char* shader) {
        // The level is named after the shader without its prefix: "Sky/Cube Map" becomes "Cube
        // Map".
        return LevelSource{shader + strlen("Sky/"), [=](const Scene& scene) {
                               Material* sky = MakeMaterialOf(shader);
                               sky->GetSavedProperties().colors[{"_Tint"}] = {1, 1, 1, 0.5f}; // opaque all the same
                               auto& textures = sky->GetSavedProperties().textures;
                               // The material gets the cube map as well as the six flat textures,
                               // so one builder serves both shaders.
                               textures[{"_Tex"}].texture =
                                   MakeTexture<Cubemap>(4, [](int face, int, int) { return kColors[face]; });
                               for (int face = 0; face < 6; ++face)
                                   textures[{kTextures[face]}].texture =
                                       MakeTexture(4, [=](int, int, int) { return kColors[face]; });
                               // Fog is on and the camera stands 50 units off the origin. Neither
                               // may show: the sky must stay untinted and centred on the camera.
                               SetFields(GetManager("RenderSettings"), {{"m_SkyboxMaterial", sky}, {"m_Fog", true}});
                               AddCamera(Place(scene, "Eye", {50, 0, 0}), {{"m_ClearFlags", 1}});
                           }};
    };
    const std::vector<LevelSource> levels = {makeLevel("Sky/Six Sided"), makeLevel("Sky/Cube Map")};
    Play(levels);
    for (const LevelSource& level : levels) {
        game->LoadLevel(level.name.c_str());
        for (int face = 0; face < 6; ++face) {
            UlmarEngine::GameObject::Find("Eye")->transform()->SetLocalRotation(Quaternion::Euler(angles[face]));
            // The whole picture has to be one colour, which holds as long as the view is narrower
            // than the 90 degrees that a face spans.
            EXPECT_THAT(Draw(), testing::Each(testing::AllOf(IsNear(kColors[face]), IsOpaque()))) << level.name << face;
        }
    }
}

TEST_P(Pictures, AMaterialScrollsAndTintsItsTextureInUnlitShadersToo) {
    constexpr const char* kShaders[] = {"Diffuse", "Sprites/Default", "Particles/Additive", "Particles/Alpha Blended",
                                        "UI/Default"};
    constexpr int kWidth = kSize / 8; // of a belt
    Play({{"Belts", [&](const Scene& scene) {
               // The view is 8 units wide and starts at x = −0.5, so belt i, one unit wide around
               // x = i, fills the 32 columns from 32 * i. The background is black, so that the
               // additive shader adds to nothing.
               AddCamera(Place(scene, "Eye", {3.5f, 0, -5}),
                         {{"orthographic", true}, {"orthographic size", 4}, {"m_BackGroundColor", Color(0, 0, 0, 0)}});
               Texture2D* halves = MakeTexture(2, [](int, int x, int) { return x ? ~0u : 0xFF000000; });
               halves->SetFilterMode(kTexFilterPoint);
               for (int i = 0; i < 5; ++i) {
                   Material* material = MakeMaterialOf(kShaders[i], {1, 0, 0, 1}, halves);
                   // Half a texture's shift swaps the halves. A quarter into the belt, u = 0.25 +
                   // 0.5 = 0.75 reads the white texel; at three quarters, 1.25 wraps round to the
                   // black one.
                   material->GetSavedProperties().textures[{"_MainTex"}].offset = {0.5f, 0};
                   AddShape(Place(scene, "Belt", {float(i), 0, 0}), "Quad.fbx", material);
               }
           }}});
    const Picture picture = Draw();
    for (int i = 0; i < 5; ++i) {
        const auto redAt = [&](int x) { return int(picture[size_t(kMiddle * kSize + kWidth * i + x)] & 0xFF); };
        EXPECT_GT(redAt(kWidth / 4), redAt(kWidth * 3 / 4) + 30) << kShaders[i];
        // The mask keeps green and blue, which the red tint must have removed from the white half.
        EXPECT_EQ(picture[size_t(kMiddle * kSize + kWidth * i + kWidth / 4)] & 0xFFFF00, 0u) << kShaders[i];
    }
}

TEST_P(Pictures, WhatIsSeeThroughKeepsTheAlphaRight) { // for a canvas that shows the picture, as a map or a portrait
    constexpr const char* kShaders[] = {"Transparent/Diffuse", "Particles/Alpha Blended", "UI/Default",
                                        "Unlit/Transparent Colored"};
    Play({{"Portrait", [&](const Scene& scene) {
               // The view is 4 units wide, 64 pixels to a unit, and starts at x = −0.5, so strip i
               // is centred on column 64 * i + 32.
               AddCamera(Place(scene, "Eye", {1.5f, 0, -5}),
                         {{"orthographic", true}, {"orthographic size", 2}, {"m_BackGroundColor", Color(0, 0, 0, 0)}});
               // Covers the upper half of the view, from y = 0 to 2. The strips reach from −1.5 to
               // 1.5, so each lies partly over the wall and partly over the empty background.
               const Scene wall = Place(scene, "Wall", {1.5f, 1, 1});
               wall->SetLocalScale({4, 2, 1});
               Texture2D* veil = MakeTexture(2, [](int, int, int) { return 0x80FFFFFF; });
               AddShape(wall, "Cube.fbx", MakeMaterialOf("Diffuse", {1, 1, 1, 0.5f}, veil)); // opaque all the same
               for (int i = 0; i < 4; ++i) {
                   const Scene strip = Place(scene, "Veil", {float(i), 0, 0});
                   strip->SetLocalScale({0.5f, 3, 1});
                   AddShape(strip, "Quad.fbx", MakeMaterialOf(kShaders[i], {1, 1, 1, 1}, veil));
               }
           }}});
    for (RenderingPath path : {kRenderPathForward, kRenderPathVertexLit, kRenderPathDeferred}) {
        GetCamera().SetRenderingPath(path);
        const Picture picture = Draw();
        for (int i = 0; i < 4; ++i) {
            const auto alphaAt = [&](int y) { return int(picture[size_t(y * kSize + 64 * i + 32)] >> 24); };
            EXPECT_EQ(alphaAt(kMiddle + 64), 255) << path << kShaders[i];
            // One unit below the middle, the veil's 128 lies over alpha 0 and must arrive whole.
            // Blending alpha like a colour would multiply it by itself: 128 * 128 / 255 = 64 here,
            // and 191 instead of 255 over the wall.
            EXPECT_NEAR(alphaAt(kMiddle - 64), 128, 1) << path << kShaders[i];
        }
    }
}

TEST_P(Pictures, TheClearQuadClearsTheBuffersOfItsFlags) {
    Play({{"Clear", [](const Scene& scene) {
               // Before the clear: these fill colour, depth and stencil. The wall draws as the error shader.
               AddCamera(Place(scene, "Eye"));
               AddShape(Place(scene, "Wall", {0, 0, 0.6f}), "Quad.fbx", nullptr);
               PackShader(R"(Shader "Mark" { SubShader { Pass { ColorMask 0 Stencil { Ref 1 Pass Replace } } } })");
               // Writes no colour, but sets the stencil to 1 and leaves a depth nearer than the
               // quads behind it.
               AddShape(Place(scene, "Mark", {0, 0, 0.5f}), "Quad.fbx", MakeMaterialOf("Mark"));

               // After it: one quad shows when the depth is clear, the other when the stencil is.
               AddShape(Place(scene, "Depth", {-1, 0, 3}), "Quad.fbx", MakeMaterialOf("Sprites/Default", {0, 1, 0, 1}));
               // Ignores depth and passes where the stencil is 0, so it shows nothing until the
               // mark's 1 has been cleared.
               PackShader(R"(Shader "Unmarked" { SubShader { Tags { "Queue" = "Transparent" } Pass {
                   ZTest Always Color (0, 1, 0) Stencil { Ref 0 Comp Equal }
               } } })");
               AddShape(Place(scene, "Stencil", {1, 0, 3}), "Quad.fbx", MakeMaterialOf("Unmarked"));
           }}});
    struct : CameraRenderable {
        uint32_t flags = 0;
        // Clears to red, which is neither the wall's magenta nor the quads' green, so each outcome
        // can be told apart.
        void RenderRenderable(const CullResults&) override { GraphicsHelper::ClearWithQuad(flags, {1, 0, 0, 1}); }
    } clear;
    // The alpha-test queue puts the clear after the wall and the mark, and before the two quads
    // that probe its effect.
    GetRenderManager().AddCameraRenderable(clear, kAlphaTestRenderQueue);
    // Starts at 0, where nothing is cleared: the wall's magenta must then show at all three
    // pixels.
    for (; clear.flags <= kClearAll; ++clear.flags) {
        SCOPED_TRACE(clear.flags);
        game->RunFrames();
        const uint32_t background = clear.flags & kClearColor ? kRed : kMagenta;
        EXPECT_EQ(game->GetPixel(kMiddle, kMiddle), background);
        EXPECT_EQ(game->GetPixel(kSize / 4, kMiddle), clear.flags & kClearDepth ? kGreen : background);
        EXPECT_EQ(game->GetPixel(kSize * 3 / 4, kMiddle), clear.flags & kClearStencil ? kGreen : background);
    }
    // The manager was given a local object, so it has to let go of it before the test returns. A
    // failed EXPECT doesn't leave the function, so this line is still reached.
    GetRenderManager().RemoveCameraRenderable(clear);
}

TEST_P(Pictures, FogHidesAddedLightsToo) {
    Play({{"Fog", [](const Scene& scene) {
               // Borrows the builder of a lit level and runs it at once, so the name doesn't
               // matter.
               MakeLitLevel("", kPoint, false).make(scene);
               SetFields(GetManager("RenderSettings"),
                         {{"m_Fog", true}, {"m_FogDensity", 1}, {"m_FogColor", Color(0, 0, 1, 1)}});
           }}});
    for (RenderingPath path : {kRenderPathVertexLit, kRenderPathForward, kRenderPathDeferred}) {
        GetCamera().SetRenderingPath(path);
        // Fog and background are the same blue, so the courtyard must vanish into it. A pass that
        // adds a light on top has to fade out with the fog, or its objects would shine through.
        // Compare() still lets a channel be off by 16.
        EXPECT_EQ(Compare(Draw(), Picture(kSize * kSize, kBlue)), 0) << path;
    }
}

TEST_P(Pictures, EveryPathReadsTheLightmapTheSame) {
    Play({{"Baked", [](const Scene& scene) {
               AddCamera(PlaceTurned(scene, {0, 5, -8}, {32, 0, 0}));
               Material* material = MakeMaterialOf("Diffuse", {1, 0.5f, 1, 1}, MakeChecker(~0u, 0xFF808080));
               // Tiling and offset differ between the two axes, so swapping or dropping one of
               // them moves the picture.
               SetFields(AddShape(Place(scene, "Floor"), "New-Plane.fbx", material),
                         {{"m_LightmapIndex", 0}, {"m_LightmapTilingOffset", {0.5, 0.25, 0.25, 0.5}}});
               // With this alpha, RGBM's factor of 8 comes to the plain lightmap's 2.
               Texture2D* lightmap = MakeTexture(32, [](int, int x, int y) { return 0x40400000 | x << 10 | y << 2; });
               SetFields(GetManager("LightmapSettings"),
                         {{"m_Lightmaps", std::vector{FieldValue{lightmap, PackedObject()}}}, {"m_LightmapsMode", 0}});
           }}});
    const Picture forward = Draw();
    GetCamera().SetRenderingPath(kRenderPathDeferred);
    EXPECT_LT(Compare(Draw(), forward), 0.001f);
    GetCamera().SetRenderingPath(kRenderPathVertexLit);
    for (bool rgbm : {false, true}) {
        // Switches how the lightmap is decoded. The texels are made to give the same light either
        // way, so both rounds are held against one forward picture.
        gGraphicsCaps.hasRGBMLightmaps = rgbm;
        EXPECT_LT(Compare(Draw(), forward), 0.001f) << rgbm;
    }
}

TEST_P(Pictures, DepthAndNormalsAreTheSameForwardAndDeferred) {
    Play({{"Depth", [](const Scene& scene) {
               AddCourtyard(scene);
               PackShader(kShowDepth);
               // The shader takes the corners from the texture coordinates and not from the quad's
               // position, so it covers the picture. Its Overlay queue draws it after the
               // courtyard.
               AddShape(Place(scene, "Screen"), "Quad.fbx", MakeMaterialOf("Show Depth"));
           }}});
    // Puts the floor's distance of 9.4 at 0.47 of the range, which is 120 of 255: the 0x78 in the
    // blue of the expected colour. The two columns checked lie on either side of the middle, so
    // one reads each texture.
    GetCamera().SetFar(20);
    GetCamera().SetDepthTextureMode(Camera::kDepthTexture | Camera::kDepthNormalsTexture);
    const Picture forward = Draw();
    // The floor in the middle is 9.4 away, and its normal leans 58 degrees up from the view axis.
    for (int x : {kMiddle - 1, kMiddle}) EXPECT_THAT(game->GetPixel(x, kMiddle), IsNear(0xFF78A780));

    GetCamera().SetRenderingPath(kRenderPathDeferred);
    EXPECT_LT(Compare(Draw(), forward), 0.002f);
}

TEST_P(Pictures, SmokeFadesIntoTheWallBehindIt) {
    Play({{"Smoke", [](const Scene& scene) {
               AddCamera(Place(scene, "Eye"), {{"orthographic size", 3}});
               const Scene wall = Place(scene, "Wall", {0, 0, 5});
               SetFields(wall, {{"m_LocalScale", Vector3(9, 9, 1)}});
               // Black, so the brightness of a white puff over it is the puff's opacity.
               AddShape(wall, "Quad.fbx", MakeMaterialOf("Diffuse", {0, 0, 0, 1}));
               for (float side : {-1.0f, 1.0f}) { // the left one touches the wall
                   // The left puff is 0.25 in front of the wall and must come out half faded, as
                   // 0x80. The right one is 1 in front and must keep its full white.
                   const Scene puff = Place(scene, "Puff", {2 * side, 0, side < 0 ? 4.75f : 4});
                   SetFields(puff, {{"m_LocalScale", Vector3(4, 4, 1)}});
                   AddShape(puff, "Quad.fbx", MakeMaterialOf("Particles/Alpha Blended"));
               }
           }}});
    const auto getPuffs = [&] {
        game->RunFrames();
        return std::pair{game->GetPixel(kMiddle / 2, kMiddle), game->GetPixel(kMiddle * 3 / 2, kMiddle)};
    };
    GetQuality().softParticles = true;
    EXPECT_THAT(getPuffs(), testing::Pair(IsNear(~0u), IsNear(~0u))); // without a depth texture
    GetCamera().SetDepthTextureMode(Camera::kDepthTexture);
    EXPECT_THAT(getPuffs(), testing::Pair(IsNear(0xFF808080), IsNear(~0u)));
    GetCamera().SetRenderingPath(kRenderPathDeferred);
    EXPECT_THAT(getPuffs(), testing::Pair(IsNear(0xFF808080), IsNear(~0u)));
    // The depth buffer holds distance differently in an orthographic view, so the fade has to
    // convert it in another way and still give the same result.
    GetCamera().SetOrthographic(true);
    EXPECT_THAT(getPuffs(), testing::Pair(IsNear(0xFF808080), IsNear(~0u)));
}

TEST_P(Pictures, WhatIsSeenOfATerrainsPlantsIsInTheDepthTexture) {
    Play({{"Meadow", [](const Scene& scene) {
               AddCamera(PlaceTurned(scene, {0, 1.5f, 0}, {0, 0, 0}));
               const Scene tree = MakePrefab("Tree");
               AddShape(tree, "New-Sphere.fbx", MakeMaterialOf("Nature/Soft Occlusion"));
               const auto growsFrom = [](float from) {
                   // A strip 2 units wide that ends at z = 5. The two kinds of detail start at x =
                   // 1 and x = 4, so they don't overlap.
                   return [=](float x, float z) { return x > from && x < from + 2 && z < 5 ? 4.f : 0.f; };
               };
               Texture2D* white = MakeChecker(~0u, ~0u);
               TerrainPlan plan;
               plan.size = {64, 1, 64};
               plan.splats = {{white}};
               // Keeps the plants still, since the test compares two pictures that are drawn one
               // after the other.
               plan.waveStrength = 0;
               plan.treeKinds = {{tree}};
               plan.trees = {{0, 2, 8, 4, 4}, {0, 18, 30, 8, 8}}; // the far one as a billboard
               plan.details = {{.texture = white, .dryScale = {1, 2}, .density = growsFrom(1)},
                               {.look = TerrainPlan::Detail::kWaving, .texture = white, .density = growsFrom(4)}};
               // The trees stand √(2² + 8²) = 8 and √(18² + 30²) = 35 units from the camera, on
               // either side of the billboard distance of 20.
               PlaceTerrain(scene, "Ground", {}, MakeTerrainData("Ground", plan), {{"m_TreeBillboardDistance", 20}});
               PackShader(kShowDepth);
               AddShape(Place(scene, "Screen", {0, 0, 5}), "Quad.fbx", MakeMaterialOf("Show Depth"));
           }}});
    // Held on to for the whole loop, which has to switch the object on again while it is inactive.
    const auto screen = UlmarEngine::GameObject::Find("Screen");
    for (RenderingPath path : {kRenderPathForward, kRenderPathDeferred}) {
        GetCamera().SetRenderingPath(path);
        // One texture is enough: the loops below stay in the right half, where the screen's shader
        // reads the depth texture.
        GetCamera().SetDepthTextureMode(Camera::kDepthTexture);
        // The screen would cover the plants, so it is hidden for the first picture and shown for
        // the second.
        screen->SetActive(false);
        const Picture seen = Draw();
        screen->SetActive(true);
        const Picture depths = Draw();
        int plants = 0, missing = 0;
        for (int y = kMiddle + 4; y < kSize; ++y) // above the horizon
            for (int x = kMiddle; x < kSize; ++x) {
                const size_t i = size_t(y * kSize + x);
                plants += seen[i] != kBlue;
                // The shift leaves alpha and blue. 0xFFFF means opaque with a depth of 255, the
                // far end: a plant is seen here, but the depth texture has nothing.
                missing += seen[i] != kBlue && depths[i] >> 16 == 0xFFFF;
            }
        // Guards the next check, which would pass with no plants in view.
        EXPECT_GT(plants, 2000) << path;
        EXPECT_LT(missing, 20) << path;
    }
}
