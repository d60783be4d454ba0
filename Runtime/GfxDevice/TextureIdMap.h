#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

// Which native texture stands behind a texture's handle. Only the thread that runs the device may ask.

NativeTexture FindNativeTexture(TextureID texture); // 0 when there is none
void SetNativeTexture(TextureID texture, NativeTexture native);
bool EraseNativeTexture(TextureID texture); // false when there was none
void EraseAllNativeTextures();              // the device was lost, and its names mean nothing now
