#pragma once
#include "Runtime/Camera/Deferred/PrePassContext.h"

struct Vector4f;

struct PrePassLightingResults {
    RenderTexture* lightBuffer = nullptr;   // the caller releases both
    RenderTexture* mainShadowMap = nullptr; // the main light's shadows as seen on the screen
};

/// Adds up the camera's lights on screen, from "_CameraNormalsTexture" and "_CameraDepthTexture". In HDR the light
/// buffer holds the sum; else exp2 of minus the sum, so that eight bits reach beyond 1.
PrePassLightingResults RenderPrePassLighting(const PrePassContext& context, const Vector4f& shadowFade);
