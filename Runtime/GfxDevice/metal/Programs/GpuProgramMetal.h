#pragma once
#include "Runtime/GfxDevice/Programs/GpuProgram.h"

struct BuiltinShaderParamValues;
namespace Mtl {
class Device;
class Function;
class Library;
} // namespace Mtl

/// Null when it doesn't compile; the errors and the source are printed.
std::shared_ptr<Mtl::Library> CompileMetalLibrary(const std::shared_ptr<Mtl::Device>& device, const char* source);

/// One stage of a shader pass, for the current Metal device. Its uniforms are one structure, the first constant buffer
/// of its parameters.
class GpuProgramMetal : public GpuProgram {
public:
    /// From a text that begins with "metal_vs" or "metal_fs". Unsupported when it doesn't compile.
    static std::unique_ptr<GpuProgramMetal> Create(std::string_view text);
    // Generated programs, which bring their own fog. Null on failure.
    static std::unique_ptr<GpuProgramMetal> CreateFromSource(ShaderStage stage, const std::string& source,
                                                             const char* entry);
    static std::unique_ptr<GpuProgramMetal> CreateFromLibrary(ShaderStage stage, const Mtl::Library* library,
                                                              const char* entry);
    ~GpuProgramMetal() override;

    /// Variants are compiled on first use. Where that fails, the function without fog stands in.
    const std::shared_ptr<Mtl::Function>& GetFunctionForFog(FogMode mode);

    void ApplyGpuProgram(const GpuProgramParameters& parameters, const uint8_t* values) override;
    /// Writes built-in values into the uniforms. All parameters need built-in names.
    void WriteParameterValues(const GpuProgramParameters& parameters, const BuiltinShaderParamValues& builtins);

private:
    explicit GpuProgramMetal(ShaderStage stage) { m_Type = GpuProgramType(stage); }
    ShaderStage GetStage() const { return ShaderStage(m_Type); }

    std::shared_ptr<Mtl::Function> m_Functions[kFogModeCount];
    std::string m_Source; // without "metal_vs" or "metal_fs"
};
