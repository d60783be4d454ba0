#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Lighting/LevelManagerOrDefault.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/SceneLightList.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Serialize/Load/BuiltinResourceTable.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/ShaderGlobals.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/Texture2D.h"
#include "Runtime/Transfer/Transfer.h"

static constinit StaticPropertyName s_LightTextureB0("_LightTextureB0");
static constinit StaticPropertyName s_HaloFalloff("_HaloFalloff");

template <class Kind> void RenderSettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Fog, "m_Fog", kBasicField);
    transfer.Align();
    transfer.Transfer(m_FogColor, "m_FogColor", kBasicField);
    transfer.Transfer(m_FogMode, "m_FogMode", kBasicField);
    transfer.Transfer(m_FogDensity, "m_FogDensity", kBasicField);
    transfer.Transfer(m_LinearFogStart, "m_LinearFogStart", kBasicField);
    transfer.Transfer(m_LinearFogEnd, "m_LinearFogEnd", kBasicField);
    transfer.Transfer(m_AmbientLight, "m_AmbientLight", kBasicField);
    transfer.Transfer(m_SkyboxMaterial, "m_SkyboxMaterial", kBasicField);
    transfer.Transfer(m_HaloStrength, "m_HaloStrength");
    transfer.Transfer(m_FlareStrength, "m_FlareStrength");
    transfer.Transfer(m_FlareFadeSpeed, "m_FlareFadeSpeed");
    transfer.Transfer(m_HaloTexture, "m_HaloTexture");
    transfer.Transfer(m_SpotCookie, "m_SpotCookie");
}
IMPLEMENT_TRANSFER(RenderSettings)

void RenderSettings::CheckConsistency() {
    Super::CheckConsistency();
    m_FogDensity = std::clamp(m_FogDensity, 0.f, 1.f);
    m_HaloStrength = std::clamp(m_HaloStrength, 0.f, 1.f);
    if (m_FogMode < kFogDisabled || m_FogMode >= kFogModeCount) m_FogMode = kFogExp2; // the device indexes by it
}

void RenderSettings::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (!HasGfxDevice()) return;
    ShadeWork::GetGlobalPropertySheet().SetTexture(s_LightTextureB0, GetAttenuationTexture());
    ApplyFog();
    ApplyHaloTexture();
    GetGfxDevice().DisableLights(0);
    if (!(mode & kAwakeFromFile)) RefreshLightHalosAndFlares();
}

void RenderSettings::RefreshLightHalosAndFlares() {
    GetSceneLightList().ForEach([](Light& light) { light.UpdateDerivedValues(); });
}

void RenderSettings::ApplyFog() const {
    constexpr float kStartWithoutFog = 10000, kEndWithoutFog = 20000; // for shaders that compute fog regardless
    auto splat = [](float value) { return Vector4f{value, value, value, value}; };
    SetGlobalFogMode(m_Fog ? FogMode(m_FogMode) : kFogDisabled);
    auto& vectors = GetGfxDevice().GetBuiltinParamValues().vectors;
    vectors[BuiltinVector("ulmar_FogStart")] = splat(m_Fog ? m_LinearFogStart : kStartWithoutFog);
    vectors[BuiltinVector("ulmar_FogEnd")] = splat(m_Fog ? m_LinearFogEnd : kEndWithoutFog);
    vectors[BuiltinVector("ulmar_FogDensity")] = splat(m_Fog ? m_FogDensity : 0);
    vectors[BuiltinVector("ulmar_FogColor")] = ToVector(GammaToActiveColorSpace(m_FogColor));
}

void RenderSettings::ApplyHaloTexture() const {
    Texture2D* texture = m_HaloTexture;
    ShadeWork::GetGlobalPropertySheet().SetTexture(s_HaloFalloff, texture ? texture : GetHaloTexture());
}

ColorRGBAf RenderSettings::GetAmbientLightInActiveColorSpace() const { return GammaToActiveColorSpace(m_AmbientLight); }

// Halved, because the passes that read it double their lighting.
void RenderSettings::SetupAmbient() const { GetGfxDevice().SetAmbient(GetAmbientLightInActiveColorSpace() * 0.5f); }

Material* RenderSettings::GetSkyboxMaterial() const { return m_SkyboxMaterial; }

Texture2D* RenderSettings::GetSpotCookie() const {
    Texture2D* cookie = m_SpotCookie;
    return cookie ? cookie : GetBuiltinResourceTable().GetResource<Texture2D>("Soft.psd");
}

float RenderSettings::CalcFogFactor(float distance) const {
    return m_Fog ? 1 - std::exp(-(m_FogDensity * m_FogDensity * distance * distance)) : 0;
}

RenderSettings& GetRenderSettings() { return GetLevelManagerOrDefault<RenderSettings>(ManagerSlot::RenderSettings); }
