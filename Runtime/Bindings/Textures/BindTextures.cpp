#include "Runtime/Bindings/Textures/BindTextures.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/FloatToInt.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/LoadImage.h"
#include "Runtime/Textures/RenderTexture.h"
#include "Runtime/Textures/Texture2D.h"
#include "ScriptApi/Graphics/RenderTexture.h"
#include "ScriptApi/Graphics/Texture2D.h"
#include "ScriptApi/Object/UlmarException.h"
#include <span>

namespace Api = UlmarEngine;

namespace {
using Self = Api::Texture2D;
using Colors = Script::Array<Api::Color>;

constexpr int kOnlyFrame = 0; // only cube maps have more

template <auto setting> auto GetSetting(const Api::Texture* self) {
    return Unwrap<Texture>(self).GetSettings().*setting;
}
template <auto method, class V> void Set(Api::Texture* self, V value) { (Unwrap<Texture>(self).*method)(value); }
template <class S, auto method> int32_t GetSize(const S* self) { return (Unwrap<Texture>(self).*method)(); }

void Create(Self* self, int32_t width, int32_t height, int32_t format, bool mipmap, bool linear, void* nativeTexture) {
    auto* texture = CreateObjectAsleep<Texture2D>();
    if (!texture->InitTexture(width, height, TextureFormat(format), mipmap ? Texture2D::kInitMipMaps : 0, 1,
                              NativeTexture(nativeTexture))) {
        DeleteSingleObject(texture);
        throw Api::UlmarException("Failed to create texture because of invalid parameters.");
    }
    constexpr int kLinear = 0, kSRGB = 1;
    texture->SetStoredColorSpace(linear ? kLinear : kSRGB);
    BindScriptHalf(*texture, *self);
    texture->AwakeAfterLoad(kAwakeCreated);
}

Texture2D& UnwrapReadable(const Self* self) {
    auto& texture = Unwrap<Texture2D>(self);
    if (texture.HasPixels()) return texture;
    throw Api::UlmarException(
        "Texture '" + std::string(texture.GetName()) +
        "' is not readable, the texture memory can not be accessed from scripts. You can make the texture readable in "
        "the Texture Import Settings.");
}

// Both work on the script's array of colours without a copy: those of a whole picture take many megabytes.
void SetPixels(Self* self, int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight, const Colors& colors,
               int32_t mip) {
    const std::span pixels(reinterpret_cast<const ColorRGBAf*>(colors.data()), colors.size());
    UnwrapReadable(self).SetPixels(x, y, blockWidth, blockHeight, pixels, mip);
}
Colors GetPixels(const Self* self, int32_t x, int32_t y, int32_t blockWidth, int32_t blockHeight, int32_t mip) {
    auto& texture = UnwrapReadable(self);
    const size_t count = blockWidth > 0 && blockHeight > 0 ? size_t(blockWidth) * size_t(blockHeight) : 0;
    const bool canFit = blockWidth <= texture.GetDataWidth() && blockHeight <= texture.GetDataHeight();
    // After a failure scripts still get as many colours as they asked for, all zero, up to the size of a large texture.
    constexpr size_t kMost = 4096 * 4096;
    Colors colors(canFit || count <= kMost ? count : 0);
    texture.GetPixels(x, y, blockWidth, blockHeight, mip, reinterpret_cast<ColorRGBAf*>(colors.data()));
    return colors;
}

void ReadPixels(Self* self, const Api::Rect& source, int32_t destX, int32_t destY, bool recalculateMipMaps) {
    const Rectf rect = ToEngine(source);
    UnwrapReadable(self).ReadPixels(kOnlyFrame, FloatToInt<int>(rect.x), FloatToInt<int>(rect.y),
                                    FloatToInt<int>(rect.width), FloatToInt<int>(rect.height), destX, destY, false,
                                    recalculateMipMaps);
}
} // namespace

static void BindTextureNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Texture::Internal_GetWidth", GetSize<Api::Texture, &Texture::GetDataWidth>);
    binder.Bind("UlmarEngine.Texture::Internal_GetHeight", GetSize<Api::Texture, &Texture::GetDataHeight>);
    binder.Bind("UlmarEngine.RenderTexture::Internal_GetWidth", GetSize<Api::RenderTexture, &Texture::GetDataWidth>);
    binder.Bind("UlmarEngine.RenderTexture::Internal_GetHeight", GetSize<Api::RenderTexture, &Texture::GetDataHeight>);
    binder.Bind("UlmarEngine.Texture::get_filterMode", GetSetting<&GLTextureSettings::filterMode>);
    binder.Bind("UlmarEngine.Texture::set_filterMode", Set<&Texture::SetFilterMode, int32_t>);
    binder.Bind("UlmarEngine.Texture::get_anisoLevel", GetSetting<&GLTextureSettings::aniso>);
    binder.Bind("UlmarEngine.Texture::set_anisoLevel", Set<&Texture::SetAnisoLevel, int32_t>);
    binder.Bind("UlmarEngine.Texture::get_wrapMode", GetSetting<&GLTextureSettings::wrapMode>);
    binder.Bind("UlmarEngine.Texture::set_wrapMode", Set<&Texture::SetWrapMode, int32_t>);
    binder.Bind("UlmarEngine.Texture::get_mipMapBias", GetSetting<&GLTextureSettings::mipBias>);
    binder.Bind("UlmarEngine.Texture::set_mipMapBias", Set<&Texture::SetMipMapBias, float>);

    binder.Bind("UlmarEngine.Texture2D::Internal_Create", Create);
    binder.Bind(
        "UlmarEngine.Texture2D::get_whiteTexture", +[] { return Wrap<Self>(GetWhiteTexture()); });
    binder.Bind(
        "UlmarEngine.Texture2D::INTERNAL_CALL_SetPixel",
        +[](Self* self, int32_t x, int32_t y, const Api::Color& color) {
            UnwrapReadable(self).SetPixel(kOnlyFrame, x, y, ToEngine(color));
        });
    binder.Bind(
        "UlmarEngine.Texture2D::GetPixelBilinear", +[](const Self* self, float u, float v) {
            return ToScript(UnwrapReadable(self).GetPixelBilinear(kOnlyFrame, u, v));
        });
    binder.Bind("UlmarEngine.Texture2D::SetPixels", SetPixels);
    binder.Bind("UlmarEngine.Texture2D::GetPixels", GetPixels);
    binder.Bind(
        "UlmarEngine.Texture2D::Apply", +[](Self* self, bool updateMipmaps, bool makeNoLongerReadable) {
            UnwrapReadable(self).Apply(updateMipmaps, makeNoLongerReadable);
        });
    binder.Bind("UlmarEngine.Texture2D::INTERNAL_CALL_ReadPixels", ReadPixels);
    binder.Bind(
        "UlmarEngine.Texture2D::LoadImage", +[](Self* self, const Script::Array<uint8_t>& file) {
            if (LoadImageIntoTexture(Unwrap<Texture2D>(self), file)) return true;
            ReportError("LoadImage was given no PNG or JPEG file, and shows a question mark in its place.");
            return false;
        });
    binder.Bind(
        "UlmarEngine.Texture2D::EncodeToPNG", +[](const Self* self) {
            const auto file = UnwrapReadable(self).EncodeTo(Texture2D::kPNG);
            return Script::Array<uint8_t>(file.begin(), file.end());
        });
}

void BindTextures() { BindNatives(BindTextureNatives); }
