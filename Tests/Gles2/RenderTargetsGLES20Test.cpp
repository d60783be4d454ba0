/*
 * Draws into surfaces made by the device and then shows them on the screen, to test targets, their
 * formats and what survives a lost context. SetTarget and SetScreen switch between a surface and
 * the back buffer, ReadPixel reads whichever is current, and DrawTexture shows a texture as a full
 * quad. A test has to return to the screen before it draws with a surface's texture or destroys
 * the surface.
 */
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/Images/TextureFormat.h"
#include "Tests/Gles2/Gles2World.h"

struct RenderTargetsGLES20 : Gles2World {
    uint32_t ReadPixel(int x, int y) { // from the current target
        uint32_t pixel = 0;
        // One pixel of four bytes fills the integer, in the same order of channels as the
        // constants like kBluePixel.
        EXPECT_TRUE(device.CaptureScreenshot(x, y, 1, 1, reinterpret_cast<uint8_t*>(&pixel)));
        return pixel;
    }
    void SetTarget(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
        device.SetRenderTargets(1, &color, depth, 0, -1);
    }
    void SetScreen() { SetTarget(device.GetBackBufferColorSurface(), device.GetBackBufferDepthSurface()); }

    /// Fills the screen with the texture.
    void DrawTexture(TextureID texture) {
        ShadeWork::PropertySheet sheet;
        ShadeWork::TextureStage stage;
        stage.texture = FastPropertyName("_MainTex");
        // The combiner takes the texture alone. The quad below is red, so any other colour on the
        // screen must come from the texture.
        stage.colorCombiner = stage.alphaCombiner = 0x01010000;
        sheet.SetTextureByID(stage.texture, texture);
        TextureCombinersHandle combiners = device.CreateTextureCombiners(1, &stage, &sheet, false, false);
        device.SetTextureCombiners(combiners, &sheet);
        DrawQuad(kRed);
        device.DeleteTextureCombiners(combiners);
    }
};

TEST_F(RenderTargetsGLES20, TexturesShowWhatIsDrawnIntoThem) {
    TextureID texture = device.CreateTextureID();
    RenderSurfaceHandle color = device.CreateRenderColorSurface(texture, 32, 32, 1, 0, kTexDim2D, kRTFormatRGBA8, 0),
                        depth =
                            device.CreateRenderDepthSurface(TextureID::None, 32, 32, 1, kTexDim2D, kDepthFormat24, 0);
    SetTarget(color, depth);
    device.Clear(kClearAll, {0, 0, 1, 1}, 1, 0);
    // Covers only the middle of the target, so the corner keeps the blue of the clear and both
    // colours can be looked for later.
    DrawQuad(kGreen, 0.5f);
    EXPECT_EQ(ReadPixel(0, 0), kBluePixel);
    // The default follows the current target, which was created as RGBA8. The HDR default below
    // depends on the capability instead.
    EXPECT_EQ(device.GetDefaultRenderTextureFormat(), kRTFormatRGBA8);
    for (bool hasHalf : {true, false}) {
        gGraphicsCaps.supportsRenderTextureFormat[kRTFormatRGBAHalf] = hasHalf;
        EXPECT_EQ(device.GetDefaultHDRRenderTextureFormat(), hasHalf ? kRTFormatRGBAHalf : kRTFormatRGBA8);
    }

    // OpenGL leaves it undefined what a draw reads from a texture that is also its target, so the
    // target changes first.
    SetScreen();
    DrawTexture(texture);
    EXPECT_EQ(screen.GetPixel(1, 1), kBluePixel);
    EXPECT_EQ(screen.GetPixel(16, 16), kGreenPixel);
    device.DestroyRenderSurface(color);
    device.DestroyRenderSurface(depth);
    // Destroying takes the handle by reference and sets it to null.
    EXPECT_EQ(color, nullptr);
}

TEST_F(RenderTargetsGLES20, TheDefaultFormatsAreTheBestThatThereAre) {
    const bool canHalf = gGraphicsCaps.supportsRenderTextureFormat[kRTFormatRGBAHalf];
    // Surfaces are really created here, so the capability may be taken away but not claimed: on a
    // library without half floats both passes use false.
    for (bool hasHalf : {canHalf, false}) {
        gGraphicsCaps.supportsRenderTextureFormat[kRTFormatRGBAHalf] = hasHalf;
        for (RenderTextureFormat format : {kRTFormatDefault, kRTFormatDefaultHDR}) {
            RenderSurfaceHandle color =
                device.CreateRenderColorSurface(device.CreateTextureID(), 32, 32, 1, 0, kTexDim2D, format, 0);
            ASSERT_TRUE(color) << hasHalf << format;
            SetTarget(color, nullptr);
            device.Clear(kClearColor, {0, 0, 1, 1}, 1, 0);
            EXPECT_EQ(device.GetDefaultRenderTextureFormat(), hasHalf ? kRTFormatRGBAHalf : kRTFormatRGBA8);
            // The surface must not be the current target when it is destroyed.
            SetScreen();
            device.DestroyRenderSurface(color);
        }
    }
}

