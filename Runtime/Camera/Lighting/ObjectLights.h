#pragma once
#include "Runtime/Camera/Lighting/ActiveLights.h"

class Light;
struct CullResults;
struct TransformInfo;

/// Lists for each visible node the active lights that reach it, in the order of the active lights: fills
/// objectLightIndices and objectLightOffsets. The nodes hold their transforms and the lights are culled already.
void CollectObjectLights(CullResults& results);

/// Fills shadowedLights, and the shadowedLightSlot of the active lights.
void CollectShadowedLights(CullResults& results);

/// Tests the object's own box, which fits it more tightly than its world box does, against a spot light's frustum.
bool IsLocalBoxInCone(const TransformInfo& object, const Light& spot, float near);
