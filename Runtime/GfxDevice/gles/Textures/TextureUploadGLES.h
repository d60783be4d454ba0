#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

// Texture uploads for both OpenGL ES devices. Formats that the GPU can't read are converted or decoded first. data
// holds all mip levels, the largest first; null allocates the texture without contents. The texture is created if
// necessary, and left bound to unit 0.

/// Leaves out the first skipMipLevels levels, and those that exceed the GPU's largest texture size.
void UploadTexture2DGLES(TextureID texture, TextureDimension dimension, const uint8_t* data, int width, int height,
                         TextureFormat format, int mipCount, int skipMipLevels, int colorSpace);
/// Replaces a part of a texture. Does nothing if the texture was never uploaded.
void UploadTextureSubData2DGLES(TextureID texture, const uint8_t* data, int mipLevel, int x, int y, int width,
                                int height, TextureFormat format, int colorSpace);
void UploadTextureCubeGLES(TextureID texture, const uint8_t* data, int faceDataSize, int size, TextureFormat format,
                           int mipCount, int colorSpace);
void UploadTexture3DGLES(TextureID texture, const uint8_t* data, int width, int height, int depth, TextureFormat format,
                         int mipCount); // OpenGL ES 3 only

/// Creates the GL texture if there is none, and binds it to unit 0. Returns its name.
uint32_t BindTextureForUpload(TextureID texture, TextureDimension dimension);

/// Has the bound 2D texture sampled at any size with one filter (GL_NEAREST or GL_LINEAR), and clamped at its edges.
void SetPlainSamplingGLES(int filter);

/// Generates the mip levels of a texture that was rendered into. Keeps the texture bindings, since a draw call may be
/// prepared already.
void GenerateMipMapsGLES(TextureID texture, TextureDimension dimension);
