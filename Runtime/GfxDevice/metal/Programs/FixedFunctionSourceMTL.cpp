#include "Runtime/GfxDevice/metal/Programs/FixedFunctionSourceMTL.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionInputs.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunctionState.h"
#include "Runtime/GfxDevice/FixedFunction/TextureCombiner.h"
#include "Runtime/GfxDevice/Programs/GpuProgramParameters.h"
#include <algorithm>
#include <cassert>
#include <span>

static constexpr const char* kHeader = "#include <metal_stdlib>\nusing namespace metal;\n";

std::string GenerateFixedFunctionProgramMTL(const FixedFunctionState& state) {
    std::string out(kHeader);
    out += "\n\n/* Vertex Program */\n\n";
    WriteFixedFunctionVertexProgramMTL(out, state);
    out += "\n\n/* Fragment Shader */\n\n";
    WriteFixedFunctionFragmentShaderMTL(out, state);
    return out;
}

std::string GenerateFixedFunctionVertexSourceMTL(const FixedFunctionState& state) {
    std::string out = kHeader;
    WriteFixedFunctionVertexProgramMTL(out, state);
    return out;
}

std::string GenerateFixedFunctionFragmentSourceMTL(const FixedFunctionState& state) {
    std::string out = kHeader;
    WriteFixedFunctionFragmentShaderMTL(out, state);
    return out;
}

void WriteNumberedMTL(std::string& out, std::string_view text, int number) {
    assert(number >= 0 && number <= 9);
    for (char c : text) out += c == '#' ? char('0' + number) : c;
}

bool StageUsesTextureMTL(const FixedFunctionState& state, int stage) {
    auto readsTexture = [](uint32_t word) {
        const DecodedCombiner combiner = DecodeTextureCombiner(word);
        return combiner.operation <= kCombinerMultiplySubtract &&
               std::ranges::count(combiner.source, kCombinerSourceTexture);
    };
    return stage < state.stageCount &&
           (readsTexture(state.colorCombiners[stage]) || readsTexture(state.alphaCombiners[stage]));
}

void WriteVaryingsMTL(std::string& out, const FixedFunctionState& state) {
    for (int stage = 0; stage < state.stageCount; ++stage) {
        if (!StageUsesTextureMTL(state, stage)) continue;
        out += state.texGenModes[stage] == kTexGenObjectLinear ? "\tfloat4"
               : state.IsCube(stage)                           ? "\tfloat3"
                                                               : "\tfloat2";
        WriteNumberedMTL(out, " texcoord#;\n", stage);
    }
    if (state.fogMode > 0) out += "    float4 fogColorPreMul;\n    float4 fogVar;\n";
}

// Uniforms: one table gives both the structure in the source and the parameters that fill it.

namespace {
/// Successive members of one type. A # in their names stands for the index, from 0.
struct Members {
    bool isMatrix;
    const char *name, *property;
    int count = 1;
};
struct UniformStructure {
    const char* name;
    std::span<const Members> members;
};

constexpr Members kVertexMembers[] = {
    {true, "mvp", "glstate_matrix_mvp"},
    {true, "mv", "glstate_matrix_modelview0"},
    {true, "mv_invt", "glstate_matrix_invtrans_modelview0"},
    {true, "normalMatrix", "_glesNormalMatrix"},
    {true, "matrix_texture#", "glstate_matrix_texture#", kMaxFixedFunctionStages},
    {false, "fogColor", "_glesFogColor"},
    {false, "fogParams", "_glesFogParams"},
    {false, "lightmodel_ambient", "glstate_lightmodel_ambient"},
    {false, "ff_color", "_glesFFColor"},
    {false, "mat_ambient", "_glesFrontMaterial.ambient"},
    {false, "mat_diffuse", "_glesFrontMaterial.diffuse"},
    {false, "mat_specular", "_glesFrontMaterial.specular"},
    {false, "mat_shininess", "_glesFrontMaterial.shininess"},
    {false, "mat_emission", "_glesFrontMaterial.emission"},
    {false, "light#Diffuse", "ulmar_LightColor#", kMaxFixedFunctionLights},
    {false, "light#Position", "ulmar_LightPosition#", kMaxFixedFunctionLights},
    {false, "light#SpotDirection", "ulmar_SpotDirection#", kMaxFixedFunctionLights},
    {false, "light#Atten", "ulmar_LightAtten#", kMaxFixedFunctionLights},
};
constexpr Members kFragmentMembers[] = {
    {false, "textureEnvColor#", "_glesTextureEnvColor#", kMaxFixedFunctionStages},
    {false, "alphaTestReference", "_glesAlphaTestReference"},
};
constexpr UniformStructure kVertexUniforms = {"ffpMtlVProgUniform", kVertexMembers};
constexpr UniformStructure kFragmentUniforms = {"ffpMtlFShaderUniform", kFragmentMembers};

void WriteStructure(std::string& out, const UniformStructure& structure) {
    out += std::string("struct ") + structure.name + "\n{\n";
    for (const Members& members : structure.members)
        for (int i = 0; i < members.count; ++i)
            WriteNumberedMTL(out, std::string(members.isMatrix ? "\tfloat4x4\t" : "\tfloat4\t") + members.name + ";\n",
                             i);
    out += "};\n";
}

void AddParameters(GpuProgramParameters& parameters, const UniformStructure& structure) {
    parameters.constantBuffers.push_back({FastPropertyName(structure.name), {}, 0, 0});
    int& size = parameters.constantBuffers.front().size;
    for (const Members& members : structure.members)
        for (int i = 0; i < members.count; ++i) {
            std::string property;
            WriteNumberedMTL(property, members.property, i);
            if (members.isMatrix)
                parameters.AddMatrixParam(size, kShaderParamFloat, property.c_str(), 4, 4, 0, nullptr);
            else
                parameters.AddVectorParam(size, kShaderParamFloat, 4, property.c_str(), 0, nullptr);
            size += int(sizeof(Vector4f)) * (members.isMatrix ? 4 : 1);
        }
    parameters.MakeReady();
}
} // namespace

void WriteVertexUniformsMTL(std::string& out) { WriteStructure(out, kVertexUniforms); }
void WriteFragmentUniformsMTL(std::string& out) { WriteStructure(out, kFragmentUniforms); }

void BuildFixedFunctionParamsMTL(GpuProgramParameters& vertex, GpuProgramParameters& fragment) {
    AddParameters(vertex, kVertexUniforms);
    AddParameters(fragment, kFragmentUniforms);
}
