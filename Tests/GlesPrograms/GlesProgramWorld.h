/*
 * Sets up what is needed to draw with a GLES program in a test and reads back the colour that
 * results. The constructor fills the global capabilities, registers the program kinds and points
 * gDeviceStateGLES at its own state; the destructor undoes this, so two worlds must not exist at
 * once. Tests change the public members, then call Draw, or PrepareDraw alone if they only look at
 * GL calls and uniforms.
 */
#pragma once
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/Buffers/ConstantBuffersGLES30.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GraphicsCapsGLES.h"
#include "Runtime/GfxDevice/gles/Programs/BeforeDrawCallGLES.h"
#include "Runtime/GfxDevice/gles/Programs/FixedFunctionProgramGLES.h"
#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include "Tests/Support/GLTesting.h"
#include "Tests/Support/Reports.h"
#include "Tests/Support/TestGfxDevice.h"
#include <gmock/gmock.h>
#include <optional>

/// A screen of 8 by 8 pixels, and the state from which a device draws on it. Tests bind textures themselves.
struct GlesProgramWorld {
    // Passes the sizes of constant buffers on to the world's own buffers. For version 2 the
    // pointer stays null and the sizes are dropped.
    struct Device : TestGfxDevice {
        using TestGfxDevice::TestGfxDevice;
        void SetConstantBufferInfo(FastPropertyName name, int size) override {
            if (constantBuffers) constantBuffers->Declare(name, size);
        }
        ConstantBuffersGLES30* constantBuffers = nullptr;
    };

    // Being first, the screen is constructed before the other members and destroyed after them.
    GLScreen screen;
    Device device;
    DeviceStateGLES state;
    std::optional<ConstantBuffersGLES30> constantBuffers;
    FixedFunctionProgramsGLES fixedFunctionPrograms;
    GfxFogParams fog;
    MaterialPropertyBlock materialProperties;

    explicit GlesProgramWorld(int api)
        : screen(api, 8, 8),
          device(api == 2 ? kGfxRendererOpenGLES20 : kGfxRendererOpenGLES30),
          fixedFunctionPrograms(api == 2 ? 200 : 300) {
        (api == 2 ? InitGLES20Caps : InitGLES30Caps)(gGraphicsCaps);
        // The device keeps the address of a member, as gDeviceStateGLES does below, so a world
        // must stay where it was constructed.
        if (api == 3) device.constantBuffers = &constantBuffers.emplace();
        gDeviceStateGLES = &state;
        RegisterGlslPrograms();
        state.fixedFunction.color = {1, 1, 1, 1};
        state.fixedFunction.vertexColorPresent = false;
        device.GetBuiltinParamValues().View() = device.GetBuiltinParamValues().Projection() = {};
        gl.Viewport(0, 0, 8, 8);
    }
    ~GlesProgramWorld() {
        RegisterGpuProgramKind(kGfxRendererOpenGLES20, nullptr);
        RegisterGpuProgramKind(kGfxRendererOpenGLES30, nullptr);
        gDeviceStateGLES = nullptr;
        gGraphicsCaps = {};
    }

    void PrepareDraw() {
        BeforeDrawCallGLES({state, device.GetBuiltinParamValues(), fog, fixedFunctionPrograms,
                            constantBuffers ? &*constantBuffers : nullptr, materialProperties});
    }

    /// Fills the screen, over black, and returns the colour at its centre as 0xAABBGGRR. Every vertex has the texture
    /// coordinates (0.25, 0.5, 0, 1) and a normal towards the camera.
    uint32_t Draw() {
        // One triangle that reaches to 3 covers the whole square from -1 to 1, as its long side
        // just touches the corner (1, 1).
        static constexpr float kCorners[] = {-1, -1, 3, -1, -1, 3};
        gl.ClearColor(0, 0, 0, 1);
        gl.Clear(GL_COLOR_BUFFER_BIT);
        PrepareDraw();
        // Without a bound buffer, GL takes the last argument of VertexAttribPointer as an address
        // in memory, not as an offset.
        gl.BindBuffer(GL_ARRAY_BUFFER, 0);
        gl.EnableVertexAttribArray(0);
        gl.VertexAttribPointer(0, 2, GL_FLOAT, GL_FALSE, 0, kCorners);
        gl.VertexAttrib4f(1, 0, 1, 0, 1);
        gl.VertexAttrib4f(2, 0, 0, 1, 0);
        for (GLuint i = 3; i <= 10; ++i) gl.VertexAttrib4f(i, 0.25f, 0.5f, 0, 1);
        gl.DrawArrays(GL_TRIANGLES, 0, 3);
        EXPECT_EQ(gl.GetError(), unsigned(GL_NO_ERROR));
        return screen.GetPixel(4, 4);
    }
};

/// Equal but for rounding.
MATCHER_P(IsColor, expected, "") {
    // Compares the four bytes one by one: 0x7E passes for 0x80, but 0x7D doesn't.
    for (int shift = 0; shift < 32; shift += 8)
        if (std::abs(int(arg >> shift & 255) - int(uint32_t(expected) >> shift & 255)) > 2) {
            *result_listener << std::hex << arg;
            return false;
        }
    return true;
}
