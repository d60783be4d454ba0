#pragma once
#include "Runtime/Objects/PPtr.h"

class Material;
class Shader;

/// One of the engine's own shaders, by its name in the ScriptMapper. Null when it is missing, or the device can't run
/// it: the caller skips its draw.
Shader* FindSupportedShader(const char* name);

/// A hidden material of one of the engine's own shaders, made on first use and again in each run of the engine:
///     static constinit BuiltinMaterial s_Halo("Hidden/Internal-Halo");
///     if (Material* material = s_Halo.Get()) ...
class BuiltinMaterial {
public:
    constexpr explicit BuiltinMaterial(const char* shaderName) : m_ShaderName(shaderName) {}
    Material* Get(); // null if the shader is missing or unsupported

    static void ForgetAll(); // when the engine ends

private:
    const char* const m_ShaderName;
    InstanceID m_Material = 0;
    BuiltinMaterial* m_NextInUse = nullptr;
};
