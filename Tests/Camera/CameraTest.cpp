#include "ScriptApi/Graphics/Camera.h"
#include "Packer/Authoring.h"
#include "Runtime/Camera/CameraUtilities.h"
#include "Runtime/Camera/Effects/Skybox.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/RenderManager.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Modules/PlayerLoopCallbacks.h"
#include "Runtime/Screenshot/Screenshot.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/LoadImage.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Tests/Camera/Stage.h"
#include "Tests/Support/IsNear.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/Support/TestGfxDevice.h"
#include "Tests/Support/TestShaders.h"
#include <fstream>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

RenderTexture* MakeTarget(int width, int height) {
    auto* texture = CreateObject<RenderTexture>();
    texture->SetWidth(width);
    texture->SetHeight(height);
    return texture;
}

Log KeepOnly(Log log, std::string_view message) {
    std::erase_if(log, [&](const std::string& line) { return !line.ends_with(message); });
    return log;
}

class Photographer : public UlmarEngine::ScriptBehaviour {
public:
    static void Describe(Script::Description<Photographer>& type) {
        type.Class<UlmarEngine::ScriptBehaviour>("Test.Photographer");
    }
    void Shoot(const Script::Ref<UlmarEngine::Texture2D>& film, const UlmarEngine::Rect& part) {
        StartCoroutine(WaitAndShoot(film, part));
    }

private:
    static Script::Coroutine WaitAndShoot(Script::Ref<UlmarEngine::Texture2D> film, UlmarEngine::Rect part) {
        co_yield Script::WaitForEndOfFrame();
        film->ReadPixels(part, 0, 0);
        film->Apply();
    }
};

class CameraOnBothDevices : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(ES, CameraOnBothDevices, testing::Values(2, 3));
} // namespace

TEST_P(CameraOnBothDevices, APackedLevelShowsALitCube) {
    auto level = [](auto& scene) {
        using UlmarEngine::Color;
        auto eye = Place(scene, "Eye", {0, 0, -3});
        SetFields(eye->gameObject(), {{"m_Tag", 5}}); // "MainCamera"
        AddComponent(eye, "Camera",
                     {{"m_BackGroundColor", Color(0, 0, 1, 1)}, {"m_RenderingPath", 7}, {"near clip plane", 0}});
        AddComponent(Place(scene, "Sun"), "Light",
                     {{"m_Type", 1}, {"m_Color", Color(1, 0, 0, 1)}, {"m_Intensity", 0.5}});
        SetFields(GetManager("RenderSettings"), {{"m_AmbientLight", Color(0, 0, 0, 1)}});
        const PackedObject paint = MakeAsset("Material", "Paint", {{"m_Shader", Shader::Find("Diffuse")}});
        auto cube = Place(scene, "Cube");
        AddComponent(cube, "MeshFilter", {{"m_Mesh", GetBuiltin("Mesh", "Cube.fbx")}});
        SetFields(AddComponent(cube, "MeshRenderer"), {{"m_Materials", {paint}}});
    };
    PackedGame game({{"Lit", level}}, {.api = GetParam()});
    game.RunFrames();
    EXPECT_EQ(game.GetPixel(2, 2), kBlue);
    EXPECT_EQ(game.GetPixel(32, 32) & 0xFFFFC0, 0xC0u) << "bright red";

    const auto camera = UlmarEngine::Camera::main();
    EXPECT_EQ(camera->nearClipPlane(), 0.01f);
    EXPECT_EQ(camera->pixelRect().width, 64);
    EXPECT_EQ(UlmarEngine::Camera::allCamerasCount(), 1);
}

