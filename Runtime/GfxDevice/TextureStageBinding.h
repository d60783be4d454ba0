#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

/// A texture and how to read it, as a draw call takes them along. Lies in value buffers and command streams.
struct TextureStageBinding {
    TextureID textureID = TextureID::None;
    int unit = 0;
    float mipBias = 0;
    uint16_t dimension : 4 = 0; // TextureDimension
    uint16_t texGen : 4 = 0;    // TexGenMode
    uint16_t identityMatrix : 1 = 0;
    float matrix[16] = {};

    TextureDimension GetDimension() const { return TextureDimension(dimension); }
    TexGenMode GetTexGen() const { return TexGenMode(texGen); }
};
static_assert(sizeof(TextureStageBinding) == 88);
