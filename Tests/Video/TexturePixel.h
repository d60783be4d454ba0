/*
 * Reads one pixel by attaching the texture to a temporary framebuffer, as OpenGL ES has no call
 * that reads a texture directly, and then binds the caller's framebuffer again.
 */
#pragma once
#include "Runtime/GfxDevice/gles/GLFunctions.h"

/// A pixel of a native OpenGL ES texture, as 0xAABBGGRR.
inline uint32_t ReadTexturePixel(intptr_t texture, int x, int y) {
    GLint before = 0;
    gl.GetIntegerv(GL_FRAMEBUFFER_BINDING, &before);
    GLuint framebuffer = 0;
    gl.GenFramebuffers(1, &framebuffer);
    gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    gl.FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, GLuint(texture), 0);
    // The bytes arrive as red, green, blue, alpha, so red is the lowest on a little-endian
    // machine.
    uint32_t pixel = 0;
    gl.ReadPixels(x, y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, &pixel);
    gl.BindFramebuffer(GL_FRAMEBUFFER, GLuint(before));
    gl.DeleteFramebuffers(1, &framebuffer);
    return pixel;
}
