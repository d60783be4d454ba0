/*
 * Adds lights to transforms and returns the component for further changes. The three public
 * functions differ in the stored fields that choose the type and its extent. One helper creates
 * the component from these, then sets what all three share.
 */
#include "Samples/Workshop/Lights.h"
#include "Runtime/Camera/Lighting/LightTypes.h"

static PackedObject AddLight(const Ref<Transform>& to, const Color& color, float intensity, const StoredFields& kind) {
    const PackedObject light = AddComponent(to, "Light", kind);
    // Soft shadows and the important render mode come from here, so a new kind of light gets them
    // too.
    SetFields(light, {{"m_Color", color},
                      {"m_Intensity", intensity},
                      {"m_Shadows.m_Type", kShadowSoft},
                      {"m_RenderMode", kRenderModeImportant}});
    return light;
}

PackedObject AddSunlight(const Ref<Transform>& to, const Color& color, float intensity) {
    return AddLight(to, color, intensity, {{"m_Type", kLightDirectional}});
}

PackedObject AddPointLight(const Ref<Transform>& to, const Color& color, float intensity, float range) {
    return AddLight(to, color, intensity, {{"m_Type", kLightPoint}, {"m_Range", range}});
}

PackedObject AddSpotLight(const Ref<Transform>& to, const Color& color, float intensity, float range, float coneAngle) {
    return AddLight(to, color, intensity, {{"m_Type", kLightSpot}, {"m_Range", range}, {"m_SpotAngle", coneAngle}});
}
