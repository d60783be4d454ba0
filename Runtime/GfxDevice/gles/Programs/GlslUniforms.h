#pragma once
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"

/// Asks the driver for all uniforms, and gives each sampler a texture unit when samplers are to be registered. The
/// program has to be current.
void DiscoverGlslUniforms(uint32_t program, GpuProgramParameters& parameters, PropertyUsage* usage,
                          bool registerSamplers);

/// The built-in parameter behind a uniform of GLSL's old fixed-function names; null for others.
const char* LookupGlslBuiltinName(std::string_view glslName);
