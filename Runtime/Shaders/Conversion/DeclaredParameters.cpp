#include "Runtime/Shaders/Conversion/DeclaredParameters.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/ShadeWork/ParserProgram.h"
#include <algorithm>

namespace ShadeWork {
namespace {
using ValueParam = ParserSubProgram::ValueParam;

constexpr int kMaxBufferBytes = 65536;
constexpr int kMaxBindPoints = 32;    // for constant buffers, and as many for other buffers
constexpr int kMaxValueParams = 4096; // vectors and matrices in one buffer
constexpr int kRegisterBytes = 16;    // a vector, or one column of a matrix
constexpr int kMatrixColumns = 4;
constexpr int kNoConstantBuffer = -1;

int RoundUpToRegisters(int bytes) { return (bytes + kRegisterBytes - 1) / kRegisterBytes * kRegisterBytes; }
bool IsBelow(int value, int end) { return value >= 0 && value < end; }

int GetComponentBytes(ParserSubProgram::ValueType type) {
    switch (type) {
    case ParserSubProgram::kBool: return 1;
    case ParserSubProgram::kHalf:
    case ParserSubProgram::kShort: return 2;
    default: return 4;
    }
}

bool AreValuesInside(std::span<const ValueParam> vectors, std::span<const ValueParam> matrices, int bufferBytes) {
    auto vectorFits = [=](const ValueParam& vector) {
        return vector.count >= 1 && vector.count <= 4 &&
               IsBelow(vector.index, bufferBytes - vector.count * GetComponentBytes(vector.type) + 1);
    };
    auto matrixFits = [=](const ValueParam& matrix) {
        const int columnBytes = matrix.type == ParserSubProgram::kHalf ? kRegisterBytes / 2 : kRegisterBytes;
        return matrix.count >= 2 && matrix.count <= 4 &&
               IsBelow(matrix.index, bufferBytes - matrix.count * columnBytes + 1);
    };
    return vectors.size() + matrices.size() <= kMaxValueParams && std::ranges::all_of(vectors, vectorFits) &&
           std::ranges::all_of(matrices, matrixFits);
}

/// OpenGL ES finds a program's uniforms and blocks itself, and has room for the values of those alone.
bool FitsDiscoveredUniforms(const ParserSubProgram& parsed, const GpuProgramParameters& discovered) {
    int locationCount = discovered.GetBuiltinBindings().scale.location + 1;
    for (const auto& value : discovered.GetValueParams())
        if (value.rows == 1) locationCount = std::max(locationCount, value.location + 1);
    const bool hasUniformBlocks = GetGfxDevice().GetRenderer() != kGfxRendererOpenGLES20;
    return (hasUniformBlocks || parsed.constantBuffers.empty()) &&
           std::ranges::all_of(parsed.vectorParams, [=](const ValueParam& each) { return each.index < locationCount; });
}

void AddParsedParameters(GpuProgramParameters& parameters, std::span<const ValueParam> vectors,
                         std::span<const ValueParam> matrices, int constantBuffer, PropertyUsage& usage) {
    for (const ValueParam& vector : vectors)
        parameters.AddVectorParam(vector.index, ShaderParamType(vector.type), vector.count, vector.name.c_str(),
                                  constantBuffer, &usage);
    for (const ValueParam& matrix : matrices)
        parameters.AddMatrixParam(matrix.index, ShaderParamType(matrix.type), matrix.name.c_str(), matrix.count,
                                  kMatrixColumns, constantBuffer, &usage);
}

int FindBindIndex(const ParserSubProgram& parsed, const std::string& bufferName) {
    int index = -1;
    for (const ParserSubProgram::Binding& bind : parsed.constantBufferBinds)
        if (bind.name == bufferName) index = bind.index;
    return index;
}
} // namespace

bool AreDeclaredParametersInRange(const ParserSubProgram& parsed, CompiledPassProgram& variant) {
    const GpuProgramParameters& discovered = variant.GetParameters(kFogDisabled);
    const int unitCount = gGraphicsCaps.maxTexImageUnits;
    auto bufferFits = [](const ParserSubProgram::ConstantBuffer& buffer) {
        return IsBelow(buffer.size, kMaxBufferBytes + 1) &&
               AreValuesInside(buffer.vectorParams, buffer.matrixParams, RoundUpToRegisters(buffer.size));
    };
    auto bindingFits = [](const ParserSubProgram::Binding& binding) { return IsBelow(binding.index, kMaxBindPoints); };
    auto textureFits = [=](const ParserSubProgram::TextureParam& texture) {
        return IsBelow(texture.index, unitCount) && (texture.sampler == -1 || IsBelow(texture.sampler, unitCount));
    };

    const bool isGLES = variant.gpuProgram && variant.gpuProgram->GetType() == kGpuProgramGLES;
    if (isGLES && !FitsDiscoveredUniforms(parsed, discovered)) return false;
    if (discovered.GetTextureParams().size() + parsed.textureParams.size() > size_t(unitCount)) return false;
    if (parsed.constantBuffers.size() > kMaxBindPoints) return false;
    return AreValuesInside(parsed.vectorParams, parsed.matrixParams, kMaxBufferBytes) &&
           std::ranges::all_of(parsed.constantBuffers, bufferFits) &&
           std::ranges::all_of(parsed.constantBufferBinds, bindingFits) &&
           std::ranges::all_of(parsed.bufferParams, bindingFits) &&
           std::ranges::all_of(parsed.textureParams, textureFits);
}

void AddDeclaredParameters(const ParserSubProgram& parsed, GpuProgramParameters& parameters, PropertyUsage& usage) {
    AddParsedParameters(parameters, parsed.vectorParams, parsed.matrixParams, kNoConstantBuffer, usage);
    for (const ParserSubProgram::ConstantBuffer& buffer : parsed.constantBuffers) {
        const int index = int(parameters.constantBuffers.size());
        const FastPropertyName name(buffer.name);
        const int size = RoundUpToRegisters(buffer.size);
        parameters.constantBuffers.push_back({name, {}, size, FindBindIndex(parsed, buffer.name)});
        GetGfxDevice().SetConstantBufferInfo(name, size);
        AddParsedParameters(parameters, buffer.vectorParams, buffer.matrixParams, index, usage);
    }
    for (const ParserSubProgram::TextureParam& texture : parsed.textureParams)
        parameters.AddTextureParam(texture.index, texture.sampler, texture.name.c_str(), texture.dimension, &usage);
    for (const ParserSubProgram::Binding& buffer : parsed.bufferParams)
        parameters.AddBufferParam(buffer.index, buffer.name.c_str(), &usage);
    parameters.MakeReady();
}
} // namespace ShadeWork
