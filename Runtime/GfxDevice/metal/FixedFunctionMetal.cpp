#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/Properties/TextureStage.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include "Runtime/GfxDevice/metal/Programs/GpuProgramMetal.h"

// State of fixed-function materials, and the choice of generated programs that draw them.

void GfxDeviceMetal::SetFFLighting(bool on, bool separateSpecular, ColorMaterialMode colorMaterial) {
    m_FixedFunction.lighting = on;
    m_FixedFunction.separateSpecular = separateSpecular;
    m_FixedFunction.colorMaterial = uint8_t(colorMaterial);
}

void GfxDeviceMetal::SetMaterial(const ColorRGBAf& ambient, const ColorRGBAf& diffuse, const ColorRGBAf& specular,
                                 const ColorRGBAf& emissive, float shininess) {
    m_FixedFunction.SetMaterial(ambient, diffuse, specular, emissive, shininess);
}

void GfxDeviceMetal::SetColor(const ColorRGBAf& color) {
    m_BuiltinParamValues.vectors[BuiltinVector("_glesFFColor")] = ToVector(color);
    ImmediateColor(color.r, color.g, color.b, color.a); // for immediate-mode vertices without a colour
}

// Lights

void GfxDeviceMetal::DisableLights(int startIndex) {
    m_FixedFunction.lightCount = std::clamp(startIndex, 0, kMaxFixedFunctionLights);
    for (int i = m_FixedFunction.lightCount; i < kMaxFixedFunctionLights; ++i) {
        m_BuiltinParamValues.vectors[BuiltinVector("ulmar_LightColor0") + i] = {0, 0, 0, 0};
        m_BuiltinParamValues.vectors[BuiltinVector("ulmar_LightPosition0") + i] = {0, 0, 1, 0};
    }
}

void GfxDeviceMetal::SetLight(int index, const GfxVertexLight& light) {
    if (index < 0 || index >= kMaxFixedFunctionLights) return;
    m_FixedFunction.lightTypes[index] = light.type;
    SetupFixedFunctionLight(m_BuiltinParamValues, index, light);
}

void GfxDeviceMetal::SetAmbient(const ColorRGBAf& color) {
    m_BuiltinParamValues.vectors[BuiltinVector("glstate_lightmodel_ambient")] = ToVector(color);
}

// Texture stages

TextureCombinersHandle GfxDeviceMetal::CreateTextureCombiners(int count, const ShadeWork::TextureStage stages[],
                                                              const ShadeWork::PropertySheet*, bool, bool) {
    return new TextureCombiners(count, stages);
}

void GfxDeviceMetal::DeleteTextureCombiners(TextureCombinersHandle& combiners) {
    delete std::exchange(combiners, nullptr);
}

void GfxDeviceMetal::SetTextureCombiners(TextureCombinersHandle combiners, const ShadeWork::PropertySheet* sheet) {
    if (combiners)
        SetCombinersFromSheet(*this, *combiners, std::min(combiners->count, kMaxFixedFunctionStages), *sheet);
}

void GfxDeviceMetal::SetTextureCombinersThreadable(TextureCombinersHandle combiners,
                                                   const TextureStageBinding bindings[], const Vector4f colors[]) {
    if (!combiners) return;
    const int count = std::min(combiners->count, kMaxFixedFunctionStages);
    m_FixedFunction.stageCount = count;
    for (int i = 0; i < count; ++i) {
        SetFixedFunctionTextureStage(i, i, bindings[i]);
        TextureUnitState& unit = m_FixedFunction.units[i];
        unit.dimension = bindings[i].GetDimension();
        unit.constantColor = colors[i];
        unit.colorCombiner = combiners->stages[i].colorCombiner;
        unit.alphaCombiner = combiners->stages[i].alphaCombiner;
    }
    m_FixedFunction.positionMask &= (1u << count) - 1;
    m_FixedFunction.normalMask &= (1u << count) - 1;
}

void GfxDeviceMetal::SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                                         const Matrix4x4f& matrix) {
    if (unit >= 0 && unit < kMaxFixedFunctionStages)
        m_FixedFunction.SetTextureTransform(unit, dimension, texGen, identity, matrix);
}

bool GfxDeviceMetal::GeneratesCoordinates(uint32_t unitMask, int unit) const {
    return !m_Programs.vertex.program && unit >= 0 && unit < m_FixedFunction.stageCount && unitMask >> unit & 1;
}

// Programs

FixedFunctionState GfxDeviceMetal::BuildFixedFunctionState(const VertexChannelBindings& channels) {
    m_FixedFunction.vertexColorPresent = channels.GetSource(kVertexInputColor) == kShaderChannelColor;
    m_FixedFunction.alphaFunction = uint8_t(m_Blend ? m_Blend->description.alphaTest : CompareFunction::Disabled);
    FixedFunctionState state = ::BuildFixedFunctionState(m_FixedFunction, m_FogParams.mode);
    if (channels.GetSource(kVertexInputNormal) == kShaderChannelNormal) state.flags |= FixedFunctionState::kHasNormals;
    return state;
}

/// Called for each draw, since lights and texture stages may change while no programs are set.
ProgramPairMTL GfxDeviceMetal::PrepareFixedFunctionPrograms(const VertexChannelBindings& channels) {
    const ProgramPairMTL programs = m_FixedFunctionPrograms.Get(BuildFixedFunctionState(channels));
    if (!programs.IsComplete()) return {};
    for (int i = 0; i < m_FixedFunction.stageCount; ++i)
        m_BuiltinParamValues.vectors[BuiltinVector("_glesTextureEnvColor0") + i] =
            m_FixedFunction.units[i].constantColor;
    m_FixedFunction.PublishMaterial(m_BuiltinParamValues);

    LayOutUniforms(programs);
    for (const BoundProgramMTL& stage : {programs.vertex, programs.fragment})
        stage.program->WriteParameterValues(*stage.parameters, m_BuiltinParamValues);
    return programs;
}