TEST_P(CameraOnBothDevices, AScriptReadsThePictureAtTheEndOfAFrame) {
    using namespace UlmarEngine;
    auto level = [](auto& scene) {
        for (const bool isTop : {false, true})
            AddComponent(Place(scene, "Eye"), "Camera",
                         {{"m_BackGroundColor", isTop ? Color::red() : Color::green()},
                          {"m_NormalizedViewPortRect", {0, isTop ? 0.75 : 0, 1, isTop ? 0.25 : 0.75}}});
    };
    PackedGame game({{"Stripes", level}}, {.api = GetParam(), .registerScripts = RegisterTypes<Photographer>});
    const Ref<UlmarEngine::Texture2D> film =
        New<UlmarEngine::Texture2D>(4, 4, UlmarEngine::TextureFormat::RGB24, false);
    New<UlmarEngine::GameObject>("Photographer")->AddComponent<Photographer>()->Shoot(film, {10, 46, 4, 4});
    game.RunFrames();
    const Script::Array<Color> pixels = film->GetPixels();
    EXPECT_TRUE(pixels[4] == Color::green() && pixels[8] == Color::red());
}

TEST_P(CameraOnBothDevices, CamerasShareTheScreenByViewportAndClearMode) {
    Stage stage(GetParam());
    stage.AddCamera().SetCullingMask(0);
    Camera& corner = stage.AddCamera();
    corner.SetNormalizedViewportRect({0.5f, 0.5f, 1, 1});
    corner.SetBackgroundColor({0, 1, 0, 1});
    stage.AddQuad("Quad", {0, 0, 1});
    stage.RunFrames();
    EXPECT_EQ(corner.GetPixelRect(), (Rectf{32, 32, 32, 32}));
    EXPECT_EQ(stage.GetPixel(30, 30), kBlue);
    EXPECT_EQ(stage.GetPixel(34, 34), kGreen);
    EXPECT_EQ(stage.GetPixel(48, 48), kRed);

    corner.SetClearFlags(Camera::kClearDepthOnly);
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(34, 34), kBlue);
    EXPECT_EQ(stage.GetPixel(48, 48), kRed);
}

TEST_P(CameraOnBothDevices, TheSkyFillsWhatOpaqueObjectsLeave) {
    Stage stage(GetParam());
    Camera& camera = stage.AddCamera();
    stage.AddQuad("Quad", {0, 0, 900}, kRed, 900);
    std::string sixSided = "Shader \"Six\" { SubShader { Cull Off ZWrite Off Pass { Color (0,1,0,1) } ";
    for (int face = 1; face < 6; ++face) sixSided += "Pass { Color (1,1,1,1) } ";
    Skybox* sky = camera.GetGameObject()->AddComponent<Skybox>();

    sky->SetMaterial(MakeMaterial(sixSided + "} }"));
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(4, 4), kGreen);
    EXPECT_EQ(stage.GetCenter(), kRed);
    sky->SetMaterial(MakeMaterial("Shader \"One\" { SubShader { Cull Off ZWrite Off Pass { Color (1,1,0,1) } } }"));
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(4, 4), kYellow);
    camera.SetClearFlags(Camera::kClearSolidColor);
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(4, 4), kBlue);
}

TEST_P(CameraOnBothDevices, ATargetTextureIsDrawnFirstAndItsEndReturnsTheCameraToTheScreen) {
    Stage stage(GetParam());
    stage.AddCamera();
    Camera& monitor = stage.AddCamera();
    RenderTexture* picture = MakeTarget(32, 16);
    monitor.SetDepth(5);
    monitor.SetCullingMask(0);
    monitor.SetBackgroundColor({0, 1, 0, 1});
    monitor.SetTargetTexture(picture);
    EXPECT_EQ(monitor.GetAspect(), 2);
    Material* screen = MakeMaterial(
        R"(Shader "S" { Properties { _MainTex ("", 2D) = "white" {} } SubShader { Pass { SetTexture [_MainTex] { combine texture } } } })");
    screen->SetTexture(FastPropertyName("_MainTex"), picture);
    stage.AddQuad("Screen", {0, 0, 1}).SetMaterialPPtr(0, screen);
    stage.RunFrames();
    EXPECT_EQ(stage.GetCenter(), kGreen);
    EXPECT_EQ(stage.GetPixel(2, 2), kBlue);

    DestroyObjectChecked(picture);
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(2, 2), kGreen);
    EXPECT_EQ(monitor.GetAspect(), 1);
}

