#pragma once
#include "Runtime/GfxDevice/Programs/BuiltinShaderParamValues.h"

class GfxThreadableDevice;
struct TextureCombiners;

// What devices share for materials without programs.

/// Where the generated programs read a light: its colour, position, spot direction and attenuation, as the camera sees
/// them. Eight lights have a place.
void SetupFixedFunctionLight(BuiltinShaderParamValues& values, int index, const GfxVertexLight& light);

/// Binds a texture of the fragment stage, and for the first eight units also its matrix.
void SetFixedFunctionTextureStage(int unit, int samplerUnit, const TextureStageBinding& binding);

/// From OpenGL's depths of -1 to 1 to depths of 0 to 1.
void AdjustProjectionForZeroToOneDepth(Matrix4x4f& projection, bool isAdjusted, bool flipY);

/// In the form that generated and written programs read it: density for exp2, and scale and offset when it is linear.
Vector4f GetFogParamsForPrograms(const GfxFogParams& fog);

/// SetTextureCombiners, for the first stages: looks their textures and colours up, and hands them to the device.
void SetCombinersFromSheet(GfxThreadableDevice& device, TextureCombiners& combiners, int count,
                           const ShadeWork::PropertySheet& sheet);
