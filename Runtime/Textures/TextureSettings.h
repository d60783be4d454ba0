#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

/// Sampler settings: filtering, anisotropy, mip bias and wrapping.
struct GLTextureSettings {
    static constexpr const char* kTypeName = "GLTextureSettings";
    int filterMode = kTexFilterBilinear;
    int aniso = 1; // level of anisotropic filtering; 0 turns it off, whatever the global limits say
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

/// Global limits for the anisotropy of all textures. Existing textures follow once their settings are applied again.
struct AnisoLimits {
    int lowest = 1, highest = 16;
};
void SetGlobalAnisoLimits(AnisoLimits limits);
AnisoLimits GetGlobalAnisoLimits();
