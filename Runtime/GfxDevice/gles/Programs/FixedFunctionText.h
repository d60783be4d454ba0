#pragma once
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include <string>

// Generate the GLSL of fixed-function materials. Versions from 300 on are the language of OpenGL ES 3, lower ones that
// of OpenGL ES 2.
std::string GenerateFixedFunctionVertexShader(const FixedFunctionState& state, int version);
std::string GenerateFixedFunctionFragmentShader(const FixedFunctionState& state, int version);

constexpr int kMaxProgramLights = 4; // as many as generated programs have uniforms for

// The uniform blocks of the vertex shader, on devices that use uniform buffers.
inline constexpr char kTransformBlockName[] = "_ffTransform";
inline constexpr char kUVTransformBlockName[] = "_ffUVTransform";

/// The type and name, without the stage's number, in which texture coordinates pass from the vertex to the fragment
/// shader.
inline const char* GetTexCoordVarying(const FixedFunctionState& state, int stage) {
    if (state.IsCube(stage)) return "highp vec3 v_texCoord";
    return state.texGenModes[stage] == kTexGenObjectLinear ? "highp vec4 v_texGenObjCoord" : "mediump vec2 v_texCoord";
}

/// text += part + part + ..., where parts may be numbers.
template <class... Parts> void Append(std::string& text, const Parts&... parts) {
    auto append = [&](const auto& part) {
        if constexpr (std::is_same_v<decltype(part), const int&>)
            text += std::to_string(part);
        else
            text += part;
    };
    (append(parts), ...);
}
