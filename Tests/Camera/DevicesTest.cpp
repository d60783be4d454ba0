// What a game does between its frames and in the middle of them, in the real shell: on Metal, and on two threads.
#include "Classes/Ulmar/VideoPlayer.h"
#include "Classes/UlmarAppController.h"
#include "Platform/App/Canvas.h"
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/MeshRenderers/MeshFilter.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Objects/Managers/ManagerSlots.h"
#include "Runtime/Screenshot/Screenshot.h"
#include "Runtime/Settings/PlayerSettings.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Textures/Video/WebCamTexture.h"
#include "Tests/Camera/Stage.h"
#include "Tests/Support/GameShell.h"
#include "Tests/Support/TemporaryFolder.h"
#include "Tests/Support/TestMovie.h"
#include "Tests/Support/TestShaders.h"

namespace {
constexpr Rectf kUpperRight = {0.5f, 0.5f, 0.5f, 0.5f};

void Copy(RenderTexture* source, RenderTexture* destination) { Blit(source, destination); }

Material* MakePicture(Texture* texture) {
    Material* material = MakeMaterial(R"(Shader "Picture" { Properties { _MainTex ("", 2D) = "white" {} }
        SubShader { Pass { SetTexture [_MainTex] { combine texture } } } })");
    material->SetTexture(FastPropertyName("_MainTex"), texture);
    return material;
}

void Paint(Texture2D& texture, const ColorRGBAf& color) {
    const int width = texture.GetDataWidth(), height = texture.GetDataHeight();
    texture.SetPixels(0, 0, width, height, std::vector(size_t(width * height), color), 0);
    texture.Apply(false, false);
}

Texture2D* MakeTexture(int side, const ColorRGBAf& color = {0, 0, 0, 1}) {
    auto* texture = CreateObjectAsleep<Texture2D>();
    texture->InitTexture(side, side, ARGB32);
    texture->AwakeAfterLoad(kAwakeFieldsWritten);
    Paint(*texture, color);
    return texture;
}

uint32_t GetTexel(const Texture2D& texture, int x, int y) {
    ColorRGBAf color;
    texture.GetPixels(x, y, 1, 1, 0, &color);
    return std::bit_cast<uint32_t>(ColorRGBA32::FromColorRGBAf(color));
}

/// The camera sees red in its upper right quarter, and blue elsewhere.
struct OnEveryDevice : testing::TestWithParam<int> {
    /// A later camera that shows a texture on all of the screen.
    Camera& Show(Texture* texture) {
        Camera& viewer = stage.AddCamera("Viewer");
        viewer.SetDepth(1);
        GetTransform(viewer).SetLocalPosition({0, 0, 100});
        stage.AddQuad("Picture", {0, 0, 101}, kWhite, 2).SetMaterialPPtr(0, MakePicture(texture));
        camera.SetFar(50);
        return viewer;
    }
    Camera& AddCameraOn(App::Screen& screen) {
        Camera& added = stage.AddCamera("Second");
        RenderSurfaceHandle color = nullptr, depth = nullptr;
        UlmarGetDisplayRenderingBuffers(&screen, &color, &depth);
        const Camera::TargetBuffer target = {color};
        added.SetTargetBuffers({&target, 1}, {depth});
        return added;
    }
    void OnPostRender(Camera& watched, std::function<void()> function) {
        stage.Watch(watched, [=](const std::string& message) {
            if (message == "OnPostRender") function();
        });
    }
    /// Lower left, lower right, upper left, upper right.
    static std::array<uint32_t, 4> GetCorners(const std::vector<uint32_t>& pixels, size_t side = 64) {
        const size_t low = side / 4, high = side - low;
        return {pixels.at(low * side + low), pixels.at(low * side + high), pixels.at(high * side + low),
                pixels.at(high * side + high)};
    }
    std::array<uint32_t, 4> Draw() {
        stage.RunFrames();
        return GetCorners(GetShownPixels(stage));
    }
    static constexpr std::array<uint32_t, 4> kScene = {kBlue, kBlue, kBlue, kRed};

