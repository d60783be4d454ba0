#pragma once
#include "Samples/Workshop/Workshop.h"

// Lights that cast shadows. Each function returns the light, for SetFields. An intensity of 0.5 shows a surface in its
// own colour.

PackedObject AddSunlight(const Ref<Transform>& to, const Color& color, float intensity); // shines along z
PackedObject AddPointLight(const Ref<Transform>& to, const Color& color, float intensity, float range);
PackedObject AddSpotLight(const Ref<Transform>& to, const Color& color, float intensity, float range, float coneAngle);
