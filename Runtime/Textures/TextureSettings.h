#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

/// How the graphics device reads between and beyond a texture's pixels.
struct GLTextureSettings {
    static constexpr const char* kTypeName = "GLTextureSettings";
    int filterMode = kTexFilterBilinear;
    int aniso = 1; // how far a texture seen at a flat angle stays sharp; 0 turns that off for good
    float mipBias = 0;
    int wrapMode = kTexWrapRepeat;

    void CheckConsistency();
    void Apply(TextureID texture, TextureDimension dimension, bool hasMipMap, int colorSpace) const;

    template <class Kind> void Transfer(Kind& transfer) {
        transfer.Transfer(filterMode, "m_FilterMode");
        transfer.Transfer(aniso, "m_Aniso");
        transfer.Transfer(mipBias, "m_MipBias");
        transfer.Transfer(wrapMode, "m_WrapMode");
    }
};

/// What every texture's own wish is held to. Textures that are there already hear of it with their next settings.
struct AnisoLimits {
    int lowest = 1, highest = 16;
};
void SetGlobalAnisoLimits(AnisoLimits limits);
AnisoLimits GetGlobalAnisoLimits();