TEST_F(RenderTargetsGLES20, FormatsWithoutMipMapsAreDrawnWithoutThem) {
    // Red is the one primary that all three formats can store, since R8 and RGHalf have no blue
    // and R8 no green.
    for (RenderTextureFormat format : {kRTFormatRGBA8, kRTFormatR8, kRTFormatRGHalf}) {
        const TextureID texture = device.CreateTextureID();
        RenderSurfaceHandle color = device.CreateRenderColorSurface(texture, 32, 32, 1, 0, kTexDim2D, format,
                                                                    kSurfaceMipMaps | kSurfaceAutoGenerateMips);
        // Asks for mip maps even where the format may have none. In OpenGL ES 2 a texture whose
        // filter needs missing levels is incomplete and reads as black, so the device has to
        // choose a filter that fits what exists.
        device.SetTextureParams(texture, kTexDim2D, kTexFilterBilinear, kTexWrapClamp, 1, true, 0);
        SetTarget(color, nullptr);
        device.Clear(kClearColor, {1, 0, 0, 1}, 1, 0);
        SetScreen();
        DrawTexture(texture);
        EXPECT_EQ(screen.GetPixel(16, 16), kRedPixel) << format;
        // Reading the error here ties it to a format; the check in the destructor could not tell
        // which one failed.
        EXPECT_EQ(gl.GetError(), unsigned(GL_NO_ERROR)) << format;
        device.DestroyRenderSurface(color);
    }
}

TEST_F(RenderTargetsGLES20, DepthTexturesTakeNoColors) {
    RenderSurfaceHandle color = device.CreateRenderColorSurface(TextureID::None, 32, 32, 1, 0, kTexDim2D,
                                                                kRTFormatDepth, 0),
                        depth = device.CreateRenderDepthSurface(device.CreateTextureID(), 32, 32, 1, kTexDim2D,
                                                                kDepthFormat24, 0);
    const DeviceBlendState* state = device.CreateBlendState({});
    auto getMask = [] {
        GLboolean mask[4];
        gl.GetBooleanv(GL_COLOR_WRITEMASK, mask);
        // The red channel stands for the whole mask, as the state enables all channels.
        return int(mask[0]);
    };
    device.SetBlendState(state, 0);
    EXPECT_EQ(getMask(), 1);
    SetTarget(color, depth);
    // The same object as before the change of target. It must not be skipped as already set,
    // because a depth texture needs the colour mask closed.
    device.SetBlendState(state, 0);
    EXPECT_EQ(getMask(), 0) << "the state depends on the target";
    device.Clear(kClearAll, {1, 1, 1, 1}, 1, 0);
    SetScreen();
    device.SetBlendState(state, 0);
    EXPECT_EQ(getMask(), 1);
    device.DestroyRenderSurface(color);
    device.DestroyRenderSurface(depth);
}

TEST_F(RenderTargetsGLES20, EachFrameStartsBlackOnTheScreen) {
    // Fills the screen first, so that the black found later can only come from BeginFrame.
    DrawQuad(kRed);
    device.BeginFrame();
    EXPECT_TRUE(device.IsInsideFrame());
    DrawQuad(kGreen, 0.5f);
    EXPECT_EQ(ReadPixel(0, 0), kBlackPixel);
    EXPECT_EQ(ReadPixel(16, 16), kGreenPixel);
    device.EndFrame();
    EXPECT_FALSE(device.IsInsideFrame());
}

TEST_F(RenderTargetsGLES20, TexturesAreUploadedAgainAfterALoss) {
    // The lambda below captures nothing, so it reaches the textures and the device through static
    // variables.
    static TextureID s_Textures[2];
    static GfxDevice* s_Device;
    s_Device = &device;
    auto upload = [] {
        const ColorRGBA32 colors[] = {kGreen, kBlue};
        for (int i = 1; i >= 0; --i) { // reversed, so that a new context exchanges the two names
            s_Device->UploadTexture2D(s_Textures[i], kTexDim2D, &colors[i].r, 4, 1, 1, RGBA32, 1, 0, 0, 0, 0);
            s_Device->SetTextureParams(s_Textures[i], kTexDim2D, kTexFilterPoint, kTexWrapClamp, 1, false, 0);
        }
    };
    for (TextureID& texture : s_Textures) texture = device.CreateTextureID();
    upload();
    RegisterGraphicsResources(kTextureResources, upload);
    device.RecreateResourcesAfterContextLoss();
    // The callback uses s_Device, which points to a device that ends with this test, so it must
    // not stay registered.
    RegisterGraphicsResources(kTextureResources, nullptr);
    device.SetViewport({0, 0, 32, 32});
    // Each ID must still lead to its own colour, even if the library has given its name to the
    // other texture.
    DrawTexture(s_Textures[0]);
    EXPECT_EQ(screen.GetPixel(1, 1), kGreenPixel);
    DrawTexture(s_Textures[1]);
    EXPECT_EQ(screen.GetPixel(1, 1), kBluePixel);
    // The unsupported call must end in a report and raise no error of the library, which the
    // destructor would find.
    device.UploadTexture3D(s_Textures[0], nullptr, 0, 1, 1, 1, RGBA32, 1, 0);
    EXPECT_THAT(TakeReports(), testing::ElementsAre("3D textures are not supported by OpenGLES!"));
}
