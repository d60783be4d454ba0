#include "Packer/DefaultResources/SpotCookie.h"
#include "Packer/DefaultResources/DefaultResources.h"
#include "Runtime/Textures/Texture2D.h"
#include <algorithm>
#include <cmath>

static constexpr int kSize = 128;
static constexpr float kPenumbra = 0.25f; // the part of the radius over which the light fades

// The outermost texels are 0 and there are no mip levels to blur them: clamping repeats them outside the cone.
static uint8_t GetCoverage(int x, int y) {
    constexpr float kCenter = (kSize - 1) / 2.f;
    const float radius = std::hypot(float(x) - kCenter, float(y) - kCenter) / kCenter;
    const float t = std::clamp((1 - radius) / kPenumbra, 0.f, 1.f);
    return uint8_t(t * t * (3 - 2 * t) * 255 + 0.5f);
}

void AddSpotCookie(DefaultResources& resources) {
    auto* cookie = CreateObjectAsleep<Texture2D>();
    cookie->SetName("Soft");
    cookie->InitTexture(kSize, kSize, Alpha8);
    cookie->SetWrapMode(kTexWrapClamp);
    cookie->SetAnisoLevel(0); // not even when the quality level forces it
    uint8_t* texel = cookie->GetImageData();
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x) *texel++ = GetCoverage(x, y);
    resources.Add(*cookie, "Soft.psd");
}
