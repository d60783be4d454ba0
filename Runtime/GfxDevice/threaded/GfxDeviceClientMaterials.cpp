// Calls that read property sheets. Only the main thread may do that, so values are looked up here and sent along.
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/Properties/CompiledPassProgram.h"
#include "Runtime/GfxDevice/Properties/CurrentShaderName.h"
#include "Runtime/GfxDevice/Properties/PropertySheet.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"

using ShadeWork::PropertySheet;

/// Writes property values to the buffer. Send it as the last argument of a command, then call EndValues, which tells a
/// recording which of the values may change before it is replayed.
GfxValueWriter GfxDeviceClient::StartValues(void* buffer, const PropertySheet* sheet) {
    auto* bytes = static_cast<uint8_t*>(buffer);
    return {sheet ? *sheet : ShadeWork::GetGlobalPropertySheet(), bytes, bytes, m_Recording ? &m_NewPatches : nullptr};
}

void GfxDeviceClient::EndValues(size_t size, bool arePatchable) {
    if (!m_Recording) return;
    m_RecordingState.AddPatches(m_NewPatches, size);
    if (!arePatchable) m_RecordingState.recordingInvalid = true;
}

// Render state whose values may be properties

void GfxDeviceClient::RecordSetBlendState(const DeviceBlendState* state, const FloatPropertyRef& alphaRef,
                                          const PropertySheet* sheet) {
    float value;
    StartValues(&value, sheet).RecordFloat(alphaRef);
    SetBlendState(state, value);
    EndValues(sizeof value);
}

void GfxDeviceClient::RecordSetMaterial(const VectorPropertyRef& ambient, const VectorPropertyRef& diffuse,
                                        const VectorPropertyRef& specular, const VectorPropertyRef& emissive,
                                        const FloatPropertyRef& shininess, const PropertySheet* sheet) {
    struct {
        ColorRGBAf ambient, diffuse, specular, emissive;
        float shininess;
    } values;
    static_assert(sizeof values == 4 * sizeof(ColorRGBAf) + sizeof(float));
    GfxValueWriter writer = StartValues(&values, sheet);
    for (const VectorPropertyRef* color : {&ambient, &diffuse, &specular, &emissive}) writer.RecordVector(*color);
    writer.RecordFloat(shininess);
    SetMaterial(values.ambient, values.diffuse, values.specular, values.emissive, values.shininess);
    EndValues(sizeof values);
}

void GfxDeviceClient::RecordSetColor(const VectorPropertyRef& color, const PropertySheet* sheet) {
    ColorRGBAf value;
    StartValues(&value, sheet).RecordVector(color);
    SetColor(value);
    EndValues(sizeof value);
}

void GfxDeviceClient::RecordEnableFog(FogMode mode, const FloatPropertyRef& start, const FloatPropertyRef& end,
                                      const FloatPropertyRef& density, const VectorPropertyRef& color,
                                      const PropertySheet* sheet) {
    GfxFogParams fog;
    fog.mode = mode;
    constexpr size_t kFirstValue = offsetof(GfxFogParams, color);
    GfxValueWriter writer = StartValues(reinterpret_cast<uint8_t*>(&fog) + kFirstValue, sheet);
    writer.RecordVector(color);
    for (const FloatPropertyRef* value : {&density, &start, &end}) writer.RecordFloat(*value);
    EnableFog(fog);
    EndValues(sizeof fog - kFirstValue);
}

// Texture combiners

TextureCombinersHandle GfxDeviceClient::CreateTextureCombiners(int count, const ShadeWork::TextureStage stages[],
                                                               const PropertySheet* sheet, bool vertexDataNeeded,
                                                               bool separateSpecular) {
    if (count > gGraphicsCaps.maxTexUnits) return nullptr;
    for (const ShadeWork::TextureStage& stage : std::span(stages, size_t(count))) {
        if (m_RealDevice && !m_RealDevice->IsCombinerSupported(stage)) return nullptr;
        const ShadeWork::TexEnv* texEnv = sheet ? sheet->GetTexEnv(stage.texture) : nullptr;
        if (texEnv && texEnv->HasWrongDimension()) return nullptr;
    }
    auto* combiners = new ClientTextureCombiners(count, stages);
    Send<GfxCommand::CreateTextureCombiners>(combiners, vertexDataNeeded, separateSpecular);
    return combiners;
}

