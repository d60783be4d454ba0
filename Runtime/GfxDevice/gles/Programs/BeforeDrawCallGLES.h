#pragma once
#include "Runtime/GfxDevice/MaterialPropertyBlock.h"

class ConstantBuffersGLES30;
class FixedFunctionProgramsGLES;
struct BuiltinShaderParamValues;
struct DeviceStateGLES;

/// The device's state that a draw call depends on.
struct DrawCallGLES {
    DeviceStateGLES& state;
    BuiltinShaderParamValues& values;
    const GfxFogParams& fog;
    FixedFunctionProgramsGLES& fixedFunctionPrograms;
    ConstantBuffersGLES30* constantBuffers;   // null on OpenGL ES 2
    MaterialPropertyBlock materialProperties; // for this draw call only
};

/// Makes the material's program current, or one that is generated for the fixed-function state, and sets its uniforms.
/// Both OpenGL ES devices call this before each draw call.
void BeforeDrawCallGLES(const DrawCallGLES& call);
