#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/Textures/Cubemap.h"
#include "Runtime/Textures/Texture3D.h"
#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

namespace {
PPtr<Texture2D> s_White, s_Black, s_Attenuation, s_Halo;

template <class T> T* CreateHidden() {
    T* texture = CreateObject<T>();
    texture->SetHideFlags(kHideAndDontSave);
    return texture;
}

template <class Fill> void FillImage(uint8_t* pixel, int width, int height, TextureFormat format, Fill fill) {
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x, pixel += GetBytesPerPixel(format)) fill(pixel, x, y);
}

template <class Fill>
Texture2D* CreateBuiltinTexture2D(int width, int height, TextureFormat format, Fill fill, bool mipMaps = false) {
    auto* texture = CreateHidden<Texture2D>();
    texture->InitTexture(width, height, format, mipMaps ? Texture2D::kInitMipMaps : 0);
    FillImage(texture->GetImageData(), width, height, format, fill);
    if (mipMaps)
        texture->UpdateImageData();
    else
        texture->UpdateImageDataDontTouchMipmaps();
    texture->SetAnisoLevel(0);
    return texture;
}
/// A lookup table: coordinates are clamped to its edges.
template <class Fill> Texture2D* CreateTable(int width, int height, TextureFormat format, Fill fill) {
    Texture2D* texture = CreateBuiltinTexture2D(width, height, format, fill);
    texture->SetWrapMode(kTexWrapClamp);
    return texture;
}

auto Plain(ColorRGBA32 color) {
    return [color](uint8_t* pixel, int, int) { memcpy(pixel, &color, sizeof color); };
}
Texture2D* CreatePlain(ColorRGBA32 color, int size = 4, bool mipMaps = false) {
    return CreateBuiltinTexture2D(size, size, RGBA32, Plain(color), mipMaps);
}

/// A random 2D rotation matrix in each pixel, with components from -1 to 1 stored as 0 to 255.
Texture2D* CreateRandomRotation() {
    struct {
        uint32_t x = 0, y = 1, z = 0x6C078966, w = 0x714ACB3F;
        uint32_t Next() { // xorshift
            const uint32_t t = x ^ x << 11;
            x = y;
            y = z;
            z = w;
            w ^= w >> 19 ^ t ^ t >> 8;
            return w;
        }
    } random;
    return CreateBuiltinTexture2D(16, 16, RGBA32, [&](uint8_t* pixel, int, int) {
        constexpr float kUnit = std::bit_cast<float>(0x34000001); // a little more than 1 / 2^23
        const float angle = float(random.Next() & 0x7FFFFF) * kUnit * 6.2831855f;
        const float cosine = std::cos(angle), sine = std::sin(angle);
        for (float value : {cosine, -sine, sine, cosine})
            *pixel++ = uint8_t(std::clamp(value * 0.5f + 0.5f, 0.f, 1.f) * 255 + 0.5f);
    });
}

Texture2D* CreateHalo() {
    constexpr int kSize = 64, kHalf = kSize / 2;
    return CreateTable(kSize, kSize, Alpha8, [](uint8_t* pixel, int x, int y) {
        const float dx = float(x - kHalf) / kHalf, dy = float(y - kHalf) / kHalf, distance = dx * dx + dy * dy;
        *pixel = distance > 1 ? 0 : uint8_t((1 - distance) * 255 + 0.5f);
    });
}

Texture2D* CreateAttenuation() {
    constexpr int kSize = 1024;
    constexpr float kFadeStart = 0.64f; // from 0.8 times the range on, the light also fades to 0
    auto getLight = [](int x) {
        const float distanceSquared = float(x) / kSize, light = 1 / (1 + 25 * distanceSquared);
        return distanceSquared < kFadeStart ? light : light * (1 - (distanceSquared - kFadeStart) / (1 - kFadeStart));
    };
    if (!gGraphicsCaps.supportsTextureFormat[LuminanceAlpha16])
        return CreateTable(kSize, 1, Alpha8,
                           [=](uint8_t* pixel, int x, int) { *pixel = uint8_t(getLight(x) * 255 + 0.5f); });
    return CreateTable(kSize, 1, LuminanceAlpha16, [=](uint8_t* pixel, int x, int) {
        const auto light = uint16_t(getLight(x) * 65535 + 0.5f);
        memcpy(pixel, &light, sizeof light);
    });
}

