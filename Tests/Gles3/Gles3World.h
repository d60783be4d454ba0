/*
 * Builds an OpenGL ES 3 device on a test screen before a test and takes it down afterwards.
 * Members are initialised in the order of their declaration: the context first, then the device,
 * then the references into it. Restart brings viewport, view matrix, colour and contents to a
 * known state, and the helpers draw, choose targets and read pixels from there.
 */
#pragma once
#include "Runtime/GfxDevice/DeviceCreation.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include <gmock/gmock.h>

// Colours as GLScreen returns them.
constexpr uint32_t kRed = 0xFF0000FF, kGreen = 0xFF00FF00, kBlue = 0xFFFF0000, kBlack = 0xFF000000, kWhite = ~0u;

/// The device for OpenGL ES 3, with a screen of 32 by 32 pixels on which (-1, -1) is the lower left corner.
struct Gles3World : testing::Test {
    GLScreen screen{3, 32, 32};
    std::unique_ptr<GfxDeviceGLES30> owner = Create();
    // This reference and the next dangle once owner is reset, so a test that resets it early must
    // not use them afterwards.
    GfxDeviceGLES30& device = *owner;
    GfxDeviceStats& stats = device.GetLiveStats();

    static std::unique_ptr<GfxDeviceGLES30> Create() {
        InitGLES30Caps(gGraphicsCaps);
        gGraphicsCaps.hasBinaryShaders = false;
        auto device = std::make_unique<GfxDeviceGLES30>();
        // The pointer registered here doesn't own the device, so the destructor has to set it back
        // to null.
        SetGfxDevice(device.get());
        device->SetProjectionMatrix({});
        Restart(*device);
        return device;
    }
    static void Restart(GfxDevice& device) {
        device.SetViewport({0, 0, 32, 32});
        device.SetViewMatrix({});
        device.SetColor({1, 1, 1, 1});
        device.Clear(kClearAll, {0, 0, 0, 1}, 1, 0);
    }
    ~Gles3World() override {
        // Asked before the device goes, so that a GL error left behind by the test body makes the
        // test fail.
        EXPECT_EQ(gl.GetError(), GLenum(GL_NO_ERROR));
        owner.reset();
        SetGfxDevice(nullptr);
        gGraphicsCaps = {};
    }

    void SetImmediateColor(uint32_t color) {
        // Red is the lowest byte: for kRed, shift 0 gives 255 / 255 = 1 and shift 8 gives 0.
        auto channel = [color](int shift) { return float(color >> shift & 255) / 255; };
        device.ImmediateColor(channel(0), channel(8), channel(16), channel(24));
    }
    // The defaults fill the screen; -1, -1, 0, 0 covers pixels 0 to 15 in both directions.
    void DrawQuad(uint32_t color, float left = -1, float bottom = -1, float right = 1, float top = 1) {
        device.ImmediateBegin(kPrimitiveQuads);
        SetImmediateColor(color);
        device.ImmediateVertex(left, bottom, 0);
        device.ImmediateVertex(left, top, 0);
        device.ImmediateVertex(right, top, 0);
        device.ImmediateVertex(right, bottom, 0);
        device.ImmediateEnd();
    }

    RenderSurfaceHandle CreateColor(int samples = 1, RenderTextureFormat format = kRTFormatRGBA8) {
        return device.CreateRenderColorSurface(device.CreateTextureID(), 32, 32, samples, 0, kTexDim2D, format, 0);
    }
    RenderSurfaceHandle CreateDepth(int samples = 1) {
        return device.CreateRenderDepthSurface(TextureID::None, 32, 32, samples, kTexDim2D, kDepthFormat24, 0);
    }
    void SetTarget(RenderSurfaceHandle color, RenderSurfaceHandle depth) {
        device.SetRenderTargets(1, &color, depth, 0, -1);
    }
    void SetScreen() { SetTarget(device.GetBackBufferColorSurface(), device.GetBackBufferDepthSurface()); }

    uint32_t ReadPixel(int x, int y) { // from the current target
        uint32_t pixel = 0;
        EXPECT_TRUE(device.CaptureScreenshot(x, y, 1, 1, reinterpret_cast<uint8_t*>(&pixel)));
        return pixel;
    }
};
