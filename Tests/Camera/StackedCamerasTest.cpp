/*
 * Checks what an upper camera keeps of the picture and the depths that a lower one left, with
 * forward and deferred paths, HDR, filters and split viewports. The fixture stacks two cameras
 * over one quad, and the suite runs once for each listed device, whose number goes to the Stage.
 * Results are read as the pixels that reached the screen, in rows of 64.
 */
#include "Runtime/Camera/Effects/Blit.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Tests/Camera/Stage.h"
#include "Tests/Support/GameShell.h"
#include "Tests/Support/TestShaders.h"

// A camera may draw over another's picture by way of a pooled texture, whose contents are stale at first.

namespace {
struct StackedCameras : testing::TestWithParam<int> {
    StackedCameras() {
        // The lower camera draws no objects, so what it leaves is its blue background and cleared
        // depths.
        lower.SetCullingMask(0);
        upper.SetDepth(1);
        upper.SetRenderingPath(kRenderPathDeferred);
    }
    // The stage must stay the first member, since the initializers of the others put their objects
    // on it.
    Stage stage{GetParam()};
    Camera &lower = stage.AddCamera("Lower"), &upper = stage.AddCamera("Upper");
    Renderer& quad = stage.AddQuad("Quad", {0, 0, 1});
};
} // namespace

INSTANTIATE_TEST_SUITE_P(Devices, StackedCameras, testing::Values(2, 3, kOnMetal), testing::PrintToStringParamName());

TEST_P(StackedCameras, ACameraThatClearsNothingKeepsOnlyTheDepthsOfTheCameraBelow) {
    upper.SetClearFlags(Camera::kClearNothing);
    auto expectCenter = [&](uint32_t color) {
        stage.RunFrames();
        EXPECT_EQ(GetShownPixels(stage)[32 * 64 + 32], color);
    };
    for (RenderingPath path : {kRenderPathDeferred, kRenderPathForward}) {
        upper.SetRenderingPath(path);
        // The two cameras take different paths here, so colour and depth have to pass from one
        // kind to the other.
        lower.SetRenderingPath(path == kRenderPathForward ? kRenderPathDeferred : kRenderPathForward);
        for (float distance : {1.f, 2.f}) { // the second time, behind its depths of the frame before
            GetTransform(quad).SetLocalPosition({0, 0, distance});
            expectCenter(kRed);
        }
    }

    // The wall on layer 8 is drawn by the lower camera alone, at a distance of 1. The quad was
    // left at 2 by the loop above, so it must fail against the depths from below and the center
    // stays green.
    lower.SetCullingMask(1 << 8);
    stage.AddQuad("Wall", {0, 0, 1}, kGreen).GetGameObject()->SetLayer(8);
    upper.SetCullingMask(1);
    for (RenderingPath path : {kRenderPathDeferred, kRenderPathForward}) {
        upper.SetRenderingPath(path);
        lower.SetRenderingPath(path);
        expectCenter(kGreen);
    }
}

TEST_P(StackedCameras, AnHDRCameraShowsThePictureBelowAsItReachedTheScreen) {
    upper.SetClearFlags(Camera::kClearDepthOnly);
    upper.SetHDR(true);
    // Both pixels are in row 4, clear of the quad, which covers the middle 32 rows. They show what
    // lies beneath the upper camera.
    auto expectAround = [&](uint32_t left, uint32_t right) {
        stage.RunFrames();
        const std::vector<uint32_t> pixels = GetShownPixels(stage);
        EXPECT_EQ(pixels[4 * 64 + 4], left);
        EXPECT_EQ(pixels[4 * 64 + 60], right);
    };
    expectAround(kBlue, kBlue);

    lower.SetHDR(true);
    lower.SetRenderingPath(kRenderPathDeferred);
    // Inverting turns the blue background (0, 0, 1) into (1, 1, 0), which is yellow. Blue would
    // mean that the upper camera took the picture from before the filter.
    Material* invert =
        MakeMaterial(R"(Shader "Invert" { Properties { _MainTex ("", 2D) = "white" {} } SubShader { Pass {
        ZTest Always ZWrite Off SetTexture [_MainTex] { constantColor (0,0,0,1) combine one - texture, constant } } } })");
    Behaviour& filter =
        stage.AddFilter(lower, Stage::kFinalFilter, [=](RenderTexture* source, RenderTexture* destination) {
            BlitWithMaterial(source, destination, *invert, kAllPasses, true);
        });
    expectAround(kYellow, kYellow);

    filter.SetEnabled(false);
    // The backdrop fills the whole screen with green before the lower camera clears its left half
    // to blue. The upper camera has the right half, so it must find green there.
    Camera& backdrop = stage.AddCamera("Backdrop");
    backdrop.SetDepth(-1);
    backdrop.SetCullingMask(0);
    backdrop.SetBackgroundColor({0, 1, 0, 1});
    lower.SetNormalizedViewportRect({0, 0, 0.5f, 1});
    upper.SetNormalizedViewportRect({0.5f, 0, 0.5f, 1});
    expectAround(kBlue, kGreen);
}
