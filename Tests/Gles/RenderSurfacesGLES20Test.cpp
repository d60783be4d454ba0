/*
 * Exercises ES 2 render surfaces from creation to destruction: binding, discarding, mip levels,
 * cube faces, reading back, grabbing, resolving and a back buffer that the shell owns. SetTargets
 * records which surfaces are wanted, and the GL binding waits until BindPendingRenderTargetsGLES20
 * runs or pixels are read. Fill therefore binds before it clears, while Read leaves that to the
 * readback. The current targets outlive a single call, so tests go back to the screen before they
 * destroy a surface, unless destroying the active one is what they check.
 */
#include "Runtime/GfxDevice/gles/Targets/RenderSurfacesGLES20.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Runtime/Images/Image.h"
#include "Tests/Gles/BindingDevice.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {
// Pixels are read as 0xAABBGGRR, so opaque red has its low byte set.
constexpr uint32_t kRed = 0xFF0000FF, kGreen = 0xFF00FF00, kBlack = 0xFF000000;

// The members are constructed before the constructor's body runs and destroyed after the
// destructor's body. The GL context therefore exists when the capabilities are filled and still
// exists when the last error is checked.
class RenderSurfacesGLES20Test : public testing::Test {
protected:
    RenderSurfacesGLES20Test() {
        // The capabilities are reset and filled before the render surfaces are initialised. The
        // destructor resets them again, so that no test inherits changed values.
        gGraphicsCaps = {};
        InitGLES20Caps(gGraphicsCaps);
        InitRenderSurfacesGLES20(screenColor, screenDepth);
    }
    ~RenderSurfacesGLES20Test() override {
        EXPECT_EQ(gl.GetError(), unsigned(GL_NO_ERROR));
        gGraphicsCaps = {};
    }

    RenderSurfaceHandle CreateColor(int size, uint32_t flags = 0, TextureDimension dimension = kTexDim2D) {
        return CreateRenderColorSurfaceGLES20(device.CreateTextureID(), size, size, 1, dimension, kRTFormatRGBA8,
                                              flags);
    }
    void SetTargets(RenderSurfaceHandle color, RenderSurfaceHandle depth, int face = -1) {
        SetRenderTargetsGLES20(1, &color, depth, 0, face);
    }
    void Fill(float r, float g, float b) {
        // A clear goes to the framebuffer that is bound in GL, so the recorded targets have to be
        // bound first.
        BindPendingRenderTargetsGLES20();
        device.Clear(kClearColor, {r, g, b, 1}, 1, 0);
    }
    uint32_t Read(int x = 0, int y = 0) {
        uint32_t pixel = 0;
        // The image wraps the local variable, so the readback writes its four bytes straight into
        // the result.
        ImageView image(1, 1, 4, RGBA32, &pixel);
        EXPECT_TRUE(ReadbackImageGLES20(image, x, y, 1, 1, 0, 0));
        return pixel;
    }

    GLScreen screen{2};
    BindingDevice device;
    RenderSurfaceHandle screenColor = nullptr, screenDepth = nullptr;
};
} // namespace