TEST(Camera, TargetBuffersThatGoAwayGiveWayToTheScreen) {
    Stage stage;
    Camera& camera = stage.AddCamera();
    RenderTexture* texture = MakeTarget(8, 4)->EnsureCreated();
    const Camera::TargetBuffer color = {texture->GetColorSurface(), texture->GetInstanceID()};
    const Camera::TargetBuffer depth = {texture->GetDepthSurface(), texture->GetInstanceID()};
    camera.SetTargetBuffers({&color, 1}, depth);
    stage.RunFrames();
    EXPECT_EQ(camera.GetPixelRect().width, 8);
    EXPECT_NE(stage.GetCenter(), kBlue);
    gPlayerLoopCallbacks.stopDrawingInto(color.surface, nullptr);
    EXPECT_EQ(camera.GetPixelRect().width, 64);

    camera.SetTargetBuffers({&color, 1}, depth);
    texture->Release();
    stage.RunFrames();
    EXPECT_EQ(stage.GetCenter(), kBlue);
    texture->EnsureCreated(); // its new colours may take the old depth's memory, which must not pass for depth
    stage.RunFrames();
}

TEST(Camera, PointsGoBetweenWorldScreenAndViewport) {
    Stage stage;
    Camera& camera = stage.AddCamera();
    camera.SetNormalizedViewportRect({0.5f, 0, 0.5f, 0.5f});
    GetTransform(camera).SetPosition({1, 2, 3});
    GetTransform(camera).SetLocalEulerAngles({0, 90, 0});
    GetTransform(camera).SetLocalScale({3, 3, 3});
    const Vector3f point = {11, 7, -7}; // 10 ahead, at the right edge, half way up
    EXPECT_THAT(camera.WorldToScreenPoint(point), IsNear(Vector3f{64, 24, 10}));
    EXPECT_THAT(camera.WorldToViewportPoint(point), IsNear(Vector3f{1, 0.75f, 10}));
    EXPECT_THAT(camera.ViewportToWorldPoint({1, 0.75f, 10}), IsNear(point));
    EXPECT_THAT(camera.ScreenPointToRay({48, 16}).origin, IsNear(Vector3f{1.3f, 2, 3}));
    EXPECT_THAT(camera.ScreenPointToRay({64, 24}).direction, IsNear(Normalize(point - camera.GetPosition())));
    EXPECT_NEAR(camera.CalculateFarPlaneWorldSpaceLength(), 2000, 0.5f);

    camera.SetOrthographic(true);
    const Ray ray = camera.ScreenPointToRay({64, 32});
    EXPECT_THAT(ray.origin, IsNear({1.3f, 7, -2}, 1e-3f));
    EXPECT_THAT(ray.direction, IsNear(Vector3f{1, 0, 0}));

    Matrix4x4f projection;
    projection.SetPerspective(40, 1, 2, 50);
    camera.SetProjectionMatrix(projection);
    EXPECT_NEAR(camera.GetProjectionNear(), 2, 1e-3f);
    EXPECT_NEAR(camera.GetProjectionFar(), 50, 1e-2f);
    EXPECT_NEAR(camera.GetProjectionMatrixForNear(7).Get(1, 1), projection.Get(1, 1), 1e-4f);
    projection.SetScale({0, 0, 0});
    camera.SetProjectionMatrix(projection);
    EXPECT_EQ(camera.ScreenToWorldPoint({1, 1, 1}), Vector3f());
    EXPECT_EQ(camera.ScreenPointToRay({1, 1}).direction, (Vector3f{0, 0, 1}));
}

