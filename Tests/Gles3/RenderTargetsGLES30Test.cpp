/*
 * Renders into colour, depth, cube and multisampled surfaces and reads the pixels back to check
 * where drawing, copying, resolving and discarding end up. The usual path is to create a surface,
 * make it the target, clear or draw, and then read from the current target with ReadPixel or from
 * the screen with GetPixel. Where pixels can't show the effect, GL calls or reported errors are
 * counted instead. The last tests replace the framebuffer, the back buffer or the whole context
 * beneath the device.
 */
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/Images/Image.h"
#include "Tests/Gles3/Gles3World.h"

using testing::ElementsAre;

TEST_F(Gles3World, DrawsIntoTexturesAndBack) {
    RenderSurfaceHandle color = CreateColor(), depth = CreateDepth();
    const int changes = stats.renderTargetChanges;
    SetTarget(color, depth);
    // Setting the same pair again must not count as a change, so the two calls together add one.
    SetTarget(color, depth);
    EXPECT_EQ(stats.renderTargetChanges, changes + 1);
    EXPECT_EQ(device.GetActiveRenderColorSurface(0), color);
    device.Clear(kClearAll, {0, 0, 1, 1}, 1, 0);
    // Covers the left half, columns 0 to 15; column 24 keeps the blue of the clear.
    DrawQuad(kRed, -1, -1, 0, 1);
    EXPECT_EQ(ReadPixel(8, 8), kRed);
    EXPECT_EQ(ReadPixel(24, 8), kBlue);
    EXPECT_EQ(screen.GetPixel(8, 8), kBlack);

    device.DestroyRenderSurface(color); // while it is the target: the screen takes its place
    // The call takes the handle by reference and sets it to null.
    EXPECT_EQ(color, nullptr);
    DrawQuad(kGreen);
    EXPECT_EQ(screen.GetPixel(8, 8), kGreen);
    device.DestroyRenderSurface(depth);
}

TEST_F(Gles3World, ManySamplesAreResolvedWhereverTheyAreRead) {
    RenderSurfaceHandle color = CreateColor(4), depth = CreateDepth(4), texture = CreateColor();
    EXPECT_EQ(color->samples, 4);
    SetTarget(color, depth);
    device.Clear(kClearAll, {0, 0, 0, 1}, 1, 0);
    DrawQuad(kWhite, -1, -1, 1.f / 32, 1); // half of column 16
    device.SetScissorRect({0, 0, 1, 1});   // doesn't clip copies
    EXPECT_EQ(ReadPixel(4, 4), kWhite);
    // Two of the four samples are white, so the resolved value is 255 / 2, rounded to 128. The
    // mask leaves just the red byte.
    EXPECT_EQ(ReadPixel(16, 4) & 0xFF, 128u);

    // Resolves from one surface to another, whatever target is bound.
    SetScreen();
    device.ResolveColorSurface(color, texture);
    SetTarget(texture, nullptr);
    EXPECT_EQ(ReadPixel(4, 4), kWhite);
    // Column 24 lies to the right of the quad's edge at 16.5.
    EXPECT_EQ(ReadPixel(24, 20), kBlack);

    // Grabs a part of the target into the corner of the texture.
    SetTarget(color, depth);
    // Copies columns 12 to 27 of the target to columns 0 to 15. Column 2 is therefore old column
    // 14, which is white, and column 8 is old column 20, which is black.
    device.GrabIntoRenderTexture(texture, nullptr, 12, 0, 16, 16);
    SetTarget(texture, nullptr);
    EXPECT_EQ(ReadPixel(2, 2), kWhite);
    EXPECT_EQ(ReadPixel(8, 2), kBlack);
    device.DisableScissor();
    for (RenderSurfaceHandle surface : {color, depth, texture}) device.DestroyRenderSurface(surface);
}