    Stage stage{GetParam()};
    Camera& camera = stage.AddCamera();
    Renderer& quad = stage.AddQuad("Quad", {0.5f, 0.5f, 1});
};

INSTANTIATE_TEST_SUITE_P(Shell, OnEveryDevice,
                         testing::Values(2 + kOnTwoThreads, 3 + kOnTwoThreads, kOnMetal, kOnMetal + kOnTwoThreads),
                         testing::PrintToStringParamName());
} // namespace

TEST_P(OnEveryDevice, ARenderTextureIsUprightWhateverItsSamplesAndAfterItsRelease) {
    auto* texture = CreateObject<RenderTexture>();
    camera.SetTargetTexture(texture);
    Show(texture);
    for (int samples : {1, 4, 1}) {
        texture->Release();
        texture->SetAntiAliasing(samples);
        EXPECT_EQ(Draw(), kScene) << samples;
        EXPECT_EQ(Draw(), kScene) << samples;
    }
}

TEST_P(OnEveryDevice, ACameraThatNeverClearsPaintsIntoANewRenderTexture) {
    auto* texture = CreateObject<RenderTexture>();
    camera.SetTargetTexture(texture);
    camera.SetClearFlags(Camera::kClearNothing);
    Show(texture);
    EXPECT_EQ(Draw()[3], kRed);
}

TEST_P(OnEveryDevice, PixelsAreReadBackInTheMiddleOfAFrameWhichThenGoesOn) {
    Texture2D* copy = MakeTexture(64);
    OnPostRender(camera, [&] { copy->ReadPixels(0, 0, 16, 64, 48, 0, 0, false, false); });
    Camera& later = stage.AddCamera("Later");
    later.SetDepth(1);
    later.SetCullingMask(0);
    later.SetBackgroundColor({0, 1, 0, 1});
    later.SetNormalizedViewportRect({0, 0, 0.5f, 0.5f});
    EXPECT_EQ(Draw(), (std::array{kGreen, kBlue, kBlue, kRed}));
    EXPECT_EQ(GetTexel(*copy, 48, 8), kBlue);
    EXPECT_EQ(GetTexel(*copy, 48, 24), kRed);

    auto* texture = CreateObject<RenderTexture>();
    texture->SetWidth(64);
    texture->SetHeight(64);
    camera.SetTargetTexture(texture);
    Paint(*copy, {0, 0, 0, 1});
    stage.RunFrames();
    EXPECT_EQ(GetTexel(*copy, 48, 8), kBlue);
    EXPECT_EQ(GetTexel(*copy, 48, 24), kRed);
}

TEST_P(OnEveryDevice, AGrabPassSeesWhatIsBehindIt) {
    stage.AddQuad("Lens", {0, 0, 0.5f}).SetMaterialPPtr(0, MakeMaterial(R"(Shader "Lens" { SubShader {
        Tags { "Queue" = "Transparent" } GrabPass {}
        Pass { SetTexture [_GrabTexture] { constantColor (0,1,0,1) combine texture + constant, constant } } } })"));
    constexpr uint32_t kCyan = kBlue | kGreen;
    constexpr std::array kSeen = {kCyan, kCyan, kCyan, kYellow};
    EXPECT_EQ(Draw(), kSeen);

    camera.SetNormalizedViewportRect(kUpperRight);
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(56, 56), kYellow);
    EXPECT_EQ(stage.GetPixel(56, 40), kCyan);

    camera.SetNormalizedViewportRect({0, 0, 1, 1});
    Behaviour& filter = stage.AddFilter(camera, Stage::kFinalFilter, Copy);
    EXPECT_EQ(Draw(), kSeen) << "under an image filter";
    filter.SetEnabled(false);

    auto* texture = CreateObject<RenderTexture>();
    camera.SetTargetTexture(texture);
    Show(texture);
    EXPECT_EQ(Draw(), kSeen) << "into a texture";
}

