#pragma once
#include "Runtime/GfxDevice/Programs/BuiltinShaderParamValues.h"

class GfxThreadableDevice;
struct TextureCombiners;

// Fixed-function materials are those of passes without programs: devices generate the programs, with this shared code.

/// Writes a light to the built-in values that generated programs read: its colour, and its position, spot direction and
/// attenuation in view space. The index is from 0 to 7.
void SetupFixedFunctionLight(BuiltinShaderParamValues& values, int index, const GfxVertexLight& light);

/// Binds a texture of the fragment stage, and for the first kMaxFixedFunctionStages units also its matrix.
void SetFixedFunctionTextureStage(int unit, int samplerUnit, const TextureStageBinding& binding);

/// Converts a projection for OpenGL's clip-space depth of -1 to 1 to a depth of 0 to 1, and may flip it vertically.
/// Does nothing if isAdjusted.
void AdjustProjectionForZeroToOneDepth(Matrix4x4f& projection, bool isAdjusted, bool flipY);

/// The fog parameters as programs read them: x and y are the densities that exp2 takes in the modes Exp2 and Exp, z and
/// w are scale and offset of the linear mode.
Vector4f GetFogParamsForPrograms(const GfxFogParams& fog);

/// Implements SetTextureCombiners for the first `count` stages: looks up their textures and colours in the property
/// sheet and passes them to SetTextureCombinersThreadable.
void SetCombinersFromSheet(GfxThreadableDevice& device, TextureCombiners& combiners, int count,
                           const ShadeWork::PropertySheet& sheet);