TEST_F(Gles3World, GrabsTheScreenIntoOtherFormats) {
    // Fills the upper right quarter, pixels 16 to 31, which is exactly the part grabbed below.
    DrawQuad(kRed, 0, 0, 1, 1);
    for (auto format : {kRTFormatRGBA8, kRTFormatR8, kRTFormatRGB565}) {
        RenderSurfaceHandle texture = CreateColor(1, format);
        device.GrabIntoRenderTexture(texture, nullptr, 16, 16, 16, 16);
        SetTarget(texture, nullptr);
        // Pure red survives each of these formats: channels that a format lacks read as 0, and a
        // missing alpha reads as 1.
        EXPECT_EQ(ReadPixel(3, 3), kRed) << format;
        SetScreen();
        device.DestroyRenderSurface(texture);
    }

    RenderSurfaceHandle integers = CreateColor(1, kRTFormatRGBAInt), samples = CreateColor(4);
    // Both grabs are refused, with one report apiece in the order of the calls. The first target
    // holds integers, the second has four samples.
    device.GrabIntoRenderTexture(integers, nullptr, 0, 0, 8, 8);
    device.GrabIntoRenderTexture(samples, nullptr, 0, 0, 8, 8);
    EXPECT_THAT(
        TakeReports(),
        ElementsAre(testing::HasSubstr("Conversion between integer and non-integer RenderSurfaces is not supported"),
                    testing::HasSubstr("Grabbing to MSAA RenderSurfaces is not supported")));
    device.DestroyRenderSurface(integers);
    device.DestroyRenderSurface(samples);
}

TEST_F(Gles3World, ReadsIntoImages) {
    DrawQuad(kRed, -1, -1, 0, 0);
    for (TextureFormat format : {RGBA32, RGB24}) {
        // Two rows taller than the screen: the readback starts at row 2, so rows 0 and 1 must keep
        // the filler value 7.
        ImageBuffer image(32, 34, format);
        std::fill_n(image.pixels, image.rowBytes * image.height, uint8_t(7));
        ASSERT_TRUE(device.ReadbackImage(image, 0, 0, 32, 32, 0, 2));
        EXPECT_EQ(image.GetPixel(0, 1)[0], 7) << format;
        EXPECT_THAT(std::vector(image.GetPixel(0, 2), image.GetPixel(0, 2) + 3), ElementsAre(255, 0, 0)) << format;
        // Column 16 is the first one to the right of the quad.
        EXPECT_THAT(std::vector(image.GetPixel(16, 2), image.GetPixel(16, 2) + 3), ElementsAre(0, 0, 0)) << format;
    }
    ImageBuffer small(8, 8, RGBA32); // rows beyond the image are dropped
    EXPECT_TRUE(device.ReadbackImage(small, 0, 0, 8, 16, 0, 0));

    for (RenderTextureFormat format : {kRTFormatRGBAHalf, kRTFormatDefaultHDR})
        for (int samples : {1, 4}) {
            RenderSurfaceHandle bright = CreateColor(samples, format);
            SetTarget(bright, nullptr);
            // Red is beyond what a byte can hold and has to come back as 255; green becomes 0.2 *
            // 255 = 51.
            device.Clear(kClearColor, {2, 0.2f, 0, 1}, 1, 0);
            uint8_t pixel[4];
            // A screenshot copies bytes as they are and is refused for these formats, while
            // ReadbackImage converts. The report is taken on every pass, or the next one would
            // find two.
            EXPECT_FALSE(device.CaptureScreenshot(0, 0, 1, 1, pixel));
            EXPECT_THAT(TakeReports(), ElementsAre(testing::HasSubstr("Active FBO is not compatible")));
            ImageBuffer image(4, 4, RGB24);
            EXPECT_TRUE(device.ReadbackImage(image, 28, 28, 4, 4, 0, 0));
            // Pixel (3, 3) of the image is pixel (31, 31) of the surface, its last corner.
            EXPECT_THAT(std::vector(image.GetPixel(3, 3), image.GetPixel(3, 3) + 3), ElementsAre(255, 51, 0));
            device.DestroyRenderSurface(bright);
        }
}

TEST_F(Gles3World, DepthTexturesHaveNoColor) {
    // A colour surface of a depth format, without a texture, stands in for the colour target.
    // Clearing and drawing with it bound must not raise a GL error.
    RenderSurfaceHandle color =
        device.CreateRenderColorSurface(TextureID::None, 32, 32, 1, 0, kTexDim2D, kRTFormatDepth, kSurfaceNoTexture);
    RenderSurfaceHandle depth = device.CreateRenderDepthSurface(device.CreateTextureID(), 32, 32, 1, kTexDim2D,
                                                                kDepthFormat24, kSurfaceShadowCompare);
    SetTarget(color, depth);
    device.Clear(kClearAll, {1, 1, 1, 1}, 0.5f, 0);
    DrawQuad(kRed);
    EXPECT_EQ(gl.GetError(), GLenum(GL_NO_ERROR));
    device.DestroyRenderSurface(color);
    device.DestroyRenderSurface(depth);
}