TEST_P(OnEveryDevice, AStencilTellsTheFacesApart) {
    Renderer &mirrored = stage.AddQuad("Mirrored", {-0.5f, 0.5f, 1}),
             &turned = stage.AddQuad("Turned", {0.5f, -0.5f, 1});
    GetTransform(mirrored).SetLocalScale({-1, 1, 1});
    GetTransform(turned).SetLocalRotation({0, 1, 0, 0});
    Material* material = MakeMaterial(R"(Shader "Front" { SubShader { Pass {
        Cull Off Color (1,0,0,1) Stencil { CompFront Always CompBack Never } } } })");
    for (Renderer* renderer : {&quad, &mirrored, &turned}) renderer->SetMaterialPPtr(0, material);
    constexpr std::array kSeen = {kBlue, kBlue, kRed, kRed};
    EXPECT_EQ(Draw(), kSeen);

    auto* texture = CreateObject<RenderTexture>();
    camera.SetTargetTexture(texture);
    Show(texture);
    EXPECT_EQ(Draw(), kSeen) << "into a texture";
}

TEST_P(OnEveryDevice, ATextureThatIsRepaintedOrDestroyedAfterItsDrawWasDrawnAsItWas) {
    Texture2D* texture = MakeTexture(4, {1, 0, 0, 1});
    quad.SetMaterialPPtr(0, MakePicture(texture));
    std::function<void()> change = [&] { Paint(*texture, {0, 1, 0, 1}); };
    OnPostRender(camera, [&] { change(); });
    EXPECT_EQ(Draw()[3], kRed);
    change = [&] { DestroyObjectChecked(texture); };
    EXPECT_EQ(Draw()[3], kGreen);
    change = [] {};
    stage.RunFrames();
}

TEST_P(OnEveryDevice, AMeshThatIsReplacedOrDestroyedAfterItsDrawWasDrawnAsItWas) {
    auto* mesh = CreateObject<Mesh>();
    const auto shape = [&](float size) {
        mesh->SetVertices(std::vector<Vector3f>{{-size, -size, 0}, {0, size, 0}, {size, -size, 0}});
        mesh->SetTriangles(std::vector<uint32_t>{0, 1, 2});
    };
    shape(0.4f);
    Renderer& twin = stage.AddQuad("Twin", {-0.5f, 0.5f, 1});
    for (Renderer* renderer : {&quad, &twin}) renderer->GetGameObject()->FindComponent<MeshFilter>()->SetMesh(mesh);
    std::function<void()> change;
    OnPostRender(camera, [&] { change(); });
    for (bool isBatched : {false, true}) {
        if (isBatched) twin.SetMaterialPPtr(0, quad.GetMaterial(0));
        shape(0.4f);
        change = [&] { shape(0); };
        EXPECT_EQ(Draw(), (std::array{kBlue, kBlue, kRed, kRed})) << isBatched;
    }
    shape(0.4f);
    change = [&] { DestroyObjectChecked(mesh); };
    EXPECT_EQ(Draw(), (std::array{kBlue, kBlue, kRed, kRed}));
    change = [] {};
    stage.LoadLevel("Empty");
}

TEST_P(OnEveryDevice, CameraFramesAreShownUntilTheCaptureStops) {
    auto* texture = CreateObject<WebCamTexture>();
    Show(texture);
    for (int use = 0; use < 2; ++use) {
        texture->Play();
        stage.GetMachine().Step(6);
        stage.RunFrames();
        EXPECT_EQ(stage.GetPixel(1, 1), kRed) << "the first colour bar";
        EXPECT_TRUE(texture->IsVideoVerticallyMirrored());
        texture->Stop();
        stage.RunFrames();
        EXPECT_NE(stage.GetPixel(1, 1), kRed);
    }
    texture->Play(); // the capture still runs when the player ends
    stage.GetMachine().Step(6);
}

