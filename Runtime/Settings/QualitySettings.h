#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Settings/QualityChoices.h"
#include <string>

/// One quality level, which limits the cost of drawing a frame.
struct QualitySetting {
    static constexpr const char* kTypeName = "QualitySetting";
    std::string name = "Fastest";
    int pixelLightCount = 0;   // lights drawn per pixel on each object, besides the main light
    int shadows = kShadowNone; // the best ShadowType that lights may use
    int shadowResolution = kLowShadowResolution;
    int shadowProjection = kShadowStableFit;
    int shadowCascades = 1; // 1, 2 or 4
    float shadowDistance = 15;
    int blendWeights = 1;   // bones that may move a vertex: 1, 2 or 4
    int textureQuality = 1; // number of largest mip levels that are not loaded
    int anisotropicTextures = kAnisoDisabled;
    int antiAliasing = 0; // samples: 0, 2, 4 or 8
    bool softParticles = false;
    bool softVegetation = false;
    int vSyncCount = 0;
    float lodBias = 0.3f;
    int maximumLODLevel = 0; // the most detailed level that may be drawn; 0 is the finest
    int particleRaycastBudget = 4;

    void CheckConsistency();
    template <class Kind> void Transfer(Kind& transfer);
};

/// Functions of areas above the settings that keep a copy of the current level's values. Null ones are skipped.
struct QualityListeners {
    void (*setAnisotropicFiltering)(int mode) = nullptr;
    void (*setTextureMipLimit)(int limit) = nullptr; // reloads the textures
    void (*setLevelOfDetail)(float bias, int maximumLevel) = nullptr;
};

/// The game's quality levels, and which of them is current.
class QualitySettings : public GlobalGameManager {
    ENGINE_CLASS(QualitySettings, GlobalGameManager, 47)
public:
    const QualitySetting& GetCurrent() const { return m_Levels[size_t(m_CurrentQuality)]; }
    int GetCurrentQuality() const { return m_CurrentQuality; }
    const std::vector<QualitySetting>& GetLevels() const { return m_Levels; }
    float GetCurrentShadowDistance() const { return GetCurrent().shadowDistance; }

    static inline QualityListeners listeners;
    void ApplySettings(); // passes the current level to the listeners

    void ResetToDefaults() override;
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    void SetCurrentQuality(int level); // clamps the level

    int m_CurrentQuality = 0;
    std::vector<QualitySetting> m_Levels;
    int m_StrippedMaximumLODLevel = 0; // the build removed the meshes of more detailed levels
};
QualitySettings& GetQualitySettings();
bool IsQualitySettingsPresent();
