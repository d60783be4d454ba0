// A light's halo and lens flare.
#include "Runtime/Camera/Effects/Flare.h"
#include "Runtime/Camera/Effects/FlareManager.h"
#include "Runtime/Camera/Effects/HaloManager.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Lighting/RenderSettings.h"
#include <utility>

constexpr uint32_t kLayersWithoutFlares = 1 << 1 | 1 << 2; // "TransparentFX" and "Ignore Raycast"

static uint32_t GetLayerMask(const Light& light) { return 1u << (light.GetGameObject()->GetLayer() & 31); }

void Light::UpdateHalo() {
    HaloManager* manager = GetHaloManager();
    if (!manager || !m_DrawHalo || !IsActiveAndEnabled()) return DeleteHalo();
    if (m_HaloManager != manager->GetInstanceID()) { // it has no halo yet, or had one in an earlier level
        m_HaloManager = manager->GetInstanceID();
        m_HaloHandle = manager->AddHalo();
    }
    const float strength = GetRenderSettings().GetHaloStrength();
    manager->UpdateHalo(m_HaloHandle, ColorRGBA32::FromColorRGBAf(m_Color * (strength * m_Intensity * m_Color.a)),
                        GetLayerMask(*this), GetWorldPosition(), strength * m_Range);
}

void Light::DeleteHalo() {
    HaloManager* manager = GetHaloManager();
    if (manager && manager->GetInstanceID() == m_HaloManager) manager->DeleteHalo(m_HaloHandle);
    m_HaloManager = 0;
}

void Light::UpdateFlare() {
    if (!IsActiveAndEnabled() || !m_Flare) return DeleteFlare();
    if (m_FlareHandle == FlareManager::kNoFlare) m_FlareHandle = GetFlareManager().AddFlare();
    const bool isDirectional = m_Type == kLightDirectional;
    GetFlareManager().UpdateFlare(m_FlareHandle, {.color = m_FinalColor,
                                                  .position = isDirectional ? GetForward() : GetWorldPosition(),
                                                  .flare = m_Flare,
                                                  .layers = GetLayerMask(*this),
                                                  .ignoreLayers = kLayersWithoutFlares,
                                                  .brightness = GetRenderSettings().GetFlareStrength(),
                                                  .fadeSpeed = GetRenderSettings().GetFlareFadeSpeed(),
                                                  .directional = isDirectional});
}

void Light::DeleteFlare() {
    if (m_FlareHandle != FlareManager::kNoFlare)
        GetFlareManager().DeleteFlare(std::exchange(m_FlareHandle, FlareManager::kNoFlare));
}
