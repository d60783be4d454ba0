#include "Runtime/GfxDevice/gles/Programs/GlslGpuProgramGLES.h"
#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/GfxDevice/Properties/FogPatch.h"
#include "Runtime/GfxDevice/gles/Buffers/ConstantBuffersGLES30.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/Programs/GlslCompiler.h"
#include "Runtime/GfxDevice/gles/Programs/GlslUniforms.h"
#include "Runtime/GfxDevice/gles/Programs/ProgramBinaryCache.h"
#include "Runtime/GfxDevice/gles/State/DeviceStateGLES.h"
#include <cmath>

static MemberList<GlslGpuProgramGLES> s_Programs;

GlslGpuProgramGLES::GlslGpuProgramGLES(std::string_view text, CreateGpuProgramOutput& output) {
    s_Programs.Add(m_Node);
    m_Type = kGpuProgramGLES;
    if (text.empty()) return;
    m_NotSupported = true;
    if (!Create(std::string(text), output.CreateChannelBindings())) {
        PrintToConsole("Warning: Creation of shader '%s' failed.", CurrentShaderName.c_str());
        return;
    }
    Variant& base = m_Variants[kFogDisabled];
    GpuProgramParameters& parameters = output.CreateParams();
    FillParams(base.program, parameters, output.propertyUsage);
    base.uniforms.Create(parameters);
    if (int(parameters.GetTextureParams().size()) > gGraphicsCaps.maxTexImageUnits)
        PrintToConsole("Warning: Shader '%s' exceeds the number of texture image units, marking as unsupported.",
                       CurrentShaderName.c_str());
    else
        m_NotSupported = false;
}

GlslGpuProgramGLES::~GlslGpuProgramGLES() {
    for (Variant& variant : m_Variants)
        if (variant.program) gl.DeleteProgram(variant.program);
}

void GlslGpuProgramGLES::ForgetAll() {
    s_Programs.ForEach([](GlslGpuProgramGLES& program) {
        for (Variant& variant : program.m_Variants) variant = {};
    });
}

bool GlslGpuProgramGLES::Create(std::string text, VertexChannelBindings& channels) {
    std::string vertexBlock = ExtractDefineBlock("VERTEX", text), fragmentBlock = ExtractDefineBlock("FRAGMENT", text);
    m_VertexText = text + vertexBlock;
    m_FragmentText = text + fragmentBlock;
    return CompileAndLinkGlslProgram(m_Variants[kFogDisabled], m_VertexText, m_FragmentText, &channels);
}

static bool ReadsTexturesPerVertex(const std::string& vertexText) {
    return vertexText.find("texture2D") != vertexText.npos || vertexText.find("tex2D") != vertexText.npos;
}

static bool LoadOrLinkProgram(uint32_t program, const std::string& vertexText, const std::string& fragmentText) {
    if (!gGraphicsCaps.hasBinaryShaders) return LinkGlslProgram(program, vertexText, fragmentText);
    std::string path = GetProgramBinaryPath(vertexText, fragmentText);
    if (LoadProgramBinary(program, path)) return true;
    if (!LinkGlslProgram(program, vertexText, fragmentText)) return false;
    SaveProgramBinary(program, path);
    return true;
}

bool GlslGpuProgramGLES::CompileAndLinkGlslProgram(Variant& variant, const std::string& vertexText,
                                                   std::string fragmentText, VertexChannelBindings* channels) {
    if (gGraphicsCaps.maxVertexTextureUnits <= 0 && ReadsTexturesPerVertex(vertexText)) {
        ReportError("GLES20: %s:\n", CurrentShaderName.c_str());
        ReportError("GLES20: vprog textures are used, but not supported.\n");
        return false;
    }
    variant.program = gl.CreateProgram();
    bool isBound = true;
    if (channels)
        isBound = BindGlslAttribLocations(vertexText, *channels, variant.program);
    else
        CopyAttribLocations(variant.program, m_Variants[kFogDisabled].program);
    InsertDefaultPrecision(fragmentText);
    if (isBound && LoadOrLinkProgram(variant.program, vertexText, fragmentText)) return true;
    gl.DeleteProgram(variant.program);
    variant.program = 0;
    return false;
}

