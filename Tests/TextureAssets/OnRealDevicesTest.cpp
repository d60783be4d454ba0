/*
 * Clears, copies, reads back and uploads textures through OpenGL ES, running each test once for
 * version 2 and once for version 3. The fixture sets up the screen manager, then the object model,
 * then opens a frame that stays open for the whole test, since ReadPixels reports an error outside
 * one. Colors go from a cleared target through ReadPixels into a small texture, where the tests
 * compare them.
 */
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/Cubemap.h"
#include "Runtime/Textures/RegisterTextures.h"
#include "Runtime/Textures/RenderBufferManager.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Tests/Gles2/Gles2World.h"

/// Textures on OpenGL ES 2 and 3.
struct OnRealDevices : Gles2World, testing::WithParamInterface<int> {
    OnRealDevices() : Gles2World(GetParam()) {
        CreateScreenManager();
        model = std::make_unique<ObjectModel>(std::vector<ObjectModel::Area>{RegisterObjects, RegisterTextures});
        device.BeginFrame();
    }
    ~OnRealDevices() override {
        device.EndFrame();
        // Members are destroyed after this body has run, so the model has to go by hand before the
        // screen manager does.
        model.reset();
        DestroyScreenManager();
    }
    static ColorRGBAf ReadActiveTarget() { // as a script does
        auto* copy = CreateObject<Texture2D>();
        copy->InitTexture(1, 1, ARGB32);
        copy->ReadPixels(0, 3, 3, 1, 1, 0, 0, false, false);
        ColorRGBAf color;
        copy->GetPixels(0, 0, 1, 1, 0, &color);
        return color;
    }
    std::unique_ptr<ObjectModel> model;
};
INSTANTIATE_TEST_SUITE_P(OpenGLES, OnRealDevices, testing::Values(2, 3));

TEST_P(OnRealDevices, WhatIsDrawnCanBeRead) {
    auto& buffers = GetRenderBufferManager();
    for (int samples : {1, 4}) {
        RenderTexture* texture = buffers.GetTempBuffer(16, 8, kDepthFormat24, kRTFormatDefault, 0,
                                                       RenderBufferManager::kDefaultColors, samples);
        RenderTexture::SetActive(texture);
        device.Clear(kClearAll, {0, 1, 0, 1}, 1, 0);
        EXPECT_EQ(ReadActiveTarget(), ColorRGBAf(0, 1, 0, 1)) << samples;

        auto* copy = CreateObject<RenderTexture>();
        copy->SetWidth(8);
        copy->SetHeight(8);
        // Copies from the active target, so the pooled texture must still be active here.
        copy->GrabPixels(0, 0, 8, 8);
        RenderTexture::SetActive(copy);
        EXPECT_EQ(ReadActiveTarget(), ColorRGBAf(0, 1, 0, 1)) << samples;
        RenderTexture::SetActive(nullptr);
        buffers.ReleaseTempBuffer(texture);
    }
}

TEST_P(OnRealDevices, EveryFormatCanBeUploaded) {
    InitBuiltinTextures();
    for (TextureFormat format : {Alpha8, ARGB4444, RGB24, RGBA32, ARGB32, RGB565, RGBA4444, DXT1, ETC2_RGBA8}) {
        for (uint32_t flags : {0u, Texture2D::kInitMipMaps}) {
            auto* texture = CreateObject<Texture2D>();
            // 12 by 8 holds whole 4 by 4 blocks for DXT1 and ETC2, yet 12 is no power of two.
            ASSERT_TRUE(texture->InitTexture(12, 8, format, flags));
            texture->Apply(true, true);
            texture->SetFilterMode(2);
            auto* cube = CreateObject<Cubemap>();
            ASSERT_TRUE(cube->InitTexture(8, 8, format, flags));
            cube->Apply(true, false);
            // GL keeps an error until it is asked for, so one check covers both uploads.
            EXPECT_EQ(gl.GetError(), GLenum(GL_NO_ERROR)) << format << ' ' << flags;
        }
    }
    Texture::ReloadAllToGfxDevice(true, true, false);
}
