#pragma once
#include "Runtime/Camera/Deferred/PrePassContext.h"

struct Vector4f;

/// The caller releases both textures.
struct PrePassLightingResults {
    RenderTexture* lightBuffer = nullptr;
    RenderTexture* mainShadowMap = nullptr; // the main light's shadows as seen on the screen
};

/// Adds up the light on each pixel, from "_CameraNormalsTexture" and "_CameraDepthTexture". In HDR the light buffer
/// holds the sum, else exp2(-sum), so that eight bits reach beyond 1.
PrePassLightingResults RenderPrePassLighting(const PrePassContext& context, const Vector4f& shadowFade);