TEST_P(OnEveryDevice, ASecondDisplayComesChangesItsResolutionAndGoes) {
    App::Screen& screen = stage.GetMachine().ConnectScreen({32, 32});
    Camera& second = AddCameraOn(screen);
    second.SetBackgroundColor({0, 1, 0, 1});
    DisplayConnection& display = *GetAppController()->GetDisplayManager().GetDisplay(&screen);
    for (int side : {32, 16, 32}) {
        UlmarSetDisplayRenderingResolution(&screen, side, side);
        stage.RunFrames();
        for (float order : {1.f, -1.f}) {
            second.SetDepth(order);
            EXPECT_EQ(Draw(), kScene) << side << " " << order;
            EXPECT_EQ(GetCorners(GetShownPixels(display), 32), (std::array{kGreen, kGreen, kGreen, kRed}))
                << side << " " << order;
        }
    }
    stage.GetMachine().DisconnectScreen(screen);
    EXPECT_EQ(Draw(), kScene);
}

TEST_P(OnEveryDevice, ADisplayThatNoCameraDrawsToOrClearsStandsStill) {
    App::Screen& screen = stage.GetMachine().ConnectScreen({32, 32});
    Camera& second = AddCameraOn(screen);
    DisplayConnection& display = *GetAppController()->GetDisplayManager().GetDisplay(&screen);
    for (float green : {0, 0, 0, 1}) {
        for (Camera* each : {&camera, &second}) each->SetBackgroundColor({0, green, 0, 1});
        stage.RunFrames();
    }
    const auto expectStillness = [&] {
        const auto shown = Draw(), shownFurther = GetCorners(GetShownPixels(display), 32);
        for (int frame = 0; frame < 4; ++frame) {
            EXPECT_EQ(Draw(), shown) << frame;
            EXPECT_EQ(GetCorners(GetShownPixels(display), 32), shownFurther) << frame;
        }
    };
    for (Camera* each : {&camera, &second}) each->SetEnabled(false);
    expectStillness();
    for (Camera* each : {&camera, &second}) {
        each->SetEnabled(true);
        each->SetClearFlags(Camera::kClearNothing);
    }
    expectStillness();
}

TEST_P(OnEveryDevice, AColorIsShownAsItIsAlsoInLinearColorSpace) {
    SetFields(GetManagerInSlot(ManagerSlot::PlayerSettings), {{"m_ActiveColorSpace", kLinearColorSpace}});
    camera.SetBackgroundColor({0.5f, 0.5f, 0.5f, 1});
    EXPECT_NEAR(Draw()[0] & 0xFF, 0x80, 1);
}

TEST_P(OnEveryDevice, APluginHearsOfEachFrameAndMayChooseTheResolution) {
    static struct : RenderPluginDelegate {
        void OnBeforeMainDisplaySurfaceRecreate(RenderingSurfaceParams& params) override {
            params.renderWidth = params.renderHeight = 32;
            params.msaaSampleCount = 4;
        }
        void OnFrameResolved() override { ++frames; }
        int frames = 0;
    } plugin;
    GetAppController()->renderDelegate = &plugin;
    GetAppController()->RecreateMainDisplaySurface({});
    plugin.frames = 0;
    EXPECT_EQ(Draw(), kScene);
    stage.AddFilter(camera, Stage::kFinalFilter, Copy);
    EXPECT_EQ(Draw(), kScene);
    EXPECT_EQ(plugin.frames, 2);
}

TEST_P(OnEveryDevice, AVideoPlaysIntoATextureOfTheGame) {
    auto* texture = CreateObjectAsleep<Texture2D>();
    const TestMovie movie;
    VideoPlayer player;
    player.LoadVideo(movie.path);
    stage.GetMachine().Step();
    ASSERT_TRUE(player.PlayToTexture());
    stage.GetMachine().Step();
    texture->InitTexture(movie.kWidth, movie.kHeight, RGBA32, 0, 1, NativeTexture(player.CurFrameTexture()));
    texture->AwakeAfterLoad(kAwakeFieldsWritten);
    Show(texture);
    uint32_t before = Draw()[0];
    for (int i = 0; i < 2; ++i) {
        stage.GetMachine().Step(12);
        GetGfxDevice().UpdateExternalTexture(texture->GetTextureID(), NativeTexture(player.CurFrameTexture()));
        const uint32_t shown = Draw()[0];
        EXPECT_GT(shown & 0xFF, before & 0xFF) << "each frame is redder";
        EXPECT_EQ(shown >> 8, kBlack >> 8);
        before = shown;
    }
    GetGfxDevice().UpdateExternalTexture(texture->GetTextureID(), 0);
    EXPECT_EQ(Draw()[0] << 8, 0u) << "an ended video is black, and not what another object shows";
}