template <class Fill>
Texture3D* CreateBuiltinTexture3D(int width, int height, int depth, TextureFormat format, Fill fill) {
    auto* texture = CreateHidden<Texture3D>();
    texture->Init(width, height, depth, format, false);
    for (int z = 0; z < depth; ++z)
        FillImage(texture->GetPixels() + z * height * GetRowBytes(width, format), width, height, format,
                  [&](uint8_t* pixel, int x, int y) { fill(pixel, x, y, z); });
    texture->Apply(false);
    return texture;
}

/// For surfaces that fade by discarding pixels: 16 patterns of 4x4 pixels, from none set to all.
Texture3D* CreateDitherMask() {
    Texture3D* texture = CreateBuiltinTexture3D(4, 4, 16, Alpha8, [](uint8_t* pixel, int x, int y, int z) {
        static constexpr uint8_t kOrder[] = {0, 9, 3, 9, 9, 4, 9, 7, 2, 9, 1, 9, 9, 6, 9, 5};
        const bool isInverse = z > 7;
        *pixel = (kOrder[4 * y + x] < (isInverse ? 15 - z : z)) != isInverse ? 255 : 0;
    });
    texture->SetAnisoLevel(0);
    texture->SetFilterMode(kTexFilterPoint);
    return texture;
}

Cubemap* CreateBuiltinCubemap(ColorRGBA32 color) {
    auto* texture = CreateHidden<Cubemap>();
    texture->InitTexture(1, 1, RGBA32);
    for (int face = 0; face < 6; ++face) FillImage(texture->GetImageData(face), 1, 1, RGBA32, Plain(color));
    texture->UpdateImageDataDontTouchMipmaps();
    return texture;
}

void CreateDefaults() {
    constexpr ColorRGBA32 kGrey = {128, 128, 128, 128};
    auto& defaults = ShadeWork::defaultTextureIDs;
    defaults[kTexDim2D] = defaults[kTexDimAny] = CreatePlain(kGrey, 16)->GetTextureID();
    defaults[kTexDimCube] = CreateBuiltinCubemap(kGrey)->GetTextureID();
    defaults[kTexDim3D] = TextureID::None;
    if (gGraphicsCaps.hasTexture3D)
        defaults[kTexDim3D] = CreateBuiltinTexture3D(1, 1, 1, RGBA32, [=](uint8_t* pixel, int x, int y, int) {
                                  Plain(kGrey)(pixel, x, y);
                              })->GetTextureID();
}

/// Binds the texture to a built-in slot, and its size to the slot's "_TexelSize" vector.
void Show(int slot, Texture* texture) {
    int vector = -1;
    FindBuiltinVectorParam(std::string(GetBuiltinTexEnvParamName(slot)) + "_TexelSize", vector);
    GetGfxDevice().GetBuiltinParamValues().texEnvs[slot].AssignBuiltinTexture(texture, vector);
}
} // namespace

void InitBuiltinTextures() {
    if (s_White) return;
    CreateDefaults();
    Texture2D* black = CreatePlain({0, 0, 0, 0});
    Texture2D* grey = CreatePlain({127, 127, 127, 127});
    Texture2D* ramp = CreateTable(256, 2, RGBA32, [](uint8_t* pixel, int x, int) { memset(pixel, x, 4); });
    s_White = CreatePlain({255, 255, 255, 255});
    s_Black = black;
    s_Attenuation = CreateAttenuation();
    s_Halo = CreateHalo();

    Show(BuiltinTexture("white"), s_White);
    Show(BuiltinTexture("black"), black);
    Show(BuiltinTexture("red"), CreatePlain({255, 0, 0, 0}, 4, true));
    Show(BuiltinTexture("gray"), grey);
    Show(BuiltinTexture("grey"), grey);
    Show(BuiltinTexture("grayscaleRamp"), ramp);
    Show(BuiltinTexture("greyscaleRamp"), ramp);
    Show(BuiltinTexture("bump"), CreatePlain({127, 127, 255, 127}));
    for (int slot : {BuiltinTexture("lightmap"), BuiltinTexture("ulmar_Lightmap"), BuiltinTexture("ulmar_LightmapInd"),
                     BuiltinTexture("ulmar_LightmapThird")})
        Show(slot, black);
    if (gGraphicsCaps.hasTexture3D) Show(BuiltinTexture("_DitherMaskLOD"), CreateDitherMask());
    Show(BuiltinTexture("ulmar_RandomRotation16"), CreateRandomRotation());
}

Texture2D* GetWhiteTexture() { return s_White; }
Texture2D* GetBlackTexture() { return s_Black; }
Texture2D* GetAttenuationTexture() { return s_Attenuation; }
Texture2D* GetHaloTexture() { return s_Halo; }
