#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Effects/Flare.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include "Runtime/Camera/Lighting/SceneLightList.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/Properties/StaticPropertyName.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Settings/ActiveColorSpace.h"
#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Textures/BuiltinTextures.h"
#include "Runtime/Textures/Cubemap.h"
#include "Runtime/Transfer/Transfer.h"
#include <numbers>

static constinit StaticPropertyName s_LightTexture0("_LightTexture0");

template <class Kind> void ShadowSettings::Transfer(Kind& transfer) {
    transfer.Transfer(type, "m_Type");
    transfer.Transfer(resolution, "m_Resolution");
    transfer.Transfer(strength, "m_Strength");
    transfer.Transfer(bias, "m_Bias");
    transfer.Transfer(softness, "m_Softness");
    transfer.Transfer(softnessFade, "m_SoftnessFade");
}

template <class Kind> void Light::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(3);
    transfer.Transfer(m_Type, "m_Type", kBasicField);
    transfer.Transfer(m_Color, "m_Color", kBasicField);
    transfer.Transfer(m_Intensity, "m_Intensity");
    transfer.Transfer(m_Range, "m_Range", kBasicField);
    transfer.Transfer(m_SpotAngle, "m_SpotAngle", kBasicField);
    transfer.Transfer(m_CookieSize, "m_CookieSize");
    transfer.Transfer(m_Shadows, "m_Shadows");
    transfer.Transfer(m_Cookie, "m_Cookie");
    transfer.Transfer(m_DrawHalo, "m_DrawHalo", kBasicField);
    transfer.Transfer(m_ActuallyLightmapped, "m_ActuallyLightmapped", kNotAnimated);
    transfer.Align();
    transfer.Transfer(m_Flare, "m_Flare");
    transfer.Transfer(m_RenderMode, "m_RenderMode");
    transfer.Transfer(m_CullingMask, "m_CullingMask");
    transfer.Transfer(m_Lightmapping, "m_Lightmapping");
}
IMPLEMENT_TRANSFER(Light)

// ---- life

void Light::CheckConsistency() {
    Super::CheckConsistency();
    m_Range = std::max(m_Range, 0.f);
    m_SpotAngle = std::clamp(m_SpotAngle, 1.f, 179.f);
    m_CookieSize = std::max(m_CookieSize, 0.f);
    m_Shadows.bias = std::clamp(m_Shadows.bias, 0.f, 10.f);
    m_Shadows.softness = std::clamp(m_Shadows.softness, 1.f, 8.f);
    m_Shadows.softnessFade = std::clamp(m_Shadows.softnessFade, 0.1f, 5.f);
}

// Not a part of CheckConsistency, which may run on the loading thread before the cookie is read.
void Light::CheckCookie() {
    Texture* cookie = m_Cookie;
    if (!cookie) return;
    const bool isCubemap = DynamicCast<Cubemap>(cookie);
    if (isCubemap != (m_Type == kLightPoint))
        m_Cookie = nullptr;
    else if (m_Type == kLightSpot && cookie->GetDataWidth() != cookie->GetDataHeight()) {
        ReportErrorAbout(GetInstanceID(), "Spotlight cookies must be square (width and height must be equal)");
        m_Cookie = nullptr;
    }
}

void Light::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    if (IsActiveAndEnabled()) RefreshTransformCache();
    CheckCookie();
    UpdateDerivedValues();
}

void Light::JoinManager() {
    RefreshTransformCache();
    GetSceneLightList().Add(*this);
    UpdateHalo();
    UpdateFlare();
}

void Light::LeaveManager() {
    m_SceneListNode.Leave();
    DeleteHalo();
    DeleteFlare();
}

void Light::TransformChanged(int) {
    if (!IsActiveAndEnabled()) return;
    RefreshTransformCache();
    UpdateDerivedValues();
}

void Light::LayersChanged() {
    if (!IsActiveAndEnabled()) return;
    UpdateHalo();
    UpdateFlare();
}

// ---- values

void Light::SetColor(const ColorRGBAf& color) {
    m_Color = color;
    UpdateDerivedValues();
}

Texture* Light::GetCookie() const { return m_Cookie; }

LightmappingMode Light::GetLightmapMode() const {
    if (m_Type == kLightArea) return kLightmappingBakedOnly;
    return m_ActuallyLightmapped ? LightmappingMode(m_Lightmapping) : kLightmappingRealtimeOnly;
}

int Light::GetShadowResolution() const {
    const bool isOwn = m_Shadows.resolution != ShadowSettings::kResolutionOfQualityLevel;
    const int resolution = isOwn ? m_Shadows.resolution : GetQualitySettings().GetCurrent().shadowResolution;
    return std::clamp(resolution, 0, ShadowSettings::kHighestResolution);
}

bool Light::IsValidForRendering() const {
    if (m_Type == kLightPoint) return m_Range >= 1e-8f;
    if (m_Type == kLightSpot) return m_Range >= 0.001f && m_SpotAngle >= 0.001f;
    return true;
}

