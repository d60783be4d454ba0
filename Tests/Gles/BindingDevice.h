/*
 * Extends the test device with real GL calls for binding, deleting and clearing, so code that
 * needs these can run against a GL context. Textures go by their TextureID, which is translated to
 * a GL name through the native texture map.
 */
#pragma once
#include "Runtime/GfxDevice/TextureIdMap.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Tests/Support/TestGfxDevice.h"

/// Draws nothing, but binds textures and clears: what uploads and render surfaces ask of a device.
struct BindingDevice : TestGfxDevice {
    using TestGfxDevice::TestGfxDevice;
    void SetTexture(ShaderStage, int unit, int, TextureID texture, TextureDimension dimension, float) override {
        gl.ActiveTexture(GLenum(GL_TEXTURE0 + unit));
        gl.BindTexture(dimension == kTexDimCube ? GL_TEXTURE_CUBE_MAP
                       : dimension == kTexDim3D ? GL_TEXTURE_3D
                                                : GL_TEXTURE_2D,
                       GLuint(FindNativeTexture(texture)));
    }
    void DeleteTexture(TextureID texture) override {
        // The name must be looked up before EraseNativeTexture removes the entry that holds it.
        GLuint name = GLuint(FindNativeTexture(texture));
        gl.DeleteTextures(1, &name);
        EraseNativeTexture(texture);
    }
    void Clear(uint32_t flags, const ColorRGBAf& color, float depth, int stencil) override {
        TestGfxDevice::Clear(flags, color, depth, stencil);
        // GL keeps the clear values as state, so they have to be set before gl.Clear uses them.
        gl.ClearColor(color.r, color.g, color.b, color.a);
        gl.ClearDepthf(depth);
        gl.ClearStencil(stencil);
        gl.Clear((flags & kClearColor ? GL_COLOR_BUFFER_BIT : 0) | (flags & kClearDepth ? GL_DEPTH_BUFFER_BIT : 0) |
                 (flags & kClearStencil ? GL_STENCIL_BUFFER_BIT : 0));
    }
};
