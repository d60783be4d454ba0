#pragma once
#include "Runtime/GfxDevice/BuiltinShaderParamValues.h"

// What devices share for materials without programs.

/// Where the generated programs read a light: its colour, position, spot direction and attenuation, as the camera sees
/// them. Eight lights have a place.
void SetupFixedFunctionLight(BuiltinShaderParamValues& values, int index, const GfxVertexLight& light);

/// Binds a texture of the fragment stage, and for the first eight units also its matrix.
void SetFixedFunctionTextureStage(int unit, int samplerUnit, const TextureStageBinding& binding);

/// From OpenGL's depths of -1 to 1 to depths of 0 to 1.
void AdjustProjectionForZeroToOneDepth(Matrix4x4f& projection, bool isAdjusted, bool flipY);
