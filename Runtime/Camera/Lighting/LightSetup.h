#pragma once
#include "Runtime/Camera/Lighting/LightSelection.h"

// Hands selected lights to the device and the shader keywords, before a pass is activated.

void SetupForwardBaseLights(const LightSelectionBuffer& buffer, const ForwardLightSelection& selection);
void SetupForwardAddLight(const Light& light, float fade);
/// The device's current view matrix takes the lights into view space.
void SetupFixedFunctionLights(LightSelectionBuffer::Lights lights);
