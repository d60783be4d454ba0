#pragma once
#include "Runtime/Camera/Lighting/LightTypes.h"

bool DeviceSupportsShadows();
bool SoftShadowsEnabled();   // both the device and the quality level must allow them
bool UsesStableFitShadows(); // the quality level trades resolution for shadow edges that don't crawl

/// Chooses the shader variants that write or read this kind of shadow map, until the next call or the clearing.
/// screenSpace: for the receivers of a directional light.
void SelectShadowKeywords(LightType lightType, ShadowType shadowType, bool screenSpace, bool softAllowed);
void ClearShadowKeywords();
