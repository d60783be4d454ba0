#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

// Maps texture IDs to the graphics library's textures. Only for the thread that runs the real device.

NativeTexture FindNativeTexture(TextureID texture); // 0 if there is none
void SetNativeTexture(TextureID texture, NativeTexture native);
bool EraseNativeTexture(TextureID texture); // false if there was none
void EraseAllNativeTextures();              // for a lost device, whose textures no longer exist
