#include "ScriptApi/Graphics/Texture2D.h"

namespace UlmarEngine {
namespace {
Native<void(Texture2D*, int32_t width, int32_t height, int32_t format, bool mipmap, bool linear, void* nativeTexture)>
    internalCreate{"UlmarEngine.Texture2D::Internal_Create"};
Native<Ref<Texture2D>()> getWhiteTexture{"UlmarEngine.Texture2D::get_whiteTexture"};
Native<void(Texture2D*, int32_t x, int32_t y, const Color&)> setPixel{"UlmarEngine.Texture2D::INTERNAL_CALL_SetPixel"};
Native<Color(const Texture2D*, float u, float v)> getPixelBilinear{"UlmarEngine.Texture2D::GetPixelBilinear"};
Native<void(Texture2D*, int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight, const Array<Color>&,
            int32_t miplevel)>
    setPixels{"UlmarEngine.Texture2D::SetPixels"};
Native<Array<Color>(const Texture2D*, int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight, int32_t miplevel)>
    getPixels{"UlmarEngine.Texture2D::GetPixels"};
Native<void(Texture2D*, bool updateMipmaps, bool makeNoLongerReadable)> apply{"UlmarEngine.Texture2D::Apply"};
Native<void(Texture2D*, const Rect& source, int32_t destX, int32_t destY, bool recalculateMipMaps)> readPixels{
    "UlmarEngine.Texture2D::INTERNAL_CALL_ReadPixels"};
Native<bool(Texture2D*, const Array<uint8_t>&)> loadImage{"UlmarEngine.Texture2D::LoadImage"};
Native<Array<uint8_t>(const Texture2D*)> encodeToPNG{"UlmarEngine.Texture2D::EncodeToPNG"};
} // namespace

void Texture2D::Describe(Description<Texture2D>& type) {
    type.Class<Texture>("UlmarEngine.Texture2D");
    type.Method("SetPixel", &Texture2D::SetPixel);
    type.Method<void(const Array<Color>&)>("SetPixels", &Texture2D::SetPixels);
    type.Method<void(const Array<Color>&, int32_t)>("SetPixels", &Texture2D::SetPixels);
    type.Method("ReadPixels", &Texture2D::ReadPixels);
    type.Method<void()>("Apply", &Texture2D::Apply);
    type.Method<void(bool)>("Apply", &Texture2D::Apply);
    type.Method<void(bool, bool)>("Apply", &Texture2D::Apply);
}

Texture2D::Texture2D(int32_t width, int32_t height, TextureFormat format, bool mipmap) {
    internalCreate(this, width, height, int32_t(format), mipmap, false, nullptr);
}
Ref<Texture2D> Texture2D::whiteTexture() { return getWhiteTexture(); }

void Texture2D::SetPixel(int32_t x, int32_t y, const Color& color) { setPixel(this, x, y, color); }
Color Texture2D::GetPixelBilinear(float u, float v) const { return getPixelBilinear(this, u, v); }

Texture2D::Size Texture2D::GetMipSize(int32_t miplevel) const {
    const int32_t shift = miplevel & 31; // a script may pass any level
    return {Mathf::Max(width() >> shift, 1), Mathf::Max(height() >> shift, 1)};
}
void Texture2D::SetPixels(const Array<Color>& colors, int32_t miplevel) {
    const Size size = GetMipSize(miplevel);
    SetPixels(0, 0, size.width, size.height, colors, miplevel);
}
void Texture2D::SetPixels(int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight, const Array<Color>& colors,
                          int32_t miplevel) {
    setPixels(this, x, y, blockWidth, blockHeight, colors, miplevel);
}
Array<Color> Texture2D::GetPixels(int32_t miplevel) const {
    const Size size = GetMipSize(miplevel);
    return GetPixels(0, 0, size.width, size.height, miplevel);
}
Array<Color> Texture2D::GetPixels(int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight,
                                  int32_t miplevel) const {
    return getPixels(this, x, y, blockWidth, blockHeight, miplevel);
}

void Texture2D::Apply(bool updateMipmaps, bool makeNoLongerReadable) {
    apply(this, updateMipmaps, makeNoLongerReadable);
}
void Texture2D::ReadPixels(const Rect& source, int32_t destX, int32_t destY) {
    readPixels(this, source, destX, destY, true);
}
bool Texture2D::LoadImage(const Array<uint8_t>& data) { return loadImage(this, data); }
Array<uint8_t> Texture2D::EncodeToPNG() const { return encodeToPNG(this); }

} // namespace UlmarEngine
