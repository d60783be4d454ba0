#include "Runtime/Settings/QualitySettings.h"
#include "Runtime/Settings/PlayerPrefs.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <bit>

template <class Kind> void QualitySetting::Transfer(Kind& transfer) {
    transfer.Transfer(name, "name", kBasicField);
    transfer.Transfer(pixelLightCount, "pixelLightCount", kBasicField);
    transfer.Transfer(shadows, "shadows", kBasicField);
    transfer.Transfer(shadowResolution, "shadowResolution", kBasicField);
    transfer.Transfer(shadowProjection, "shadowProjection", kBasicField);
    transfer.Transfer(shadowCascades, "shadowCascades", kBasicField);
    transfer.Transfer(shadowDistance, "shadowDistance", kBasicField);
    transfer.Transfer(blendWeights, "blendWeights", kBasicField);
    transfer.Transfer(textureQuality, "textureQuality", kBasicField);
    transfer.Transfer(anisotropicTextures, "anisotropicTextures", kBasicField);
    transfer.Transfer(antiAliasing, "antiAliasing", kBasicField);
    transfer.Transfer(softParticles, "softParticles", kBasicField);
    transfer.Transfer(softVegetation, "softVegetation", kBasicField | kHiddenField);
    transfer.Align();
    transfer.Transfer(vSyncCount, "vSyncCount", kBasicField);
    transfer.Transfer(lodBias, "lodBias", kBasicField);
    transfer.Transfer(maximumLODLevel, "maximumLODLevel", kBasicField);
    transfer.Transfer(particleRaycastBudget, "particleRaycastBudget", kBasicField);
    transfer.Align();
}

template <class Kind> void QualitySettings::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_CurrentQuality, "m_CurrentQuality", kBasicField);
    transfer.Transfer(m_Levels, "m_QualitySettings", kBasicField);
    transfer.Transfer(m_StrippedMaximumLODLevel, "m_StrippedMaximumLODLevel");
}
IMPLEMENT_TRANSFER(QualitySettings)

QualitySettings& GetQualitySettings() { return *GetManagerInSlot<QualitySettings>(ManagerSlot::QualitySettings); }
bool IsQualitySettingsPresent() { return GetManagerInSlot(ManagerSlot::QualitySettings); }

static std::vector<QualitySetting> MakeDefaultLevels() {
    return {
        {.name = "Fastest"},
        {.name = "Fast",
         .shadowDistance = 20,
         .blendWeights = 2,
         .textureQuality = 0,
         .lodBias = 0.4f,
         .particleRaycastBudget = 16},
        {.name = "Simple",
         .pixelLightCount = 1,
         .shadows = kShadowHard,
         .shadowDistance = 20,
         .blendWeights = 2,
         .textureQuality = 0,
         .anisotropicTextures = kAnisoAsSet,
         .lodBias = 0.7f,
         .particleRaycastBudget = 64},
        {.name = "Good",
         .pixelLightCount = 2,
         .shadows = kShadowSoft,
         .shadowResolution = kMediumShadowResolution,
         .shadowCascades = 2,
         .shadowDistance = 40,
         .blendWeights = 2,
         .textureQuality = 0,
         .anisotropicTextures = kAnisoAsSet,
         .softVegetation = true,
         .vSyncCount = 1,
         .lodBias = 1,
         .particleRaycastBudget = 256},
        {.name = "Beautiful",
         .pixelLightCount = 3,
         .shadows = kShadowSoft,
         .shadowResolution = kHighShadowResolution,
         .shadowCascades = 2,
         .shadowDistance = 70,
         .blendWeights = 4,
         .textureQuality = 0,
         .anisotropicTextures = kAnisoForced,
         .antiAliasing = 2,
         .softParticles = true,
         .softVegetation = true,
         .vSyncCount = 1,
         .lodBias = 1.5f,
         .particleRaycastBudget = 1024},
        {.name = "Fantastic",
         .pixelLightCount = 4,
         .shadows = kShadowSoft,
         .shadowResolution = kHighShadowResolution,
         .shadowCascades = 4,
         .shadowDistance = 150,
         .blendWeights = 4,
         .textureQuality = 0,
         .anisotropicTextures = kAnisoForced,
         .antiAliasing = 2,
         .softParticles = true,
         .softVegetation = true,
         .vSyncCount = 1,
         .lodBias = 2,
         .particleRaycastBudget = 4096},
    };
}

void QualitySettings::ResetToDefaults() {
    Super::ResetToDefaults();
    constexpr int kGood = 3;
    m_Levels = MakeDefaultLevels();
    m_CurrentQuality = kGood;
}

/// Rounds down to a power of two within the limits, which are powers of two themselves.
static int ClampToPowerOfTwo(int value, int low, int high) {
    return int(std::bit_floor(unsigned(std::clamp(value, low, high))));
}

void QualitySetting::CheckConsistency() {
    pixelLightCount = std::max(pixelLightCount, 0);
    shadows = std::clamp<int>(shadows, kShadowNone, kShadowSoft);
    shadowResolution = std::clamp<int>(shadowResolution, kLowShadowResolution, kVeryHighShadowResolution);
    shadowProjection = std::clamp<int>(shadowProjection, kShadowCloseFit, kShadowStableFit);
    shadowCascades = ClampToPowerOfTwo(shadowCascades, 1, 4);
    shadowDistance = std::max(0.f, shadowDistance);
    blendWeights = ClampToPowerOfTwo(blendWeights, 1, 4);
    textureQuality = std::clamp(textureQuality, 0, 10);
    anisotropicTextures = std::clamp<int>(anisotropicTextures, kAnisoDisabled, kAnisoForced);
    antiAliasing = antiAliasing < 2 ? 0 : ClampToPowerOfTwo(antiAliasing, 2, 8);
    vSyncCount = std::clamp(vSyncCount, 0, 2);
    lodBias = std::max(0.f, lodBias);
    maximumLODLevel = std::clamp(maximumLODLevel, 0, 7);
}

void QualitySettings::CheckConsistency() {
    Super::CheckConsistency();
    if (m_Levels.empty()) m_Levels = MakeDefaultLevels();
    for (QualitySetting& level : m_Levels) level.CheckConsistency();
    SetCurrentQuality(m_CurrentQuality);
}

void QualitySettings::SetCurrentQuality(int level) {
    m_CurrentQuality = std::clamp(level, 0, int(m_Levels.size()) - 1);
}

void QualitySettings::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    SetCurrentQuality(PlayerPrefs::GetInt("UlmarGraphicsQuality", m_CurrentQuality)); // the player's own choice
    ApplySettings();
}

void QualitySettings::ApplySettings() {
    const QualitySetting& level = GetCurrent();
    if (listeners.setAnisotropicFiltering) listeners.setAnisotropicFiltering(level.anisotropicTextures);
    if (listeners.setTextureMipLimit) listeners.setTextureMipLimit(level.textureQuality);
    if (listeners.setLevelOfDetail)
        listeners.setLevelOfDetail(level.lodBias, std::max(level.maximumLODLevel, m_StrippedMaximumLODLevel));
}