TEST_F(Gles3World, EachFaceOfACubeIsATargetOfItsOwn) {
    RenderSurfaceHandle cube =
        device.CreateRenderColorSurface(device.CreateTextureID(), 32, 32, 1, 0, kTexDimCube, kRTFormatRGBA8, 0);
    // Six different colours, so that a face drawn or read in place of another shows up.
    const uint32_t colors[] = {kRed, kGreen, kBlue, kWhite, 0xFF00FFFF, 0xFFFF00FF};
    for (int face = 0; face < 6; ++face) {
        device.SetRenderTargets(1, &cube, nullptr, 0, face);
        DrawQuad(colors[face]);
    }
    // Faces out of range are clamped: -3 reads face 0 and 9 reads face 5.
    for (auto [asked, face] : {std::pair{-3, 0}, {2, 2}, {5, 5}, {9, 5}}) {
        device.SetRenderTargets(1, &cube, nullptr, 0, asked);
        EXPECT_EQ(ReadPixel(1, 1), colors[face]) << asked;
    }
    // Volume textures are refused as colour surfaces, with null as the result.
    EXPECT_EQ(device.CreateRenderColorSurface(device.CreateTextureID(), 32, 32, 1, 0, kTexDim3D, kRTFormatRGBA8, 0),
              nullptr);
    device.DestroyRenderSurface(cube);
}

TEST_F(Gles3World, MipLevelsAreGeneratedWhenTheTargetIsLeft) {
    constexpr uint32_t kFlags = kSurfaceMipMaps | kSurfaceAutoGenerateMips;
    TextureID texture = device.CreateTextureID();
    RenderSurfaceHandle color =
        device.CreateRenderColorSurface(texture, 32, 32, 1, 0, kTexDim2D, kRTFormatRGBA8, kFlags);
    SetTarget(color, nullptr);
    DrawQuad(kRed);
    // Leaving the target is what triggers the generation; before this, just level 0 has been
    // drawn.
    SetScreen();

    GLuint smaller = 0;
    gl.GenFramebuffers(1, &smaller);
    gl.BindFramebuffer(GL_READ_FRAMEBUFFER, smaller);
    // Level 5 is the last of a 32 pixel texture (32, 16, 8, 4, 2, 1). Red in its single pixel
    // shows that the chain was filled to the end.
    gl.FramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                            GLuint(FindNativeTexture(texture)), 5);
    uint32_t pixel = 0;
    gl.ReadPixels(0, 0, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &pixel);
    EXPECT_EQ(pixel, kRed);
    gl.DeleteFramebuffers(1, &smaller);
    device.DestroyRenderSurface(color);
}

TEST_F(Gles3World, DiscardsNowOrWhenItIsBoundNext) {
    RenderSurfaceHandle color = CreateColor(), depth = CreateDepth();
    SetTarget(color, depth);
    GLCallCounter calls;
    // The surface is part of the current target, so it is invalidated at once.
    device.DiscardContents(depth);
    EXPECT_EQ(calls.Count("InvalidateFramebuffer"), 1);
    SetScreen();
    // The surface isn't bound now, so the discard is just remembered and the count stays at 1.
    device.DiscardContents(color);
    EXPECT_EQ(calls.Count("InvalidateFramebuffer"), 1);
    SetTarget(color, depth);
    SetScreen();
    // The first binding has used up the remembered discard. This second one must not invalidate
    // again, or it would throw away valid contents.
    SetTarget(color, depth);
    EXPECT_EQ(calls.Count("InvalidateFramebuffer"), 2);

    SetScreen();
    device.DiscardContents(color);
    // The grab writes new contents after the discard, so the discard still waiting has to be
    // dropped.
    device.GrabIntoRenderTexture(color, nullptr, 0, 0, 32, 32);
    SetTarget(color, depth);
    EXPECT_EQ(calls.Count("InvalidateFramebuffer"), 2) << "copied contents are kept";
    device.DestroyRenderSurface(color);
    device.DestroyRenderSurface(depth);
}

TEST_F(Gles3World, AFrameBeginsClearWhateverWasSetBefore) {
    DrawQuad(kRed);
    GfxBlendState noColors;
    // With no colour written and a scissor of one pixel, a plain clear would leave the red at (8,
    // 8). BeginFrame has to get past both and still leave the scissor enabled.
    noColors.renderTargetWriteMask = 0;
    device.SetBlendState(device.CreateBlendState(noColors), 0);
    device.SetScissorRect({0, 0, 1, 1});
    device.BeginFrame();
    EXPECT_EQ(screen.GetPixel(8, 8), kBlack);
    EXPECT_TRUE(device.IsScissorEnabled());
    device.EndFrame();
}