TEST(Camera, RectanglesAreRoundedByTheirEdgesAndFlippedForDevicesThatStartAtTheTop) {
    EXPECT_EQ(RoundRectToPixels({0.4f, 0.6f, 10.2f, 10.2f}), (RectInt{0, 1, 11, 10}));
    struct TopDownDevice : TestGfxDevice {
        TopDownDevice() : TestGfxDevice(kGfxRendererMetal) {}
        int GetActiveTargetHeight() override { return 100; }
    } device;
    EXPECT_EQ(FlipRectYForCurrentTarget(device, {1, 10, 2, 20}), (RectInt{1, 70, 2, 20}));
    EXPECT_EQ(FlipRectYForCurrentTarget(device, {1, 90, 2, 20}), (RectInt{1, 0, 2, 10}));
}

TEST(Camera, ScriptsHearTheStepsOfARenderInOrder) {
    Stage stage;
    stage.Watch(stage.AddCamera("C"));
    stage.Watch(stage.AddQuad("Q", {0, 0, 1}));
    stage.RunFrames();
    EXPECT_THAT(stage.TakeLog(), ElementsAre("C.OnPreCull", "Q.OnBecameVisible", "Q.OnWillRenderObject",
                                             "C.OnPreRender", "C.OnPostRender", "C.OnRenderObject"));
    const Vector4f* values = GetGfxDevice().GetBuiltinParamValues().vectors;
    EXPECT_EQ(values[BuiltinVector("_ProjectionParams")], (Vector4f{1, 0.3f, 1000, 0.001f}));
}

TEST(Camera, CamerasRenderByDepthAndChangesWaitForTheEndOfThePass) {
    Stage stage;
    Camera &a = stage.AddCamera("A"), &b = stage.AddCamera("B"), &c = stage.AddCamera("C"), &d = stage.AddCamera("D");
    d.SetEnabled(false);
    c.SetDepth(-1);
    stage.Watch(b);
    stage.Watch(c);
    stage.Watch(d);
    stage.Watch(a, [&, isFirst = std::make_shared<bool>(true)](const std::string& message) {
        if (message != "OnPostRender" || !std::exchange(*isFirst, false)) return;
        DestroyObjectChecked(b.GetGameObject());
        d.SetEnabled(true);
        c.SetDepth(0);
    });
    stage.RunFrames();
    EXPECT_THAT(KeepOnly(stage.TakeLog(), "OnPreRender"), ElementsAre("C.OnPreRender", "A.OnPreRender"));
    EXPECT_EQ(GetRenderManager().GetOnscreenCameras().size(), 3u);
    stage.RunFrames();
    EXPECT_THAT(KeepOnly(stage.TakeLog(), "OnPreRender"),
                ElementsAre("A.OnPreRender", "D.OnPreRender", "C.OnPreRender"));
}

TEST(Camera, ItMayBeDestroyedFromAnyOfItsCallbacks) {
    Stage stage;
    Renderer& quad = stage.AddQuad("Q", {0, 0, 1});
    Camera* camera = nullptr;
    std::string fatal;
    auto react = [&](const std::string& message) {
        if (message == fatal) DestroyObjectChecked(camera->GetGameObject());
    };
    stage.Watch(quad, react);
    for (const char* message :
         {"OnPreCull", "OnWillRenderObject", "OnPreRender", "opaque", "OnPostRender", "OnRenderObject", "final"}) {
        fatal = message;
        camera = &stage.AddCamera();
        stage.Watch(*camera, react);
        stage.AddFilter(*camera, Stage::kOpaqueFilter, [&](auto...) { react("opaque"); });
        stage.AddFilter(*camera, Stage::kFinalFilter, [&](auto...) { react("final"); });
        stage.RunFrames();
        EXPECT_THAT(GetRenderManager().GetOnscreenCameras(), IsEmpty()) << message;
        gPlayerLoopCallbacks.collectRenderTextures(0);
        EXPECT_EQ(RenderTexture::GetMemoryOfCreated(), 0) << message;
    }
    fatal.clear();
}

