#pragma once
#include "Runtime/GfxDevice/RenderSurface.h"

// What OpenGL ES 3 calls the formats of render targets. 0 stands for none.

uint32_t GetGLES3RenderTextureInternalFormat(RenderTextureFormat format);
uint32_t GetGLES3DepthInternalFormat(DepthBufferFormat format); // of shadow maps
uint32_t GetGLES3DepthStencilInternalFormat(DepthBufferFormat format);
uint32_t GetGLES3CurrentColorFormat(); // of the bound framebuffer, if it is one of a screen's

/// How the processor writes pixels of an internal format.
struct FormatAndTypeGLES {
    uint32_t format = 0, type = 0;
};
FormatAndTypeGLES GetGLES3FormatAndType(uint32_t internalFormat);

constexpr bool HasStencilGLES30(uint32_t internalFormat) {
    constexpr uint32_t kDepth24Stencil8 = 0x88F0, kDepth32FStencil8 = 0x8CAD;
    return internalFormat == kDepth24Stencil8 || internalFormat == kDepth32FStencil8;
}
