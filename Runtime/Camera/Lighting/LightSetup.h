#pragma once
#include "Runtime/Camera/Lighting/LightSelection.h"

// Hands selected lights to the device and the shader keywords, before a pass is activated.

void SetupForwardBaseLights(const LightSelectionBuffer& buffer, const ForwardLightSelection& selection);
void SetupForwardAddLight(const Light& light, float fade);
/// They are taken into view space by the view matrix that is set now.
void SetupFixedFunctionLights(LightSelectionBuffer::Lights lights);
