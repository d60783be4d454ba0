#pragma once
#include "Runtime/GfxDevice/RenderSurface.h"

// GL internal formats of render targets in OpenGL ES 3. 0 means none.

uint32_t GetGLES3RenderTextureInternalFormat(RenderTextureFormat format);
uint32_t GetGLES3DepthInternalFormat(DepthBufferFormat format); // for shadow maps
uint32_t GetGLES3DepthStencilInternalFormat(DepthBufferFormat format);
uint32_t GetGLES3CurrentColorFormat(); // format of the bound framebuffer; 0 for unusual ones

/// How pixels of an internal format are laid out in client memory.
struct FormatAndTypeGLES {
    uint32_t format = 0, type = 0;
};
FormatAndTypeGLES GetGLES3FormatAndType(uint32_t internalFormat);

constexpr bool HasStencilGLES30(uint32_t internalFormat) {
    constexpr uint32_t kDepth24Stencil8 = 0x88F0, kDepth32FStencil8 = 0x8CAD;
    return internalFormat == kDepth24Stencil8 || internalFormat == kDepth32FStencil8;
}
