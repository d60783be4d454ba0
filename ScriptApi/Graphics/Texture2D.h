#pragma once
#include "ScriptApi/Graphics/Texture.h"
#include "ScriptApi/Graphics/TextureFormat.h"
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Math/Rect.h"

namespace UlmarEngine {

/// An image that was loaded, or is painted by a script. Rows run from bottom to top. Changed pixels reach the graphics
/// device when Apply is called. Access to pixels throws UlmarException if the texture has no copy in main memory.
class Texture2D : public Texture {
public:
    static void Describe(Description<Texture2D>& type);

    /// Scripts make one with New<Texture2D>(64, 64).
    Texture2D() = default;
    Texture2D(int32_t width, int32_t height) : Texture2D(width, height, TextureFormat::ARGB32, true) {}
    Texture2D(int32_t width, int32_t height, TextureFormat format, bool mipmap);
    static Ref<Texture2D> whiteTexture();

    void SetPixel(int32_t x, int32_t y, const Color& color);
    Color GetPixelBilinear(float u, float v) const; ///< u and v run from 0 to 1 across the texture

    // Pixels of a whole mip level, or of a block in it.
    void SetPixels(const Array<Color>& colors) { SetPixels(colors, 0); }
    void SetPixels(const Array<Color>& colors, int32_t miplevel);
    void SetPixels(int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight, const Array<Color>& colors,
                   int32_t miplevel);
    Array<Color> GetPixels(int32_t miplevel = 0) const;
    Array<Color> GetPixels(int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight, int32_t miplevel) const;

    void Apply() { Apply(true); }
    void Apply(bool updateMipmaps) { Apply(updateMipmaps, false); }
    void Apply(bool updateMipmaps, bool makeNoLongerReadable);
    void ReadPixels(const Rect& source, int32_t destX, int32_t destY); ///< copies from the current render target

    /// Takes size and format from a PNG or JPEG file. Any other data gives a small image of a question mark,
    /// and returns false.
    bool LoadImage(const Array<uint8_t>& data);
    Array<uint8_t> EncodeToPNG() const;

private:
    struct Size {
        int32_t width, height;
    };
    Size GetMipSize(int32_t miplevel) const;
};

} // namespace UlmarEngine
