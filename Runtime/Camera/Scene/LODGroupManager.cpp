#include "Runtime/Camera/Scene/LODGroupManager.h"
#include "Runtime/Camera/Scene/SceneCullingParameters.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/Properties/ShaderKeywords.h"
#include <numbers>

static LODGroupManager* s_Manager;
static constinit StaticShaderKeyword s_LODFade("ENABLE_LOD_FADE");

LODGroupManager& GetLODGroupManager() { return *s_Manager; }
void CreateLODGroupManager() { s_Manager = new LODGroupManager; }
void DestroyLODGroupManager() { delete std::exchange(s_Manager, nullptr); }

int LODGroupManager::AddGroup() {
    m_Groups.emplace_back();
    return int(m_Groups.size()) - 1;
}

void LODGroupManager::SetQuality(float lodBias, int maximumLODLevel) {
    m_LODBias = lodBias;
    m_MaximumLODLevel = std::clamp(maximumLODLevel, 0, kMaxLODLevels);
}

static void SelectLevel(const LODGroupData& group, float scaledDistance, int firstLevel, uint8_t& mask, float& fade) {
    for (int level = firstLevel; level < std::min(group.lodCount, kMaxLODLevels); ++level) {
        const float untilSwitch = group.lodDistances[level] - scaledDistance;
        if (!(untilSwitch > 0)) continue;
        const bool isFading = untilSwitch < group.fadeLength; // both levels show before a switch
        mask = uint8_t((isFading ? 3 : 1) << level);
        fade = isFading ? untilSwitch / group.fadeLength : 1;
        return;
    }
}

void LODGroupManager::SelectLODs(const SceneCullingParameters& parameters, std::span<uint8_t> masks,
                                 std::span<float> fades) const {
    const float halfAngle = parameters.fieldOfView / 2 * (std::numbers::pi_v<float> / 180);
    const float scale = 2 * (parameters.isOrthographic ? parameters.orthographicSize : std::tan(halfAngle)) / m_LODBias;
    std::ranges::fill(masks, 0);
    std::ranges::fill(fades, 0.f);
    for (size_t i = 1; i < m_Groups.size(); ++i) {
        const LODGroupData& group = m_Groups[i];
        if (group.forcedLODMask) {
            masks[i] = uint8_t(group.forcedLODMask);
            fades[i] = 1;
        } else if (parameters.isOrthographic)
            SelectLevel(group, scale, m_MaximumLODLevel, masks[i], fades[i]);
        else {
            const float sqrDistance = scale * scale * SqrMagnitude(group.referencePoint - parameters.lodCameraPosition);
            if (sqrDistance <= group.sqrCullDistance)
                SelectLevel(group, std::sqrt(sqrDistance), m_MaximumLODLevel, masks[i], fades[i]);
        }
    }
}

void SetLODFadeKeyword(GfxDevice& device, float fade, float inverseScale) {
    constexpr float kNoFade = 0.999f;
    device.SetInverseScale(inverseScale);
    device.GetBuiltinParamValues().scale = {0, 0, fade, inverseScale};
    gShaderKeywords.Set(s_LODFade, fade != kNoFade);
}
