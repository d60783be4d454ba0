#pragma once
#include "Runtime/Camera/Lighting/LightTypes.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include "Runtime/Math/BitField.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Math/Matrix4x4.h"
#include "Runtime/Objects/Behaviour.h"
#include "Runtime/Objects/PPtr.h"

class Flare;
class Texture;
struct GfxVertexLight;

struct ShadowSettings {
    static constexpr const char* kTypeName = "ShadowSettings";
    static constexpr int kResolutionOfQualityLevel = -1, kHighestResolution = 3;

    int type = kShadowNone;
    int resolution = kResolutionOfQualityLevel; // otherwise 0 (low) to 3 (very high)
    float strength = 1;                         // 0 no shadow, 1 no light in the shadow
    float bias = 0.05f;                         // moves casters away from the light, against shadow acne
    float softness = 4;                         // blur radius of screen-space shadows, in pixels
    float softnessFade = 1;                     // how far from the camera that blur lasts

    template <class Kind> void Transfer(Kind& transfer);
};

/// A light of the scene; it shines along its transform's z axis. While it is enabled and active it is in the scene
/// light list.
///
/// What the render loops need is derived when something changes, never per frame. They read only those values and never
/// the transform, so a light that a script destroys in the middle of a frame can still be drawn with.
class Light : public Behaviour {
    ENGINE_CLASS(Light, Behaviour, 108)
public:
    // As authored.
    LightType GetType() const { return LightType(m_Type); }
    const ColorRGBAf& GetColor() const { return m_Color; } // in gamma space
    void SetColor(const ColorRGBAf& color);
    float GetIntensity() const { return m_Intensity; }
    float GetRange() const { return m_Range; }
    float GetSpotAngle() const { return m_SpotAngle; } // the whole cone, in degrees
    Texture* GetCookie() const;
    float GetCookieSize() const { return m_CookieSize; }
    uint32_t GetCullingMask() const { return m_CullingMask.m_Bits; }
    LightRenderMode GetRenderMode() const { return LightRenderMode(m_RenderMode); }
    /// The mode in effect: a light that was never baked counts as realtime only.
    LightmappingMode GetLightmapMode() const;

    const ShadowSettings& GetShadows() const { return m_Shadows; }
    ShadowType GetShadowType() const { return ShadowType(m_Shadows.type); }
    bool CastsShadows() const { return m_Shadows.type != kShadowNone; }
    int GetShadowResolution() const; // 0 (low) to 3 (very high)

    // Derived.
    const ColorRGBAf& GetFinalColor() const { return m_FinalColor; } // in the active colour space, times the intensity
    float GetBrightness() const { return m_Brightness; } // the luminance of the authored colour, times the intensity
    /// Ranks directional lights. One with shadows counts more, as its absence would show more.
    float GetDirectionalImportance() const { return m_Brightness * (CastsShadows() ? 16 : 1); }
    Vector3f GetWorldPosition() const { return m_LightToWorldMatrix.GetPosition(); }
    Vector3f GetForward() const { return m_LightToWorldMatrix.GetAxis(2); }
    const Matrix4x4f& GetLightToWorldMatrix() const { return m_LightToWorldMatrix; } // neither has a scale
    const Matrix4x4f& GetWorldToLightMatrix() const { return m_WorldToLightMatrix; }
    float GetCotanHalfSpotAngle() const { return m_CotanHalfSpotAngle; }
    float GetInvCosHalfSpotAngle() const { return m_InvCosHalfSpotAngle; }
    bool IsValidForRendering() const; // whether its volume is not degenerate
    float AttenuationAtSquaredDistance(float squaredDistance) const;
    // A spot light as a camera whose far plane is at the light's range.
    Matrix4x4f GetSpotViewMatrix() const;
    Matrix4x4f GetSpotProjectionMatrix(float near) const;

    // Setting up a pass.
    void SetLightKeyword() const;
    void SetLightColorAndCookie(float multiplier) const;
    /// The matrix into the coordinates of the light's texture. Leaves `out` alone for a light without one.
    void ComputeObjectToLightMatrix(const Matrix4x4f& objectToLight, Matrix4x4f& out) const;
    void FillVertexLightData(GfxVertexLight& out) const;
    void SetupVertexLight(int index, float multiplier) const;

    void UpdateDerivedValues();
    void TransformChanged(int changes);
    void LayersChanged();

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

protected:
    void JoinManager() override;
    void LeaveManager() override;

private:
    friend class SceneLightList;
    void RefreshTransformCache();
    void ChooseLightTexture();
    void CheckCookie();
    void UpdateHalo();
    void DeleteHalo();
    void UpdateFlare();
    void DeleteFlare();

    int m_Type = kLightPoint;
    ColorRGBAf m_Color = {1, 1, 1, 1};
    float m_Intensity = 1;
    float m_Range = 10;
    float m_SpotAngle = 30;
    float m_CookieSize = 10; // of a directional light's cookie, in world units
    ShadowSettings m_Shadows;
    PPtr<Texture> m_Cookie{InstanceID()};
    bool m_DrawHalo = false;
    bool m_ActuallyLightmapped = false;
    PPtr<Flare> m_Flare{InstanceID()};
    int m_RenderMode = kRenderModeAuto;
    BitField m_CullingMask = {~0u};
    int m_Lightmapping = kLightmappingAuto;

    Matrix4x4f m_LightToWorldMatrix, m_WorldToLightMatrix;
    ColorRGBAf m_FinalColor = {1, 1, 1, 1};
    float m_Brightness = 1;
    float m_CotanHalfSpotAngle = 3.7320508f, m_InvCosHalfSpotAngle = 1.0352762f; // for a spot angle of 30 degrees
    PPtr<Texture> m_LightTexture{InstanceID()}; // "_LightTexture0": the cookie, or what stands in for it
    ShaderKeyword::Index m_LightKeyword = ShaderKeyword::kDirectional;
    MemberList<Light>::Node m_SceneListNode{this};
    InstanceID m_HaloManager = 0; // ID of the manager that gave the halo's handle; 0 without a halo
    int m_HaloHandle = 0;
    int m_FlareHandle = -1;
};

/// Shaders double what pixel lights give. Vertex lights and spherical harmonics are doubled beforehand, to match.
constexpr float kVertexLightScale = 2;

/// q of the falloff 1 / (1 + q d²), which is down to 1/26 at the light's range.
inline float LightQuadraticAttenuation(float range) { return 25 / (range * range); }

inline float Light::AttenuationAtSquaredDistance(float squaredDistance) const {
    return 1 / (1 + LightQuadraticAttenuation(m_Range) * squaredDistance);
}