void Light::RefreshTransformCache() {
    const Transform& transform = *GetGameObject()->GetTransform();
    m_LightToWorldMatrix = transform.GetWorldRotationTranslationMatrix();
    m_WorldToLightMatrix = transform.GetInverseWorldRotationTranslationMatrix();
}

void Light::ChooseLightTexture() {
    Texture* cookie = m_Cookie;
    switch (m_Type) {
    case kLightDirectional:
        m_LightTexture = cookie;
        m_LightKeyword = cookie ? ShaderKeyword::kDirectionalCookie : ShaderKeyword::kDirectional;
        break;
    case kLightPoint:
        m_LightTexture = cookie ? cookie : GetAttenuationTexture();
        m_LightKeyword = cookie ? ShaderKeyword::kPointCookie : ShaderKeyword::kPoint;
        break;
    case kLightSpot:
        m_LightTexture = cookie ? cookie : GetRenderSettings().GetSpotCookie();
        m_LightKeyword = ShaderKeyword::kSpot;
        break;
    }
}

void Light::UpdateDerivedValues() {
    ChooseLightTexture();
    m_FinalColor = GammaToActiveColorSpace(m_Color) * m_Intensity;
    m_Brightness = m_Intensity * (0.3f * m_Color.r + 0.59f * m_Color.g + 0.11f * m_Color.b);
    const float halfAngle = m_SpotAngle * 0.5f / 360 * 2 * std::numbers::pi_v<float>;
    m_CotanHalfSpotAngle = std::cos(halfAngle) / std::sin(halfAngle);
    m_InvCosHalfSpotAngle = 1 / std::cos(halfAngle);
    UpdateHalo();
    UpdateFlare();
}

Matrix4x4f Light::GetSpotViewMatrix() const {
    Matrix4x4f flipZ;
    flipZ.SetScale({1, 1, -1});
    return flipZ * m_WorldToLightMatrix;
}

Matrix4x4f Light::GetSpotProjectionMatrix(float near) const {
    Matrix4x4f projection;
    projection.SetPerspectiveCotan(m_CotanHalfSpotAngle, near, m_Range);
    return projection;
}

// ---- setting up a pass

void Light::SetLightKeyword() const {
    for (int index = ShaderKeyword::kSpot; index <= ShaderKeyword::kPointCookie; ++index)
        gShaderKeywords.Set(ShaderKeyword::Index(index), index == m_LightKeyword);
}

void Light::SetLightColorAndCookie(float multiplier) const {
    GetGfxDevice().GetBuiltinParamValues().vectors[BuiltinVector("_LightColor0")] = ToVector(m_FinalColor * multiplier);
    if (Texture* texture = m_LightTexture) ShadeWork::GetGlobalPropertySheet().SetTexture(s_LightTexture0, texture);
}

void Light::ComputeObjectToLightMatrix(const Matrix4x4f& objectToLight, Matrix4x4f& out) const {
    if (m_LightKeyword == ShaderKeyword::kDirectional) return;
    Matrix4x4f toTexture;
    if (m_LightKeyword == ShaderKeyword::kDirectionalCookie) {
        toTexture.SetTranslate({0.5f, 0.5f, 0});
        toTexture.Scale({1 / m_CookieSize, 1 / m_CookieSize, 0});
    } else {
        if (m_LightKeyword == ShaderKeyword::kSpot) { // w is the width of the cone at that depth
            toTexture.Get(3, 2) = 2 / m_CotanHalfSpotAngle;
            toTexture.Get(3, 3) = 0;
        }
        toTexture.Scale(Vector3f{1, 1, 1} / m_Range);
    }
    out = toTexture * objectToLight;
}

void Light::FillVertexLightData(GfxVertexLight& out) const {
    out.color = m_FinalColor;
    out.range = m_Range;
    if (m_Type < kLightSpot || m_Type > kLightArea) ReportErrorAbout(GetInstanceID(), "Unsupported light type");
    if (m_Type != kLightSpot && m_Type != kLightDirectional && m_Type != kLightPoint) return;
    const bool isDirectional = m_Type == kLightDirectional, isSpot = m_Type == kLightSpot;
    out.type = VertexLightType(m_Type);
    out.position = isDirectional ? GetForward() : GetWorldPosition();
    out.spotDirection = isSpot ? GetForward() : Vector3f{1, 0, 0};
    out.spotAngle = isSpot ? m_SpotAngle : -1;
    out.quadraticAttenuation = isDirectional ? 0 : LightQuadraticAttenuation(m_Range);
}

void Light::SetupVertexLight(int index, float multiplier) const {
    GfxVertexLight light;
    FillVertexLightData(light);
    light.color = light.color * ColorRGBAf{multiplier, multiplier, multiplier, 1};
    GetGfxDevice().SetLight(index, light);
}
