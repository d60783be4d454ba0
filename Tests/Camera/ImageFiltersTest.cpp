/*
 * Runs chains of image filters on cameras and checks the colours that come out. Combine builds a
 * filter from a small shader; AddGreen and Invert give results that depend on their order, since
 * red plus green is yellow and its inverse is blue. Stage attaches filters either after the opaque
 * objects or at the end of the picture, and the tests then run frames and read pixels. Where no
 * background is set it is blue, which tells it from the red quads.
 */
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Camera/Effects/Clear.h"
#include "Runtime/Camera/Effects/Skybox.h"
#include "Runtime/Camera/Scene/CullResults.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Tests/Camera/Stage.h"
#include "Tests/Support/TestShaders.h"

using testing::ElementsAre;

namespace {
/// A filter of one texture stage, with a constant green.
Stage::FilterFunction Combine(const std::string& formula, const std::string& texture = "_MainTex") {
    // ZTest Always and ZWrite Off let the filter cover the whole image without touching depth. The
    // part after the comma takes alpha from the constant, so it is 1 whatever the formula does. A
    // texture other than _MainTex is not among the properties and has to be set globally.
    Material* material =
        MakeMaterial(R"(Shader "F" { Properties { _MainTex ("", 2D) = "white" {} } SubShader { Pass {
        ZTest Always ZWrite Off SetTexture [)" +
                     texture + "] { constantColor (0,1,0,1) combine " + formula + ", constant } } } }");
    return [material](RenderTexture* source, RenderTexture* destination) {
        BlitWithMaterial(source, destination, *material, kAllPasses, true);
    };
}
Stage::FilterFunction AddGreen() { return Combine("texture + constant"); }
Stage::FilterFunction Invert() { return Combine("one - texture"); }

class FiltersOnBothDevices : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(ES, FiltersOnBothDevices, testing::Values(2, 3));
} // namespace

TEST_P(FiltersOnBothDevices, RunInTheOrderOfTheComponentsWithinTheCamerasViewport) {
    Stage stage(GetParam());
    stage.AddCamera().SetBackgroundColor({1, 1, 1, 1});
    Camera& camera = stage.AddCamera();
    camera.SetNormalizedViewportRect({0.5f, 0, 0.5f, 0.5f});
    stage.AddQuad("Upper", {0, 0.5f, 1});
    Behaviour& first = stage.AddFilter(camera, Stage::kFinalFilter, AddGreen());
    stage.AddFilter(camera, Stage::kFinalFilter, Blit);
    stage.AddFilter(camera, Stage::kFinalFilter, Invert());
    // Switching a filter off and on must not move it to the end of the chain. Red turns yellow and
    // then blue; with the inversion first it would end as cyan.
    first.SetEnabled(false);
    first.SetEnabled(true);
    for (auto mode : {Camera::kClearSolidColor, Camera::kClearDepthOnly}) { // the second grabs the back buffer
        camera.SetClearFlags(mode);
        stage.RunFrames();
        EXPECT_EQ(stage.GetPixel(48, 24), kBlue);
        // The blue background turns cyan and then red. Without a colour clear the image starts
        // from the first camera's white, which green leaves white and the inversion makes black.
        EXPECT_EQ(stage.GetPixel(48, 8), mode == Camera::kClearSolidColor ? kRed : kBlack);
        EXPECT_EQ(stage.GetPixel(4, 4), kWhite);
    }
}

TEST_P(FiltersOnBothDevices, OpaqueFiltersRunBeforeTransparentObjectsWhichAreStillTestedAgainstTheScenesDepth) {
    Stage stage(GetParam());
    Camera& camera = stage.AddCamera();
    stage.AddQuad("Opaque", {-0.5f, 0, 1});
    Material* glass = stage.MakeColor(kRed);
    // Queue 2500 still counts as opaque, so 2501 is the first to be drawn after the filter and to
    // miss its green.
    glass->SetCustomRenderQueue(2501);
    stage.AddQuad("Behind", {0, 0, 2}, kRed, 2).SetMaterialPPtr(0, glass);
    stage.AddFilter(camera, Stage::kOpaqueFilter, AddGreen());
    stage.RunFrames();
    // The nearer opaque quad hides the glass here, which needs the scene's depth to survive the
    // filter.
    EXPECT_EQ(stage.GetPixel(24, 32), kYellow);
    EXPECT_EQ(stage.GetPixel(40, 32), kRed);

    stage.AddFilter(camera, Stage::kFinalFilter, Invert());
    glass->SetCustomRenderQueue(2500);
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(40, 32), kBlue);
}

TEST_P(FiltersOnBothDevices, DrawTheirWholeImageAfterAMirroredObject) {
    Stage stage(GetParam());
    Camera& camera = stage.AddCamera();
    // A negative scale reverses the winding of the triangles. If that state lingered, the filter's
    // own quad would count as a back face and vanish.
    GetTransform(stage.AddQuad("Mirrored", {0, 0, 1})).SetLocalScale({-1, 1, 1});
    stage.AddFilter(camera, Stage::kOpaqueFilter, AddGreen()); // culls back faces
    stage.RunFrames();
    EXPECT_EQ(stage.GetCenter(), kYellow);
}

TEST_P(FiltersOnBothDevices, ReadTheCamerasDepthTexture) {
    Stage stage(GetParam());
    Camera& camera = stage.AddCamera();
    camera.SetDepthTextureMode(Camera::kDepthTexture | Camera::kDepthNormalsTexture);
    stage.AddQuad("Quad", {0, 0, 0.6f}, kRed, 0.5f)
        .SetMaterialPPtr(0, stage.MakeColor(kRed, R"("RenderType" = "Opaque")"));
    stage.AddFilter(camera, Stage::kFinalFilter, Combine("texture", "_CameraDepthTexture"));
    stage.RunFrames();
    // Depth is not linear: with a distant far plane it is about 1 - near / z, so half at z = 0.6
    // fits a near plane of 0.3. The corner shows no object and keeps the far value, 255.
    EXPECT_NEAR(stage.GetCenter() & 255, 128, 2);
    EXPECT_EQ(stage.GetPixel(2, 2) & 255, 255u);
}