TEST(Camera, ItAndItsLightMayBeDestroyedWhileShadowsAreDrawn) {
    Stage stage;
    for (const char* victimName : {"Camera", "Sun"}) {
        Camera& camera = stage.AddCamera();
        Light* sun = GameObject::Create("Sun")->AddComponent<Light>();
        SetFields(sun, {{"m_Type", kLightDirectional}, {"m_Shadows.m_Type", 1}});
        sun->AwakeAfterLoad(kAwakeFieldsWritten);
        Renderer &wall = stage.AddQuad("Wall", {0, 0, 3}), &caster = stage.AddQuad("Caster", {0, 0, -1});
        for (Renderer* renderer : {&wall, &caster}) renderer->SetMaterialPPtr(0, Material::GetDefaultDiffuseMaterial());
        GameObject* victim = victimName == std::string("Sun") ? sun->GetGameObject() : camera.GetGameObject();
        stage.Watch(caster, [&](const std::string& message) { // only its shadow makes it visible
            if (message == "OnBecameVisible") DestroyObjectChecked(std::exchange(victim, nullptr));
        });
        stage.RunFrames(2);
        EXPECT_EQ(victim, nullptr) << victimName;
        DestroySceneObjects();
    }
}

TEST(Camera, AReplacementShaderChoosesItsSubShaderByTag) {
    Stage stage;
    Camera& camera = stage.AddCamera();
    stage.AddQuad("Tagged", {-1, 0, 2}).SetMaterialPPtr(0, stage.MakeColor(kRed, R"("RenderType" = "B")"));
    stage.AddQuad("Untagged", {1, 0, 2});
    Shader* shader = MakeShader(R"(Shader "R" {
        SubShader { Tags { "RenderType" = "A" } Pass { Color (0,1,0,1) } }
        SubShader { Tags { "RenderType" = "B" } Pass { Color (1,1,0,1) } } })");
    for (RenderingPath path : {kRenderPathForward, kRenderPathDeferred}) {
        camera.SetRenderingPath(path);
        camera.SetReplacementShader(shader, "RenderType");
        stage.RunFrames();
        EXPECT_EQ(stage.GetPixel(16, 32), kYellow);
        EXPECT_EQ(stage.GetPixel(48, 32), kBlue);
        camera.SetReplacementShader(shader, "");
        stage.RunFrames();
        EXPECT_EQ(stage.GetPixel(16, 32), kGreen);
        EXPECT_EQ(stage.GetPixel(48, 32), kGreen);
    }
}

TEST(Camera, ARenderingPathThatIsChosenInTheMiddleCountsFromTheNextFrame) {
    Stage stage;
    Camera& camera = stage.AddCamera();
    camera.SetRenderingPath(kRenderPathDeferred);
    stage.AddQuad("Quad", {0, 0, 1});
    stage.Watch(camera, [&](const std::string& message) {
        if (message == "OnPostRender") camera.SetRenderingPath(kRenderPathForward);
    });
    stage.RunFrames();
    EXPECT_EQ(stage.GetCenter(), kRed);
    EXPECT_EQ(camera.GetRenderingPath(), kRenderPathForward);
}

TEST(Camera, ASupersizedScreenshotResolvesWhatLiesBetweenPixels) {
    Stage stage;
    Camera& camera = stage.AddCamera();
    stage.AddQuad("Quad", {0.5f + 0.3f / 32, 0, 1}); // its left edge lies inside pixel 32
    const TemporaryFolder folder;
    const std::string path = folder / "screenshot.png";
    RequestScreenshot(path, 4);
    stage.RunFrames();
    TakePendingScreenshot(); // as the shell does before it presents
    WaitForScreenshotStore();
    std::ifstream file(path, std::ios::binary);
    const std::vector<uint8_t> bytes(std::istreambuf_iterator<char>(file), {});

    auto* picture = CreateObject<Texture2D>();
    ASSERT_TRUE(DecodePNGIntoTexture(*picture, bytes));
    ASSERT_EQ(picture->GetDataWidth(), 256);
    ColorRGBAf edge[2];
    picture->GetPixels(129, 128, 2, 1, 0, edge);
    EXPECT_EQ(edge[0].r, 0);
    EXPECT_EQ(edge[1].r, 1);
    EXPECT_TRUE(camera.IsProjectionImplicit());
}
