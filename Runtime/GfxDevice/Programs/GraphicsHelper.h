#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"

/// What materials do with a device, whether or not it runs on a thread of its own.
namespace GraphicsHelper {
/// Binds the programs of a pass, each stage's or null, with their current values.
void SetShaders(GfxDevice& device, CompiledPassProgram* const programs[kShaderStageCount],
                const ShadeWork::PropertySheet* sheet);

// Each value is a literal or a property. A device that records keeps the property, to look it up when it plays.
void SetBlendState(GfxDevice& device, const DeviceBlendState* state, const FloatPropertyRef& alphaRef,
                   const ShadeWork::PropertySheet& sheet);
void SetMaterial(GfxDevice& device, const VectorPropertyRef& ambient, const VectorPropertyRef& diffuse,
                 const VectorPropertyRef& specular, const VectorPropertyRef& emissive,
                 const FloatPropertyRef& shininess, const ShadeWork::PropertySheet& sheet);
void SetColor(GfxDevice& device, const VectorPropertyRef& color, const ShadeWork::PropertySheet& sheet);
void EnableFog(GfxDevice& device, FogMode mode, const FloatPropertyRef& start, const FloatPropertyRef& end,
               const FloatPropertyRef& density, const VectorPropertyRef& color, const ShadeWork::PropertySheet& sheet);
} // namespace GraphicsHelper