TEST_P(OnEveryDevice, ASecondDisplayThatIsAskedForInTheMiddleOfAFrameLeavesTheFrameWhole) {
    App::Screen& screen = stage.GetMachine().ConnectScreen({32, 32});
    stage.Watch(camera, [&](const std::string& message) {
        int width = 0, height = 0;
        if (message == "OnPreRender" || message == "OnPostRender") UlmarGetDisplaySystemExtents(&screen, width, height);
    });
    EXPECT_EQ(Draw(), kScene);
    EXPECT_EQ(Draw(), kScene);
}

TEST_P(OnEveryDevice, WhatIsDrawnBetweenFramesIsKept) {
    auto* texture = CreateObject<RenderTexture>();
    Show(texture);
    Texture2D *source = MakeTexture(4, {0, 1, 0, 1}), *copy = MakeTexture(4);
    for (bool isReadBack : {false, true}) {
        Blit(source, texture);
        if (isReadBack) copy->ReadPixels(0, 0, 0, 4, 4, 0, 0, false, false);
        RenderTexture::SetActive(nullptr);
        Paint(*source, {1, 0, 0, 1});
        EXPECT_EQ(Draw()[0], isReadBack ? kRed : kGreen);
    }
    EXPECT_EQ(GetTexel(*copy, 1, 1), kRed);
}

TEST_P(OnEveryDevice, ARenderTextureMayEndWhileItIsDrawnInto) {
    auto* texture = CreateObject<RenderTexture>();
    camera.SetTargetTexture(texture);
    OnPostRender(camera, [&] {
        if (texture) DestroyObjectChecked(std::exchange(texture, nullptr));
    });
    stage.RunFrames();
    EXPECT_EQ(Draw(), kScene);
    TakeReports(); // OpenGL ES 2 warns about the destroyed target
}

TEST_P(OnEveryDevice, AScreenshotShowsTheFrame) {
    const TemporaryFolder folder;
    const std::string path = folder / "screenshot.png";
    Camera& corner = stage.AddCamera("Corner"); // its filter leaves the other cameras' pictures alone
    corner.SetDepth(1);
    corner.SetCullingMask(0);
    corner.SetNormalizedViewportRect({0, 0, 0.5f, 0.5f});
    stage.AddFilter(corner, Stage::kFinalFilter, Copy);
    for (int supersize : {1, 2}) {
        RequestScreenshot(path, supersize);
        EXPECT_EQ(Draw(), kScene);
        WaitForScreenshotStore();
        const auto picture = App::Picture::Load(path);
        ASSERT_TRUE(picture);
        App::Canvas canvas(4, 4, 1);
        canvas.DrawPicture(*picture, {0, 0, 4, 4});
        const auto* fromTheTop = reinterpret_cast<const uint32_t*>(canvas.GetPixels().data()); // as 0xAARRGGBB
        EXPECT_GT(fromTheTop[3] >> 16 & 0xFF, 200u) << supersize;
        EXPECT_GT(fromTheTop[15] & 0xFF, 200u) << supersize;
        std::remove(path.c_str());
    }
}

// Every further render target can turn the picture upside down on Metal, where textures begin at the top.
TEST_P(OnEveryDevice, TheDeferredPathAndImageFiltersKeepThePictureUpright) {
    camera.SetRenderingPath(kRenderPathDeferred);
    EXPECT_EQ(Draw(), kScene);
    for (auto kind : {Stage::kOpaqueFilter, Stage::kFinalFilter}) {
        stage.AddFilter(camera, kind, Copy);
        EXPECT_EQ(Draw(), kScene) << kind;
    }
    camera.SetRenderingPath(kRenderPathForward);
    EXPECT_EQ(Draw(), kScene);
}