void GlslGpuProgramGLES::FillParams(uint32_t program, GpuProgramParameters& parameters, PropertyUsage* usage) {
    UseProgramCached(*gDeviceStateGLES, program);
    DiscoverGlslUniforms(program, parameters, usage, true);
    for (const auto& block : parameters.constantBuffers)
        GetExecutingGfxDevice().SetConstantBufferInfo(block.name, block.size);
    parameters.MakeReady();
}

FogMode GlslGpuProgramGLES::PrepareFogVariant(FogMode fogMode, const GpuProgramParameters& parameters) {
    if (fogMode <= kFogDisabled || !m_Variants[kFogDisabled].program) return kFogDisabled;
    Variant& variant = m_Variants[fogMode];
    if (variant.failed) return kFogDisabled;
    if (variant.program) return fogMode;

    std::string vertexText = m_VertexText, fragmentText = m_FragmentText;
    bool vertexFogColor = CanUseVertexFogColor(vertexText, gGraphicsCaps.maxVaryings);
    bool isPatched = PatchShaderFogGLES(vertexText, fragmentText, fogMode, vertexFogColor);
    if (!isPatched) PrintToConsole("failed to patch fog code into shader");
    if (!isPatched || !CompileAndLinkGlslProgram(variant, vertexText, fragmentText, nullptr)) {
        variant.failed = true;
        return kFogDisabled;
    }
    variant.parameters = std::make_unique<GpuProgramParameters>();
    FillParams(variant.program, *variant.parameters, nullptr);
    variant.parameters->TakeLayoutOf(parameters);
    variant.fogColorLocation = gl.GetUniformLocation(variant.program, "_ulmar_FogColor");
    variant.fogParamsLocation = gl.GetUniformLocation(variant.program, "_ulmar_FogParams");
    variant.uniforms.Create(*variant.parameters, variant.fogColorLocation, variant.fogParamsLocation);
    return fogMode;
}

BoundProgramGLES GlslGpuProgramGLES::ApplyProgram(const GpuProgramParameters& baseParameters, const uint8_t* values,
                                                  const GfxFogParams& fog, ConstantBuffersGLES30* constantBuffers) {
    if (!m_Variants[kFogDisabled].program) return {};
    Variant& variant = m_Variants[PrepareFogVariant(fog.mode, baseParameters)];
    const GpuProgramParameters& parameters = variant.parameters ? *variant.parameters : baseParameters;
    UseProgramCached(*gDeviceStateGLES, variant.program);
    if (constantBuffers) constantBuffers->ResetBindings();

    BoundProgramGLES bound{&parameters, &variant.uniforms, constantBuffers};
    GpuProgramValueReader textures(ApplyGlslUniforms(bound, values));
    for (const GpuProgramParameters::TextureParameter& texture : parameters.GetTextureParams()) {
        TextureStageBinding binding = textures.ReadTexture();
        if (texture.unit >= 0) SetFixedFunctionTextureStage(texture.unit, texture.unit, binding);
    }
    if (variant.parameters) {
        variant.uniforms.Set4(false, variant.fogColorLocation, ToVector(fog.color));
        variant.uniforms.Set4(false, variant.fogParamsLocation, GetFogParamsForPrograms(fog));
    }
    return bound;
}

static GpuProgram* CreateGlslGpuProgram(std::string_view text, CreateGpuProgramOutput& output) {
    return new GlslGpuProgramGLES(text, output);
}
void RegisterGlslPrograms() {
    RegisterGpuProgramKind(kGfxRendererOpenGLES20, CreateGlslGpuProgram);
    RegisterGpuProgramKind(kGfxRendererOpenGLES30, CreateGlslGpuProgram);
}
