#pragma once
#include <string_view>

class Material;
class Shader;

// Shaders and materials from text, for a test that has a graphics device and the areas RegisterTextAssets,
// RegisterTextures and RegisterShaders:
//     Material* red = MakeMaterial(R"(Shader "Red" { SubShader { Pass { Color (1, 0, 0, 1) } } })");

/// Awake, and known to Shader::Find by its name. The first one also installs an error shader, which draws magenta,
/// unless there is one.
Shader* MakeShader(std::string_view text);
Material* MakeMaterial(std::string_view shaderText);

/// While it lives, a TestGfxDevice accepts programs that begin with "!!GLES". They read the vertex position, and the
/// uniforms of the types float, vec4, mat4 and sampler2D that they declare. Those that contain "#error" are
/// unsupported. Make it after the areas have registered.
class FakeGpuPrograms {
public:
    FakeGpuPrograms();
    ~FakeGpuPrograms();
};
