#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

// Images on their way to the graphics processor, for both OpenGL ES devices. What the processor can't read is converted
// or decoded first. The levels of an image follow each other, the largest first. The texture is made if it isn't there,
// and stays bound to unit 0.

/// Leaves out the first levels: as many as told, and those that the processor finds too large.
void UploadTexture2DGLES(TextureID texture, TextureDimension dimension, const uint8_t* data, int width, int height,
                         TextureFormat format, int mipCount, int skipMipLevels, int colorSpace);
/// Replaces a part of a texture that is there.
void UploadTextureSubData2DGLES(TextureID texture, const uint8_t* data, int mipLevel, int x, int y, int width,
                                int height, TextureFormat format, int colorSpace);
void UploadTextureCubeGLES(TextureID texture, const uint8_t* data, int faceDataSize, int size, TextureFormat format,
                           int mipCount, int colorSpace);
void UploadTexture3DGLES(TextureID texture, const uint8_t* data, int width, int height, int depth, TextureFormat format,
                         int mipCount); // OpenGL ES 3 only

/// Gives a texture its name in the library if it has none, and binds it to unit 0.
uint32_t BindTextureForUpload(TextureID texture, TextureDimension dimension);

/// Makes the smaller levels of a texture that was drawn into. Leaves the texture units as they are: a draw call may be
/// waiting for this.
void GenerateMipMapsGLES(TextureID texture, TextureDimension dimension);
