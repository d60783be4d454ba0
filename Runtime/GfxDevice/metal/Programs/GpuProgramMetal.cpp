#include "Runtime/GfxDevice/metal/Programs/GpuProgramMetal.h"
#include "Platform/Metal/Library.h"
#include "Runtime/Core/Log/Console.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include <cassert>

constexpr const char* kTranslatedEntry = "xlatMtlMain";

std::shared_ptr<Mtl::Library> CompileMetalLibrary(const std::shared_ptr<Mtl::Device>& device, const char* source) {
    Mtl::Error error;
    std::shared_ptr<Mtl::Library> library = Mtl::Library::Create(device, source, error);
    if (library) return library;
    PrintToConsole("%s\n%s\n\n", error.description.empty() ? "<unknown>" : error.description.c_str(),
                   error.failureReason.c_str());
    PrintLongText(source);
    return nullptr;
}

static std::shared_ptr<Mtl::Library> Compile(const std::string& source) {
    return CompileMetalLibrary(GetMetalGfxDevice()->GetDevice(), source.c_str());
}

static std::shared_ptr<Mtl::Function> GetFunction(const Mtl::Library* library, const char* name) {
    std::shared_ptr<Mtl::Function> function = library ? library->NewFunctionWithName(name) : nullptr;
    if (library && !function) PrintToConsole("Metal: Failed to get shader entry point '%s'\n", name);
    return function;
}

std::unique_ptr<GpuProgramMetal> GpuProgramMetal::Create(std::string_view text) {
    constexpr std::string_view kVertexTag = "metal_vs";
    std::unique_ptr<GpuProgramMetal> program(
        new GpuProgramMetal(text.starts_with(kVertexTag) ? kShaderStageVertex : kShaderStageFragment));
    program->m_Source = text.substr(std::min(kVertexTag.size() + 1, text.size()));
    program->m_Functions[kFogDisabled] = GetFunction(Compile(program->m_Source).get(), kTranslatedEntry);
    if (!program->m_Functions[kFogDisabled]) program->SetNotSupported();
    return program;
}

std::unique_ptr<GpuProgramMetal> GpuProgramMetal::CreateFromSource(ShaderStage stage, const std::string& source,
                                                                   const char* entry) {
    return CreateFromLibrary(stage, Compile(source).get(), entry);
}

std::unique_ptr<GpuProgramMetal> GpuProgramMetal::CreateFromLibrary(ShaderStage stage, const Mtl::Library* library,
                                                                    const char* entry) {
    std::shared_ptr<Mtl::Function> function = GetFunction(library, entry);
    if (!function) return nullptr;
    std::unique_ptr<GpuProgramMetal> program(new GpuProgramMetal(stage));
    std::ranges::fill(program->m_Functions, function);
    return program;
}

GpuProgramMetal::~GpuProgramMetal() {
    if (GfxDeviceMetal* device = GetMetalGfxDevice()) device->ForgetProgram(this);
}

const std::shared_ptr<Mtl::Function>& GpuProgramMetal::GetFunctionForFog(FogMode mode) {
    if (mode <= kFogDisabled || mode >= kFogModeCount) return m_Functions[kFogDisabled];
    std::shared_ptr<Mtl::Function>& function = m_Functions[mode];
    if (function) return function;
    std::string patched = m_Source;
    if (GetStage() == kShaderStageVertex ? PatchVertexShaderForFog(patched, mode) : PatchFragmentShaderForFog(patched))
        function = GetFunction(Compile(patched).get(), kTranslatedEntry);
    if (!function) function = m_Functions[kFogDisabled];
    return function;
}

// Values

using ValueParameter = GpuProgramParameters::ValueParameter;

/// Writes the reader's next value into the structure. An empty structure skips the value.
static void WriteNextValue(GpuProgramValueReader& reader, const ValueParameter& parameter,
                           std::span<uint8_t> structure) {
    if (parameter.rows == 1) {
        const Vector4f vector = reader.ReadVector();
        return WriteUniformValue(structure, parameter.location, parameter.type, {&vector.x, parameter.columns});
    }
    int count;
    const float* matrix = reader.ReadMatrix(count);
    WriteUniformValue(structure, parameter.location, parameter.type,
                      {matrix, size_t(std::min(count, parameter.rows * parameter.columns))});
}

void GpuProgramMetal::ApplyGpuProgram(const GpuProgramParameters& parameters, const uint8_t* values) {
    GfxDeviceMetal& device = *GetMetalGfxDevice();
    GpuProgramValueReader reader(values);
    for (const ValueParameter& parameter : parameters.GetValueParams()) WriteNextValue(reader, parameter, {});
    std::span<uint8_t> structure = device.GetUniforms().GetStageValues(GetStage());
    for (const GpuProgramParameters::ConstantBuffer& buffer : parameters.constantBuffers) {
        for (const ValueParameter& parameter : buffer.values) WriteNextValue(reader, parameter, structure);
        structure = {};
    }
    for (const GpuProgramParameters::TextureParameter& texture : parameters.GetTextureParams()) {
        const TextureStageBinding binding = reader.ReadTexture();
        if (GetStage() == kShaderStageFragment)
            SetFixedFunctionTextureStage(texture.unit, texture.samplerUnit, binding);
        else
            device.SetTexture(GetStage(), texture.unit, texture.samplerUnit, binding.textureID, binding.GetDimension(),
                              0);
    }
}

void GpuProgramMetal::WriteParameterValues(const GpuProgramParameters& parameters,
                                           const BuiltinShaderParamValues& builtins) {
    const std::span<uint8_t> structure = GetMetalGfxDevice()->GetUniforms().GetStageValues(GetStage());
    for (const ValueParameter& parameter : parameters.constantBuffers.front().values) {
        assert(parameter.name.IsBuiltin());
        const int index = parameter.name.GetBuiltinIndex();
        const float* values = parameter.rows == 1 ? &builtins.vectors[index].x : builtins.matrices[index].m;
        WriteUniformValue(structure, parameter.location, parameter.type,
                          {values, size_t(parameter.rows * parameter.columns)});
    }
}
