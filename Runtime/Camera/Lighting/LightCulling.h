#pragma once
#include "Runtime/Camera/Lighting/ActiveLights.h"

struct CameraShadowSetup;
struct SceneCullingParameters;

/// Turns the scene light list into one camera's active lights, in place of those that `out` held. Call it after the
/// renderers were culled: with occlusion culling it uses the result of their query.
void CullLights(const SceneCullingParameters& parameters, const CameraShadowSetup& setup, ActiveLights& out);
