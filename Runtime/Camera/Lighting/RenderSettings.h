#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"
#include "Runtime/Math/Color.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Objects/PPtr.h"

class Material;
class Texture2D;

/// What holds for all of a level's rendering: fog, ambient light, the sky, halos and flares. Waking it hands its fog
/// and textures to the shaders. Colours are authored in gamma space.
class RenderSettings : public LevelGameManager {
    ENGINE_CLASS(RenderSettings, LevelGameManager, 104)
public:
    ColorRGBAf GetAmbientLightInActiveColorSpace() const;
    void SetupAmbient() const; // for fixed-function lighting

    Material* GetSkyboxMaterial() const;
    Texture2D* GetSpotCookie() const; // for spot lights without one of their own; null when there is none at all
    float CalcFogFactor(float distance) const; // 0 clear to 1 hidden; exponential squared, whatever the fog's mode

    float GetHaloStrength() const { return m_HaloStrength; }
    float GetFlareStrength() const { return m_FlareStrength; }
    float GetFlareFadeSpeed() const { return m_FlareFadeSpeed; }
    static void RefreshLightHalosAndFlares(); // lights copy these settings, and may outlive the level

    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    void ApplyFog() const;
    void ApplyHaloTexture() const;

    bool m_Fog = false;
    ColorRGBAf m_FogColor = {0.5f, 0.5f, 0.5f, 1};
    int m_FogMode = kFogExp2;
    float m_FogDensity = 0.01f;
    float m_LinearFogStart = 0, m_LinearFogEnd = 300;
    ColorRGBAf m_AmbientLight = {0.2f, 0.2f, 0.2f, 1};
    PPtr<Material> m_SkyboxMaterial{InstanceID()};
    float m_HaloStrength = 0.5f;
    float m_FlareStrength = 1;
    float m_FlareFadeSpeed = 3;
    PPtr<Texture2D> m_HaloTexture{InstanceID()};
    PPtr<Texture2D> m_SpotCookie{InstanceID()};
};

/// The current level's settings. Before any level has brought some, default ones are made.
RenderSettings& GetRenderSettings();
