#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"

/// Sets materials up on any device: real or a client, and also while a display list is recorded.
namespace GraphicsHelper {
/// Binds the programs of a pass with their current values. Stages without a program are null.
void SetShaders(GfxDevice& device, CompiledPassProgram* const programs[kShaderStageCount],
                const ShadeWork::PropertySheet* sheet);

// Each value is a literal or refers to a property. A display list records the reference, and looks it up when it plays.
void SetBlendState(GfxDevice& device, const DeviceBlendState* state, const FloatPropertyRef& alphaRef,
                   const ShadeWork::PropertySheet& sheet);
void SetMaterial(GfxDevice& device, const VectorPropertyRef& ambient, const VectorPropertyRef& diffuse,
                 const VectorPropertyRef& specular, const VectorPropertyRef& emissive,
                 const FloatPropertyRef& shininess, const ShadeWork::PropertySheet& sheet);
void SetColor(GfxDevice& device, const VectorPropertyRef& color, const ShadeWork::PropertySheet& sheet);
void EnableFog(GfxDevice& device, FogMode mode, const FloatPropertyRef& start, const FloatPropertyRef& end,
               const FloatPropertyRef& density, const VectorPropertyRef& color, const ShadeWork::PropertySheet& sheet);
} // namespace GraphicsHelper
