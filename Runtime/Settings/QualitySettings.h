#pragma once
#include "Runtime/Objects/Managers/GameManager.h"
#include <string>

/// One quality level: what may be spent on drawing a frame.
struct QualitySetting {
    static constexpr const char* kTypeName = "QualitySetting";
    std::string name = "Fastest";
    int pixelLightCount = 0;  // for each object, beyond the first
    int shadows = 0;          // 0 none, 1 hard ones, 2 soft ones too
    int shadowResolution = 0; // 0 low to 3 very high
    int shadowProjection = 1; // 0 close fit, 1 stable fit
    int shadowCascades = 1;   // 1, 2 or 4
    float shadowDistance = 15;
    int blendWeights = 1;        // bones of a vertex: 1, 2 or 4
    int textureQuality = 1;      // how many of the largest mip levels are left out
    int anisotropicTextures = 0; // 0 none, 1 those that ask for it, 2 all
    int antiAliasing = 0;        // samples: 0, 2, 4 or 8
    bool softParticles = false;
    bool softVegetation = false;
    int vSyncCount = 0;
    float lodBias = 0.3f;
    int maximumLODLevel = 0; // more detailed levels are not drawn
    int particleRaycastBudget = 4;

    void CheckConsistency();
    template <class Kind> void Transfer(Kind& transfer);
};

/// Textures and groups of detail levels keep for themselves what a quality level says of them. They install a function
/// each; those that are missing are passed over.
struct QualityListeners {
    void (*setAnisotropicFiltering)(int mode) = nullptr;
    void (*setTextureMipLimit)(int limit) = nullptr; // and load the textures again
    void (*setLevelOfDetail)(float bias, int maximumLevel) = nullptr;
};

/// The game's quality levels, and which of them is in force.
class QualitySettings : public GlobalGameManager {
    ENGINE_CLASS(QualitySettings, GlobalGameManager, 47)
public:
    const QualitySetting& GetCurrent() const { return m_Levels[size_t(m_CurrentQuality)]; }
    int GetCurrentQuality() const { return m_CurrentQuality; }
    const std::vector<QualitySetting>& GetLevels() const { return m_Levels; }
    float GetCurrentShadowDistance() const { return GetCurrent().shadowDistance; }

    static inline QualityListeners listeners;
    void ApplySettings(); // tells them about the current level

    void ResetToDefaults() override;
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;

private:
    void SetCurrentQuality(int level); // the nearest that there is

    int m_CurrentQuality = 0;
    std::vector<QualitySetting> m_Levels;
    int m_StrippedMaximumLODLevel = 0; // the game's meshes lack the levels below it
};
QualitySettings& GetQualitySettings();
bool IsQualitySettingsPresent();
