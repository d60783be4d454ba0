#pragma once
#include "ScriptApi/Graphics/Texture.h"
#include "ScriptApi/Graphics/TextureFormat.h"
#include "ScriptApi/Math/Color.h"
#include "ScriptApi/Math/Rect.h"

namespace UlmarEngine {

/// An image from a file, or one that a script paints. Rows go upwards. What changes pixels shows on the graphics device
/// once Apply is called. All that touches pixels throws UlmarException when the game keeps no copy of them in memory.
class Texture2D : public Texture {
public:
    static void Describe(Description<Texture2D>& type);

    /// Scripts make one with New<Texture2D>(64, 64).
    Texture2D() = default;
    Texture2D(int32_t width, int32_t height) : Texture2D(width, height, TextureFormat::ARGB32, true) {}
    Texture2D(int32_t width, int32_t height, TextureFormat format, bool mipmap);
    static Ref<Texture2D> whiteTexture();

    void SetPixel(int32_t x, int32_t y, const Color& color);
    Color GetPixelBilinear(float u, float v) const; ///< across the texture from 0 to 1

    // A whole mip level, or a block of one.
    void SetPixels(const Array<Color>& colors) { SetPixels(colors, 0); }
    void SetPixels(const Array<Color>& colors, int32_t miplevel);
    void SetPixels(int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight, const Array<Color>& colors,
                   int32_t miplevel);
    Array<Color> GetPixels(int32_t miplevel = 0) const;
    Array<Color> GetPixels(int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight, int32_t miplevel) const;

    void Apply() { Apply(true); }
    void Apply(bool updateMipmaps) { Apply(updateMipmaps, false); }
    void Apply(bool updateMipmaps, bool makeNoLongerReadable);
    void ReadPixels(const Rect& source, int32_t destX, int32_t destY); ///< from what is drawn into now

    /// A PNG or JPEG file, which decides on size and format. Other bytes make it a small question mark.
    bool LoadImage(const Array<uint8_t>& data);
    Array<uint8_t> EncodeToPNG() const;

private:
    struct Size {
        int32_t width, height;
    };
    Size GetMipSize(int32_t miplevel) const;
};

} // namespace UlmarEngine
