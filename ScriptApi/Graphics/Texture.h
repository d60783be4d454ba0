#pragma once
#include "ScriptApi/Object/Object.h"

namespace UlmarEngine {

/// How a texture looks between its pixels: in steps, smooth, or smooth between mip levels too.
enum class FilterMode { Point, Bilinear, Trilinear };
/// What lies beyond the edges of a texture: the same again, or its outermost pixels.
enum class TextureWrapMode { Repeat, Clamp };

/// An image on the graphics device.
class Texture : public Object {
public:
    static void Describe(Description<Texture>& type);

    virtual int32_t width() const; ///< in pixels
    virtual int32_t height() const;
    FilterMode filterMode() const;
    void SetFilterMode(FilterMode mode);
    int32_t anisoLevel() const;
    void SetAnisoLevel(int32_t level);
    TextureWrapMode wrapMode() const;
    void SetWrapMode(TextureWrapMode mode);
    float mipMapBias() const;
    void SetMipMapBias(float bias);
};

} // namespace UlmarEngine