void GfxDeviceClient::DeleteTextureCombiners(TextureCombinersHandle& combiners) {
    if (combiners) Send<GfxCommand::DeleteTextureCombiners>(static_cast<ClientTextureCombiners*>(combiners));
    combiners = nullptr;
}

void GfxDeviceClient::SetTextureCombiners(TextureCombinersHandle combiners, const PropertySheet* sheet) {
    if (!combiners) return;
    const std::span stages(combiners->stages, size_t(combiners->count));
    TempVector<uint8_t> values(stages.size() * (sizeof(TextureStageBinding) + sizeof(Vector4f)));
    GfxValueWriter writer = StartValues(values.data(), sheet);
    bool arePatchable = true;
    m_TexGenPositionMask = m_TexGenNormalMask = 0;
    for (int unit = 0; unit < combiners->count; ++unit) {
        GpuProgramValueReader written(writer.GetPosition());
        arePatchable &= writer.RecordTexEnv(stages[unit].texture, stages[unit].matrix, unit, kTexDimAny);
        NoteTexGen(unit, written.ReadTexture().GetTexGen());
    }
    for (const ShadeWork::TextureStage& stage : stages) writer.RecordVector(stage.constantColor);
    Send<GfxCommand::SetTextureCombiners>(static_cast<ClientTextureCombiners*>(combiners), values);
    EndValues(values.size(), arePatchable);
}

void GfxDeviceClient::SetTextureTransform(int unit, TextureDimension dimension, TexGenMode texGen, bool identity,
                                          const Matrix4x4f& matrix) {
    NoteTexGen(unit, texGen);
    Send<GfxCommand::SetTextureTransform>(unit, dimension, texGen, identity, matrix);
}

void GfxDeviceClient::NoteTexGen(int unit, TexGenMode mode) {
    const uint32_t bit = 1u << unit;
    m_TexGenPositionMask = (m_TexGenPositionMask & ~bit) | (NeedsPosition(mode) ? bit : 0);
    m_TexGenNormalMask = (m_TexGenNormalMask & ~bit) | (NeedsNormal(mode) ? bit : 0);
}

// Programs

GpuProgram* GfxDeviceClient::CreateGpuProgram(const std::string& source, CreateGpuProgramOutput& output) {
    return Send<GfxCommand::CreateGpuProgram>(source, CurrentShaderName, output);
}

static ShaderStageRecord FindServedStages(const GpuProgram* const programs[kShaderStageCount]) {
    ShaderStageRecord served = {};
    for (int stage = 0; stage < kShaderStageCount; ++stage) {
        if (!programs[stage]) continue;
        const GpuProgramType type = programs[stage]->GetType();
        if (type == kGpuProgramGLES)
            served[kShaderStageVertex] = served[kShaderStageFragment] = true;
        else if (int(type) == stage)
            served[stage] = true;
    }
    return served;
}

void GfxDeviceClient::SetShadersMainThread(CompiledPassProgram* const programs[kShaderStageCount],
                                           const PropertySheet* sheet) {
    const FogMode fogMode = std::max(m_FogParams.mode, kFogDisabled);
    GfxDeviceWorker::ShaderStages stages = {};
    size_t size = 0;
    for (int stage = 0; stage < kShaderStageCount; ++stage) {
        CompiledPassProgram* program = programs[stage];
        if (!program) continue;
        GpuProgramParameters& parameters = program->GetParameters(fogMode);
        if (!parameters.IsReady()) {
            Send<GfxCommand::CreateShaderParameters>(program, fogMode);
            parameters.MakeReady();
        }
        if (stage == kShaderStageVertex) stages.channels = &program->channels;
        stages.programs[stage] = program->gpuProgram;
        stages.parameters[stage] = &parameters;
        stages.valueSizes[stage] = uint32_t(parameters.GetValueBufferSize());
        size += stages.valueSizes[stage];
    }

    TempVector<uint8_t> values(size);
    uint8_t* next = values.data();
    bool failed = false;
    for (int stage = 0; stage < kShaderStageCount; ++stage) {
        if (!stages.valueSizes[stage]) continue;
        programs[stage]->GetParameters(fogMode).PrepareValues(sheet, next, values.data(),
                                                              m_Recording ? &m_NewPatches : nullptr, &failed);
        next += stages.valueSizes[stage];
    }
    Send<GfxCommand::SetShaders>(stages, values);
    m_ShaderStageRecord = FindServedStages(stages.programs);
    EndValues(size, !failed);
    if (m_Recording) m_RecordingState.shadersSet = true;
}
