#pragma once
#include "Runtime/Camera/Deferred/PrePassContext.h"

struct ActiveLight;

/// Renders a light's shadows and selects the keywords and values that read them: a spot or point light's shadow map, or
/// a directional light's shadows as seen on the screen. The caller releases the texture, and restores its target and
/// matrices. Null, with the keywords cleared, when there are none.
RenderTexture* RenderPrePassShadows(const PrePassContext& context, const ActiveLight& light);
