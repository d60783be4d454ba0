#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

/// A texture with its sampling parameters and matrix. It is copied into value buffers and command streams.
struct TextureStageBinding {
    TextureID textureID = TextureID::None;
    int unit = 0;
    float mipBias = 0;
    uint32_t dimension : 4 = 0; // TextureDimension
    uint32_t texGen : 4 = 0;    // TexGenMode
    uint32_t identityMatrix : 1 = 0;
    uint32_t unusedFlags : 23 = 0; // initialised like `unused`, since value buffers are hashed with all their bytes
    float matrix[16] = {};
    uint32_t unused = 0;

    TextureDimension GetDimension() const { return TextureDimension(dimension); }
    TexGenMode GetTexGen() const { return TexGenMode(texGen); }
};
static_assert(sizeof(TextureStageBinding) == 88);
