/*
 * Checks, against a live GL context, how the driver is cut out of a version string, how the
 * capabilities for ES 2 and ES 3 are filled, and how extension names are matched. The GLScreen
 * comes before the capabilities are filled, because filling them queries the current context. The
 * tests fill a local GraphicsCaps, so no result reaches the next test.
 */
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Platform/App/SteppedMachine.h"
#include "Runtime/GfxDevice/gles/GLExtensions.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/Images/TextureFormat.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

using testing::HasSubstr;

TEST(GraphicsCapsGLES, FindsTheDriverInTheVersion) {
    EXPECT_EQ(GetDriverVersionGLES("OpenGL ES 3.0 Maker 12.3 (x)"), "Maker 12.3 (x)");
    // Without a number after "OpenGL ES " or without any text after that number, the answer is
    // "n/a". The trailing space in "OpenGL ES 2.0 " still leaves an empty driver.
    for (const char* version : {"", "OpenGL", "OpenGL ES 2.0", "OpenGL ES 2.0 ", "OpenGL GL 2.0 Maker",
                                "OpenGL ES v2 Maker", "Direct ES 2.0 Maker"})
        EXPECT_EQ(GetDriverVersionGLES(version), "n/a") << version;
}

TEST(GraphicsCapsGLES, FillsVersion2) {
    GLScreen screen(2);
    GraphicsCaps caps;
    InitGLES20Caps(caps);
    EXPECT_FALSE(caps.renderer.empty());
    EXPECT_EQ(caps.shaderLevel, 30);
    EXPECT_EQ(caps.maxMRTs, 4);
    EXPECT_EQ(caps.maxAnisoLevel, 1) << "the software driver takes seconds for one texture that reaches the horizon";
    EXPECT_GE(caps.maxTextureSize, 2048);
    EXPECT_TRUE(caps.supportsRenderTextureFormat[kRTFormatRGB565]);
    EXPECT_FALSE(caps.supportsRenderTextureFormat[kRTFormatRGBAInt]);
    EXPECT_FALSE(caps.supportsTextureFormat[ARGB32]);
    EXPECT_TRUE(caps.hasPackedDepthStencil);
    EXPECT_EQ(gl.TexImage3D, nullptr);
    EXPECT_THAT(TakePrintedText(), HasSubstr("Renderer: " + caps.renderer));
    GLint bound = 0;
    // Filling the capabilities must leave the screen's framebuffer bound and no error pending, or
    // later drawing would go elsewhere.
    gl.GetIntegerv(GL_FRAMEBUFFER_BINDING, &bound);
    EXPECT_EQ(unsigned(bound), screen.GetFramebuffer());
    EXPECT_EQ(gl.GetError(), unsigned(GL_NO_ERROR));
}

TEST(GraphicsCapsGLES, OneDriverCannotMaskWhatItBlends) {
    GLScreen screen(2);
    App::SteppedMachine machine;
    machine.device.model = "iPad2,1";
    for (const char* version : {"4.2", "4.3", "4.3.5", "5.0"}) {
        machine.device.systemVersion = version;
        // Built anew for each version, because the system version is read while the capabilities
        // are filled. 4.3 and 4.3.5 set the flag, 4.2 and 5.0 do not.
        GraphicsCaps caps;
        InitGLES20Caps(caps);
        EXPECT_EQ(caps.disableColorMaskWithBlend, machine.device.systemVersion.starts_with("4.3")) << version;
    }
}

TEST(GraphicsCapsGLES, FillsVersion3) {
    GLScreen screen(3);
    GraphicsCaps caps;
    InitGLES30Caps(caps);
    EXPECT_EQ(caps.maxAttributes, 11);
    EXPECT_TRUE(caps.supportsTextureFormat[ETC2_RGBA8]);
    EXPECT_TRUE(caps.supportsTextureFormat[ARGB32]); // converted before the upload
    EXPECT_FALSE(caps.supportsRenderTextureFormat[kRTFormatRGBA64]);
    EXPECT_TRUE(caps.hasTexture3D && caps.useUniformBuffers && caps.hasTransformFeedbackSkinning);
    EXPECT_GE(caps.maxSamples, 4);
    EXPECT_GE(caps.maxUniformBlockSize, 16384);
    EXPECT_EQ(gl.GetError(), unsigned(GL_NO_ERROR));
}

TEST(GraphicsCapsGLES, ExtensionsCountByTheirWholeName) {
    GLScreen screen(2);
    EXPECT_TRUE(IsGLExtensionSupported("GL_OES_depth_texture"));
    EXPECT_FALSE(IsGLExtensionSupported("GL_OES_depth_textur"));
    EXPECT_FALSE(IsGLExtensionSupported("OES_depth_texture"));
    EXPECT_FALSE(IsGLExtensionSupported(""));

    // The longer name of another extension still starts with this one.
    WithoutGLExtensions hidden({"GL_OES_depth_texture", "GL_OES_packed_depth_stencil", "GL_NV_draw_buffers"});
    // The extensions are hidden before this fill, as hiding them later would not change flags that
    // are already set.
    GraphicsCaps caps;
    InitGLES20Caps(caps);
    EXPECT_TRUE(IsGLExtensionSupported("GL_OES_depth_texture_cube_map"));
    EXPECT_FALSE(caps.hasNativeDepthTexture || caps.hasPackedDepthStencil || caps.hasRenderToDepthTexture);
    EXPECT_FALSE(caps.hasDrawBuffersNV || gl.DrawBuffersNV);
    // FillsVersion2 expects 4 here. With the draw buffers extension hidden, one target remains.
    EXPECT_EQ(caps.maxMRTs, 1);
}

TEST(GLTesting, CountsCalls) {
    GLScreen screen(3);
    GLCallCounter calls;
    gl.ClearColor(1, 0, 0, 1);
    gl.Clear(GL_COLOR_BUFFER_BIT);
    // The list is not in call order, since ClearColor ran first.
    EXPECT_EQ(calls.Describe(), "Clear 1\nClearColor 1\n");
    EXPECT_EQ(screen.GetPixel(3, 4), 0xFF0000FF);
}
