#pragma once
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"

/// Adds the program's active uniforms to the parameters. With registerSamplers, each sampler gets a texture unit. The
/// program has to be current.
void DiscoverGlslUniforms(uint32_t program, GpuProgramParameters& parameters, PropertyUsage* usage,
                          bool registerSamplers);

/// The built-in parameter that a uniform with an old fixed-function name stands for; null for other uniforms.
const char* LookupGlslBuiltinName(std::string_view glslName);
