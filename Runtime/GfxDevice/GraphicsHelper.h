#pragma once
#include "Runtime/GfxDevice/GfxDevice.h"

/// What materials do with a device, whether or not it runs on a thread of its own.
namespace GraphicsHelper {
/// Binds the programs of a pass, each stage's or null, with their current values.
void SetShaders(GfxDevice& device, CompiledPassProgram* const programs[kShaderStageCount],
                const ShadeWork::PropertySheet* sheet);
} // namespace GraphicsHelper