TEST_F(RenderSurfacesGLES20Test, TargetsAreBoundWhenSomethingIsDrawn) {
    RenderSurfaceHandle color = CreateColor(16);
    RenderSurfaceHandle depth = CreateRenderDepthSurfaceGLES20(TextureID::None, 16, 16, 1, kDepthFormat24, 0);
    // Green marks the screen, so that later reads can tell it from the red texture.
    Fill(0, 1, 0);
    GLCallCounter calls;
    SetTargets(color, depth);
    SetTargets(color, depth); // no change
    SetTargets(screenColor, screenDepth);
    SetTargets(color, depth);
    EXPECT_EQ(calls.Count("BindFramebuffer"), 0) << calls.Describe();
    // The changes are to the texture, to the screen and to the texture again. The repeated call in
    // between does not count, although no framebuffer was bound for any of them.
    EXPECT_EQ(device.GetLiveStats().renderTargetChanges, 3);
    // The viewport is held back like the targets and reaches GL with the next binding, once.
    SetViewportGLES20({0, 0, 16, 16});
    EXPECT_EQ(calls.Count("Viewport"), 0);
    Fill(1, 0, 0);
    EXPECT_EQ(gl.CheckFramebufferStatus(GL_FRAMEBUFFER), unsigned(GL_FRAMEBUFFER_COMPLETE));
    EXPECT_EQ(calls.Count("Viewport"), 1);
    EXPECT_EQ(Read(), kRed);

    SetTargets(screenColor, screenDepth);
    // The screen is read right after SetTargets, without a clear or an explicit binding, so the
    // readback itself must bind the pending targets.
    EXPECT_EQ(Read(), kGreen);
    calls.Reset();
    SetTargets(color, depth);
    BindPendingRenderTargetsGLES20();
    EXPECT_EQ(calls.Count("GenFramebuffers"), 0); // framebuffers are cached
    SetTargets(screenColor, screenDepth);
    DestroyRenderSurfaceGLES20(color);
    DestroyRenderSurfaceGLES20(depth);
    // Destroying takes the handle by reference and sets it to null.
    EXPECT_FALSE(color || depth);
    EXPECT_EQ(Read(), kGreen);
}

TEST_F(RenderSurfacesGLES20Test, DestroyingTheTargetGoesBackToTheScreen) {
    Fill(0, 1, 0);
    RenderSurfaceHandle color = CreateColor(16);
    SetTargets(color, screenDepth);
    Fill(1, 0, 0);
    // The surface is still the current target here, so destroying it must first switch back to the
    // screen and report that.
    DestroyRenderSurfaceGLES20(color);
    EXPECT_THAT(TakeReports(),
                ElementsAre("RenderTexture warning: Destroying active render texture. Switching to main context."));
    EXPECT_EQ(GetActiveRenderColorSurfaceGLES20(), screenColor);
    // The red fill went into the texture, so the screen still shows the green from the start.
    EXPECT_EQ(Read(), kGreen);
    DestroyRenderSurfaceGLES20(screenColor); // has no effect
    EXPECT_TRUE(screenColor);
}

TEST_F(RenderSurfacesGLES20Test, WhatWasDiscardedIsClearedBeforeItIsDrawnInto) {
    RenderSurfaceHandle color = CreateColor(16);
    SetTargets(color, nullptr);
    Fill(1, 0, 0);
    SetTargets(screenColor, screenDepth);
    BindPendingRenderTargetsGLES20();
    // The surface is not current at this moment. The discard is remembered and takes effect as a
    // clear to black when the surface is bound again.
    DiscardContentsGLES20(color);
    SetTargets(color, nullptr);
    EXPECT_EQ(Read(), kBlack);

    // A target is also cleared if it stays current. What is drawn afterwards is kept.
    Fill(1, 0, 0);
    DiscardContentsGLES20(color);
    Fill(0, 1, 0);
    GLCallCounter calls;
    SetTargets(screenColor, screenDepth);
    // The green was drawn after the discard and is wanted, so asking for other targets must not
    // throw it away.
    EXPECT_EQ(calls.Count("DiscardFramebufferEXT"), 0);
    BindPendingRenderTargetsGLES20();
    SetTargets(color, nullptr);
    EXPECT_EQ(Read(), kGreen);

    // What is copied into it is kept, too.
    SetTargets(screenColor, screenDepth);
    Fill(1, 0, 0);
    DiscardContentsGLES20(color);
    // The grab copies from the current target, the red screen, and so cancels the clear that the
    // discard left pending.
    GrabIntoRenderTextureGLES20(color, 0, 0, 16, 16);
    SetTargets(color, nullptr);
    EXPECT_EQ(Read(), kRed);

    // The screen is cleared at the start of a frame.
    SetTargets(screenColor, screenDepth);
    Fill(1, 0, 0);
    // Drops the calls recorded so far, so that the count below covers just the two bindings. The
    // second binding finds nothing left to clear.
    device.TakeCalls();
    SetBackBufferCurrentGLES20(true);
    BindPendingRenderTargetsGLES20();
    BindPendingRenderTargetsGLES20();
    EXPECT_EQ(device.TakeCalls().size(), 1u); // one clear
    EXPECT_EQ(Read(), kBlack);
    DestroyRenderSurfaceGLES20(color);
}

