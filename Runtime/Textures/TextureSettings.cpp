#include "Runtime/Textures/TextureSettings.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include <algorithm>

static AnisoLimits s_AnisoLimits;

void SetGlobalAnisoLimits(AnisoLimits limits) {
    s_AnisoLimits = limits;
    if (limits.lowest < 1) ReportError("gUserMinAniso < 1");
    if (limits.highest > 16) ReportError("gUserMaxAniso > 16");
}
AnisoLimits GetGlobalAnisoLimits() { return s_AnisoLimits; }

void GLTextureSettings::CheckConsistency() {
    filterMode = std::clamp<int>(filterMode, kTexFilterPoint, kTexFilterTrilinear);
    wrapMode = std::clamp<int>(wrapMode, kTexWrapRepeat, kTexWrapClamp);
}

void GLTextureSettings::Apply(TextureID texture, TextureDimension dimension, bool hasMipMap, int colorSpace) const {
    int level = 1;
    if (aniso != 0 && filterMode != kTexFilterPoint)
        level = aniso < s_AnisoLimits.lowest ? s_AnisoLimits.lowest : std::min(aniso, s_AnisoLimits.highest);
    GetGfxDevice().SetTextureParams(texture, dimension, TextureFilterMode(filterMode), TextureWrapMode(wrapMode), level,
                                    hasMipMap, colorSpace);
}
