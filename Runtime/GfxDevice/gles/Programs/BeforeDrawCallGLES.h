#pragma once
#include "Runtime/GfxDevice/MaterialPropertyBlock.h"

class ConstantBuffersGLES30;
class FixedFunctionProgramsGLES;
struct BuiltinShaderParamValues;
struct DeviceStateGLES;

/// What a device hands over before it draws.
struct DrawCallGLES {
    DeviceStateGLES& state;
    BuiltinShaderParamValues& values;
    const GfxFogParams& fog;
    FixedFunctionProgramsGLES& fixedFunctionPrograms;
    ConstantBuffersGLES30* constantBuffers;   // null on devices without
    MaterialPropertyBlock materialProperties; // which the device then forgets
};

/// Makes the bound program current, or one that is generated for the state, and gives it all its values. Both OpenGL ES
/// devices do this before each draw call of the library.
void BeforeDrawCallGLES(const DrawCallGLES& call);