TEST_F(RenderSurfacesGLES20Test, MipLevelsAreGeneratedWhenTheTargetIsLeft) {
    RenderSurfaceHandle color = CreateColor(16, kSurfaceMipMaps | kSurfaceAutoGenerateMips);
    SetTargets(color, nullptr);
    Fill(1, 0, 0);
    GLCallCounter calls;
    SetTargets(screenColor, screenDepth);
    // Asking for the screen is not yet leaving the texture. The levels are generated once the
    // switch is really made.
    EXPECT_EQ(calls.Count("GenerateMipmap"), 0);
    BindPendingRenderTargetsGLES20();
    EXPECT_EQ(calls.Count("GenerateMipmap"), 1);
    // From 16 pixels the levels are 16, 8, 4, 2 and 1 wide, so level 4 is the last. Nothing was
    // drawn into it directly, so its red proves that it was generated.
    SetRenderTargetsGLES20(1, &color, nullptr, 4, -1); // the level of one pixel
    EXPECT_EQ(Read(), kRed);
    SetTargets(screenColor, screenDepth);
    DestroyRenderSurfaceGLES20(color);
}

TEST_F(RenderSurfacesGLES20Test, CubesAreDrawnFaceByFace) {
    RenderSurfaceHandle cube = CreateColor(8, 0, kTexDimCube);
    for (int face : {0, 5}) {
        SetTargets(cube, nullptr, face);
        // Face 0 becomes red and face 5 green, which shows below that -1 and 7 are clamped to the
        // two ends.
        Fill(face ? 0 : 1, face ? 1 : 0, 0);
    }
    SetTargets(cube, nullptr, -1); // means the first face
    EXPECT_EQ(Read(), kRed);
    SetTargets(cube, nullptr, 7); // means the last face
    EXPECT_EQ(Read(), kGreen);
    SetTargets(screenColor, screenDepth);
    DestroyRenderSurfaceGLES20(cube);
}

TEST_F(RenderSurfacesGLES20Test, DepthTexturesNeedNoColors) {
    // A colour surface of depth format without a texture stands in for the missing colour, so the
    // framebuffer must be complete with the depth attachment alone.
    RenderSurfaceHandle color =
        CreateRenderColorSurfaceGLES20(TextureID::None, 16, 16, 1, kTexDim2D, kRTFormatDepth, kSurfaceNoTexture);
    RenderSurfaceHandle depth = CreateRenderDepthSurfaceGLES20(device.CreateTextureID(), 16, 16, 1, kDepthFormat24, 0);
    EXPECT_TRUE(CurrentTargetHasColor());
    SetTargets(color, depth);
    // The answer follows the recorded targets and changes before anything is bound.
    EXPECT_FALSE(CurrentTargetHasColor());
    BindPendingRenderTargetsGLES20();
    EXPECT_EQ(gl.CheckFramebufferStatus(GL_FRAMEBUFFER), unsigned(GL_FRAMEBUFFER_COMPLETE));
    for (RenderTextureFormat format : {kRTFormatRGBAInt, kRTFormatDefault, kRTFormatDefaultHDR})
        EXPECT_EQ(CreateRenderColorSurfaceGLES20(TextureID::None, 16, 16, 1, kTexDim2D, format, 0), nullptr);
    SetTargets(screenColor, screenDepth);
    DestroyRenderSurfaceGLES20(color);
    DestroyRenderSurfaceGLES20(depth);
}

