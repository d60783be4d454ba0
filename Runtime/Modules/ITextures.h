#pragma once

class Object;

/// What screenshots ask of textures.
class ITextures {
public:
    struct AnisoLimits {
        int lowest = 0, highest = 0;
    };
    virtual ~ITextures() = default;
    virtual bool HasMipMaps(Object& texture) = 0;
    virtual float GetMipBias(Object& texture) = 0;
    virtual void SetMipBias(Object& texture, float bias) = 0; // the device hears of it at once
    virtual AnisoLimits GetGlobalAnisoLimits() = 0;
    virtual void SetGlobalAnisoLimits(AnisoLimits limits) = 0;
};
