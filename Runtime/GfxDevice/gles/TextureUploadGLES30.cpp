#include "Runtime/GfxDevice/gles/GfxDeviceGLES30.h"
// Until the uploads come.
void GfxDeviceGLES30::UploadTexture2D(TextureID, TextureDimension, const uint8_t*, int, int, int, TextureFormat, int,
                                      uint32_t, int, int, int) {}
void GfxDeviceGLES30::UploadTextureSubData2D(TextureID, const uint8_t*, int, int, int, int, int, int, TextureFormat,
                                             int) {}
void GfxDeviceGLES30::UploadTextureCube(TextureID, const uint8_t*, int, int, int, TextureFormat, int, uint32_t, int) {}
void GfxDeviceGLES30::UploadTexture3D(TextureID, const uint8_t*, int, int, int, int, TextureFormat, int, uint32_t) {}