TEST_F(RenderSurfacesGLES20Test, TargetsAreReadAndGrabbed) {
    Fill(1, 0, 0);
    gl.Enable(GL_SCISSOR_TEST);
    // The screen is now red except for a green square at x 8 to 11 and y 4 to 7.
    gl.Scissor(8, 4, 4, 4);
    Fill(0, 1, 0);
    gl.Disable(GL_SCISSOR_TEST);

    for (TextureFormat format : {RGB24, RGBA32, ARGB32, RGB565}) {
        ImageBuffer image(6, 4, format), pixel(1, 1, RGBA32);
        memset(image.pixels, 0, size_t(image.rowBytes * image.height));
        // Reads two by two pixels from (7, 4) into the image at (3, 1). Screen pixel (7, 4) is red
        // and lands at (3, 1), and (8, 5) is green and lands at (4, 2).
        EXPECT_TRUE(ReadbackImageGLES20(image, 7, 4, 2, 2, 3, 1));
        for (auto [x, y, color] : {std::tuple{3, 1, kRed}, {4, 2, kGreen}}) {
            pixel.BlitImage(image.GetSubImage(x, y, 1, 1));
            // The mask keeps the upper five bits of each channel, because RGB565 has no more than
            // that for red and blue.
            EXPECT_EQ(*reinterpret_cast<uint32_t*>(pixel.pixels) & 0xF8F8F8F8, color & 0xF8F8F8F8) << format;
        }
    }
    ImageBuffer wrong(2, 2, RGBAHalf);
    EXPECT_FALSE(ReadbackImageGLES20(wrong, 0, 0, 2, 2, 0, 0));

    RenderSurfaceHandle copy = CreateColor(8);
    // The grab starts at x = 4, so the edge between red and green at screen x = 8 moves to x = 4
    // in the copy.
    GrabIntoRenderTextureGLES20(copy, 4, 0, 8, 8);
    SetTargets(copy, nullptr);
    EXPECT_EQ(Read(3, 4), kRed);
    EXPECT_EQ(Read(4, 4), kGreen);
    SetTargets(screenColor, screenDepth);
    DestroyRenderSurfaceGLES20(copy);

    // The first call fails because its destination is a depth surface. The other two, with the
    // screen or null as destination, are reported as missing buffers.
    ResolveColorSurfaceGLES20(screenColor, screenDepth);
    ResolveColorSurfaceGLES20(screenColor, screenColor);
    ResolveColorSurfaceGLES20(screenColor, nullptr);
    const char* noBuffers = "RenderTexture: Resolving NULL buffers.";
    EXPECT_THAT(TakeReports(), ElementsAre("RenderTexture: Resolving non-color surfaces.", noBuffers, noBuffers));
}

TEST_F(RenderSurfacesGLES20Test, TheShellSetsTheBackBuffer) {
    GLuint renderbuffer = 0, framebuffer = 0;
    gl.GenRenderbuffers(1, &renderbuffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER, renderbuffer);
    gl.RenderbufferStorage(GL_RENDERBUFFER, GL_RGB565, 8, 8);
    gl.GenFramebuffers(1, &framebuffer);
    // A generated name becomes a framebuffer object when it is first bound. Without this,
    // IsFramebuffer at the end would be false.
    gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, renderbuffer);

    ShellBufferGLES buffer;
    buffer.renderBuffer = renderbuffer;
    buffer.width = buffer.height = 8;
    buffer.isDeep = false;
    RenderSurfaceHandle color = SetShellSurfaceGLES20(nullptr, buffer);
    // Passing the existing surface updates it and returns the same handle, so holders of the
    // handle need not be told.
    EXPECT_EQ(SetShellSurfaceGLES20(color, buffer), color);
    SetShellFramebufferGLES20(color, nullptr, framebuffer);
    SetBackBufferGLES20(color, nullptr);
    // The format follows from isDeep being false and matches the storage allocated above.
    EXPECT_EQ(GetCurrentTargetFormatGLES20(), kRTFormatRGB565);
    Fill(1, 0, 0);
    GLint bound = 0;
    gl.GetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
    // Binding must use the shell's own framebuffer and not one created for the surface.
    EXPECT_EQ(GLuint(bound), framebuffer);
    DestroyShellSurfaceGLES20(color);
    EXPECT_TRUE(gl.IsFramebuffer(framebuffer)); // only the shell deletes it
}