TEST_F(Gles3World, PlugInsMayBindTheirOwnFramebuffer) {
    RenderSurfaceHandle color = CreateColor();
    SetTarget(color, nullptr);
    // Binds the screen behind the device's back, while the device still takes the texture for its
    // target.
    gl.BindFramebuffer(GL_FRAMEBUFFER, screen.GetFramebuffer());
    // Makes the device bind its own target again; without that, the clear and the quad would land
    // on the screen.
    device.AfterPluginEvent();
    Restart(device);
    DrawQuad(kRed);
    EXPECT_EQ(ReadPixel(4, 4), kRed);
    EXPECT_EQ(screen.GetPixel(4, 4), kBlack);
    device.DestroyRenderSurface(color);
}

TEST_F(Gles3World, TheShellBringsItsOwnBuffers) {
    GLuint buffers[2], framebuffer;
    gl.GenRenderbuffers(2, buffers);
    gl.GenFramebuffers(1, &framebuffer);
    gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    const GLenum formats[] = {GL_RGBA8, GL_DEPTH24_STENCIL8}, places[] = {GL_COLOR_ATTACHMENT0, GL_DEPTH_ATTACHMENT};
    RenderSurfaceHandle surfaces[2];
    for (int i = 0; i < 2; ++i) {
        gl.BindRenderbuffer(GL_RENDERBUFFER, buffers[i]);
        gl.RenderbufferStorage(GL_RENDERBUFFER, formats[i], 16, 16);
        gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, places[i], GL_RENDERBUFFER, buffers[i]);
        // The surface just wraps a renderbuffer made here, which stays the property of the caller.
        surfaces[i] =
            device.SetShellSurface(nullptr, {.renderBuffer = buffers[i], .width = 16, .height = 16, .isColor = i == 0});
    }
    device.SetShellFramebuffer(surfaces[0], surfaces[1], framebuffer);
    // From here on the back buffer is the shell's framebuffer, so the quad must not reach the test
    // screen.
    device.SetBackBuffer(surfaces[0], surfaces[1]);
    device.BeginFrame();
    DrawQuad(kGreen);
    EXPECT_EQ(ReadPixel(4, 4), kGreen);
    EXPECT_EQ(screen.GetPixel(4, 4), kBlack);

    // The same surface, now for another buffer.
    EXPECT_EQ(device.SetShellSurface(surfaces[0], {.renderBuffer = buffers[0], .width = 8, .height = 8}), surfaces[0]);
    // The handle is kept and the size behind it is updated, so the back buffer sees the new width
    // too.
    EXPECT_EQ(device.GetBackBufferColorSurface()->width, 8);

    for (RenderSurfaceHandle surface : surfaces) device.DestroyShellSurface(surface);
    EXPECT_TRUE(gl.IsRenderbuffer(buffers[0])) << "it is the shell's";
    EXPECT_TRUE(gl.IsFramebuffer(framebuffer));
    // With the shell's surfaces gone, the screen is the back buffer again.
    DrawQuad(kBlue);
    EXPECT_EQ(screen.GetPixel(4, 4), kBlue);
}

TEST_F(Gles3World, GoesOnInANewContext) {
    DrawQuad(kRed);
    RenderSurfaceHandle color = CreateColor(), samples = CreateColor(4);
    SetTarget(color, nullptr);
    DrawQuad(kRed);
    device.EndFrame();

    // Takes over as the current context, where GL may give out the same names as in the old one.
    GLScreen next(3, 32, 32);
    GLCallCounter calls;
    device.RecreateResourcesAfterContextLoss();
    device.DestroyRenderSurface(color);
    device.DestroyRenderSurface(samples);
    for (const char* name : {"DeleteTextures", "DeleteBuffers", "DeleteFramebuffers", "DeleteRenderbuffers"})
        EXPECT_EQ(calls.Count(name), 0) << name << " would delete objects of the new context";
    Restart(device);
    DrawQuad(kGreen);
    EXPECT_EQ(next.GetPixel(8, 8), kGreen);
    // The local screen ends with this body, before the fixture's destructor runs. Resetting here
    // lets the device release its objects in the context that holds them; the later reset finds
    // null.
    owner.reset(); // while the new context is current
}