TEST_P(FiltersOnBothDevices, NestWhenOneRendersAnotherCameraIntoATexture) {
    Stage stage(GetParam());
    Camera &outer = stage.AddCamera(), &inner = stage.AddCamera();
    auto* picture = CreateObject<RenderTexture>();
    picture->SetAntiAliasing(GetParam() == 3 ? 4 : 1);
    inner.SetTargetTexture(picture);
    // The greater depth puts inner after outer in the frame, so what outer shows must come from
    // the explicit Render in its filter.
    inner.SetDepth(1);
    stage.AddQuad("Quad", {0, 0, 1});
    stage.AddFilter(inner, Stage::kOpaqueFilter, AddGreen());
    stage.AddFilter(inner, Stage::kFinalFilter, Invert());
    // Inner runs its own two filters while outer's chain is under way: the quad goes from red to
    // yellow to blue, the background from blue to cyan to red. Rendering outer again from within
    // is refused with a report, and the chain goes on.
    stage.AddFilter(outer, Stage::kFinalFilter, [&](RenderTexture*, RenderTexture* destination) {
        CullResults results;
        inner.Cull(results);
        inner.Render(results, Camera::kSetRenderTarget);
        outer.Render(results, Camera::kSetRenderTarget);
        Blit(picture, destination);
    });
    stage.AddFilter(outer, Stage::kFinalFilter, Blit);
    stage.RunFrames();
    EXPECT_EQ(stage.GetCenter(), kBlue);
    EXPECT_EQ(stage.GetPixel(2, 2), kRed);
    EXPECT_THAT(TakeReports(), ElementsAre(testing::HasSubstr("currently rendering")));
}

TEST_P(FiltersOnBothDevices, AClearStaysWithinTheViewport) {
    Stage stage(GetParam());
    stage.Watch(stage.AddCamera(), [](const std::string& message) {
        if (message != "OnPostRender") return;
        // A plain OpenGL clear ignores the viewport, so the helper has to confine it. Pixel 15 is
        // the last inside and 16 the first outside.
        GetGfxDevice().SetViewport({0, 0, 16, 16});
        GraphicsHelper::Clear(kClearAll, {0, 1, 0, 1}, 1, 0);
    });
    stage.RunFrames();
    EXPECT_EQ(stage.GetPixel(15, 15), kGreen);
    EXPECT_EQ(stage.GetPixel(16, 16), kBlue);
}

TEST(ImageFilters, TheImageArrivesWhateverAFilterAddsOrRemoves) {
    Stage stage;
    Camera& camera = stage.AddCamera();
    stage.AddQuad("Quad", {0, 0, 1});
    Behaviour* doomed = nullptr;
    const auto addGreen = AddGreen();
    stage.AddFilter(camera, Stage::kFinalFilter, [&](RenderTexture* source, RenderTexture* destination) {
        addGreen(source, destination);
        if (!doomed) return;
        // Removes the next filter in line while the chain is running. The exchange empties doomed,
        // so later frames return early. The filter added here takes part from the second frame,
        // which turns yellow into blue.
        DestroyObjectChecked(std::exchange(doomed, nullptr));
        stage.AddFilter(camera, Stage::kFinalFilter, Invert());
    });
    doomed = &stage.AddFilter(camera, Stage::kFinalFilter, [](auto...) { FAIL(); });
    stage.RunFrames();
    EXPECT_EQ(stage.GetCenter(), kYellow);
    stage.RunFrames();
    EXPECT_EQ(stage.GetCenter(), kBlue);
}

TEST(ImageFilters, TheyJoinACameraThatTheirObjectGetsLater) {
    Stage stage;
    Camera* camera = &stage.AddCamera();
    stage.AddFilter(*camera, Stage::kFinalFilter, AddGreen());
    GameObject* eye = camera->GetGameObject();
    DestroyObjectChecked(camera);
    stage.RunFrames();
    camera = eye->AddComponent<Camera>();
    camera->SetBackgroundColor({1, 0, 0, 1});
    eye->AddComponent<Skybox>(); // another component changes nothing
    stage.RunFrames();
    EXPECT_EQ(stage.GetCenter(), kYellow);
}

TEST(ImageFilters, TargetsAreHDRUpToTheFilterThatEndsIt) {
    Stage stage;
    Camera& camera = stage.AddCamera();
    camera.SetHDR(true);
    std::vector<RenderTextureFormat> sources;
    for (auto kind : {Stage::kFinalFilter, Stage::kToLDRFilter, Stage::kFinalFilter, Stage::kFinalFilter})
        stage.AddFilter(camera, kind, [&](RenderTexture* source, RenderTexture* destination) {
            sources.push_back(source->GetColorFormat());
            Blit(source, destination);
        });
    stage.RunFrames();
    // The filter that ends HDR still reads a half-float source; those after it read 8 bits a
    // channel.
    EXPECT_THAT(sources, ElementsAre(kRTFormatRGBAHalf, kRTFormatRGBAHalf, kRTFormatRGBA8, kRTFormatRGBA8));
    EXPECT_EQ(stage.GetCenter(), kBlue);

    BlitWithMaterial(nullptr, nullptr, *stage.MakeColor(kRed), 1, true);
    EXPECT_THAT(TakeReports(), ElementsAre("Invalid pass number for Graphics.Blit"));
}
