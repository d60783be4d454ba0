#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"
#include "Runtime/GfxDevice/metal/Programs/GpuProgramMetal.h"
#include "Runtime/Images/HalfFloat.h"

// Hands the recorded state to the encoder, right before a draw.

// Programs

void GfxDeviceMetal::LayOutUniforms(const ProgramPairMTL& programs) {
    auto addStage = [this](ShaderStage stage, const GpuProgramParameters* parameters) {
        if (parameters && !parameters->constantBuffers.empty())
            m_Uniforms.AddStage(stage, size_t(parameters->constantBuffers.front().size));
    };
    m_Uniforms.BeginLayout();
    addStage(kShaderStageVertex, programs.vertex.parameters);
    addStage(kShaderStageFragment, programs.fragment.parameters);
    m_Uniforms.EndLayout();
}

void GfxDeviceMetal::SetShadersThreadable(const VertexChannelBindings* channels,
                                          GpuProgram* const programs[kShaderStageCount],
                                          const GpuProgramParameters* const parameters[kShaderStageCount],
                                          const uint8_t* const values[kShaderStageCount]) {
    auto bind = [&](ShaderStage stage) -> BoundProgramMTL {
        if (!programs[stage] || !parameters[stage]) return {};
        return {static_cast<GpuProgramMetal*>(programs[stage]), parameters[stage]};
    };
    m_ShaderChannels = channels ? *channels : VertexChannelBindings();
    m_Programs = {bind(kShaderStageVertex), bind(kShaderStageFragment)};
    LayOutUniforms(m_Programs);
    for (ShaderStage stage : {kShaderStageVertex, kShaderStageFragment})
        if (bind(stage).program && values[stage]) programs[stage]->ApplyGpuProgram(*parameters[stage], values[stage]);
}

bool GfxDeviceMetal::IsShaderActive(ShaderStage stage) {
    if (stage == kShaderStageVertex) return m_Programs.vertex.program;
    return stage == kShaderStageFragment && m_Programs.fragment.program;
}

void GfxDeviceMetal::ForgetProgram(const GpuProgramMetal* program) {
    m_Pipelines.ForgetProgram(program);
    if (m_Programs.vertex.program == program || m_Programs.fragment.program == program) m_Programs = {};
    m_DrawingPrograms = {};
}

// Uniforms

void GfxDeviceMetal::WriteBuiltinValues(ShaderStage stage, const GpuProgramParameters& parameters) {
    const std::span<uint8_t> structure = m_Uniforms.GetStageValues(stage);
    const BuiltinBindings& bindings = parameters.GetBuiltinBindings();
    const InstanceTransforms transforms{m_World,
                                        UpdateWorldView(),
                                        m_BuiltinParamValues.Projection(),
                                        m_Normalization,
                                        m_BuiltinParamValues.scale.w,
                                        m_FixedFunction};
    auto write = [&](const BuiltinBinding& binding, const float* values) {
        WriteUniformValue(structure, binding.location, kShaderParamFloat,
                          {values, size_t(binding.rows * binding.columns)});
    };
    for (int i = 0; i < kBuiltinInstanceMatrixCount; ++i) {
        if (bindings.matrices[i].location < 0) continue;
        Matrix4x4f matrix = transforms.GetMatrix(i);
        if (i == BuiltinInstanceMatrix("_glesNormalMatrix")) matrix.m[12] = matrix.m[13] = matrix.m[14] = 0;
        write(bindings.matrices[i], matrix.m);
    }
    write(bindings.scale, &m_BuiltinParamValues.scale.x);
}

/// Writes a property's numbers, with zeros for those that the program has beyond them.
static void WriteMaterialValue(std::span<uint8_t> structure, const GpuProgramParameters& parameters,
                               const PropertyBlockProperty& property, std::span<const float> given) {
    int constantBuffer = -1;
    const auto* parameter = parameters.FindValueParam(property.name, &constantBuffer);
    if (!parameter || constantBuffer != 0 || (parameter->rows == 1) != (property.rows == 1)) return;
    float values[16] = {};
    std::copy_n(given.begin(), std::min({given.size(), std::size(values), size_t(property.rows * property.columns)}),
                values);
    WriteUniformValue(structure, parameter->location, parameter->type,
                      {values, size_t(parameter->rows * parameter->columns)});
}

/// Writes the material's properties into the uniforms, where they stay until programs are set again.
void GfxDeviceMetal::ApplyMaterialProperties(ShaderStage stage, const GpuProgramParameters& parameters) {
    for (const PropertyBlockProperty& property : m_MaterialProperties) {
        const std::span<const float> given = std::span(m_MaterialPropertyValues).subspan(size_t(property.offset));
        const auto dimension = TextureDimension(property.textureDimension);
        if (!dimension)
            WriteMaterialValue(m_Uniforms.GetStageValues(stage), parameters, property, given);
        else if (const auto* texture = parameters.FindTextureParam(property.name, dimension))
            m_Textures.Bind(stage, texture->unit, texture->samplerUnit, TextureID(std::bit_cast<uint32_t>(given[0])));
    }
}

void GfxDeviceMetal::BeforeDrawCall(bool) {
    Mtl::RenderCommandEncoder* encoder = GetEncoder();
    if (encoder && m_DrawingPrograms.IsComplete()) {
        auto prepare = [&](ShaderStage stage, const GpuProgramParameters& parameters) {
            WriteBuiltinValues(stage, parameters);
            ApplyMaterialProperties(stage, parameters);
            m_Uniforms.BindStage(*encoder, stage);
        };
        prepare(kShaderStageVertex, *m_DrawingPrograms.vertex.parameters);
        prepare(kShaderStageFragment, *m_DrawingPrograms.fragment.parameters);
        m_Uniforms.CommitDraw();
        m_Textures.SendBindings(*encoder, m_Frames.current);
    }
    m_MaterialProperties.clear();
    m_MaterialPropertyValues.clear();
}

// Fog

void GfxDeviceMetal::EnableFog(const GfxFogParams& fog) {
    m_FogParams = fog;
    const FogRecordMTL record = {
        GetFogParamsForPrograms(fog),
        {FloatToHalf(fog.color.r), FloatToHalf(fog.color.g), FloatToHalf(fog.color.b), FloatToHalf(fog.color.a)}};
    m_BuiltinParamValues.vectors[BuiltinVector("_glesFogColor")] = ToVector(fog.color);
    m_BuiltinParamValues.vectors[BuiltinVector("_glesFogParams")] = record.parameters;
    Change(m_FogRecord, record, m_Sent.fog);
}

void GfxDeviceMetal::DisableFog() {
    m_FogParams.mode = kFogDisabled;
    m_FogParams.density = 0;
}

/// Each change of fog takes a new record, since draws that wait for the GPU still read theirs.
void GfxDeviceMetal::SendFog(Mtl::RenderCommandEncoder& encoder) {
    const BufferSliceMTL record = m_FogRecords.Add(&m_FogRecord, sizeof m_FogRecord);
    encoder.SetBuffer(Mtl::Stage::Vertex, record.buffer, record.offset, kVertexFogBufferMTL);
    encoder.SetBuffer(Mtl::Stage::Fragment, record.buffer, record.offset + offsetof(FogRecordMTL, color),
                      kFragmentFogBufferMTL);
    m_Sent.fog = true;
}

// The encoder

void GfxDeviceMetal::ForgetEncoderState() {
    m_Sent = {.pass = m_Passes.GetPassCount()};
    m_Textures.ForgetEncoder();
}

Mtl::RenderCommandEncoder* GfxDeviceMetal::GetEncoder() {
    Mtl::RenderCommandEncoder* encoder = m_Passes.EnsureRenderEncoderMTL();
    if (m_Sent.pass != m_Passes.GetPassCount()) ForgetEncoderState();
    return encoder;
}

void GfxDeviceMetal::SetVertexStream(const std::shared_ptr<Mtl::Buffer>& buffer, size_t offset, int stream) {
    Mtl::RenderCommandEncoder* encoder = GetEncoder();
    const std::pair<const Mtl::Buffer*, size_t> wanted = {buffer.get(), offset};
    if (!encoder || m_Sent.streams[stream] == wanted) return;
    m_Sent.streams[stream] = wanted;
    encoder->SetBuffer(Mtl::Stage::Vertex, buffer, offset, kFirstStreamBufferMTL + stream);
}

/// Prefers the shader's own bindings, which number the attributes as its programs do: some callers pass the same
/// channels for every pass.
const VertexDescriptorEntryMTL& GfxDeviceMetal::GetMeshVertexDescriptor(const VertexChannelBindings& channels,
                                                                        const VertexLayoutMTL& layout) {
    if (!HasPrograms()) return m_VertexDescriptors.GetMeshVertexDescriptorMTL(channels, layout, &m_FixedFunction);
    return m_VertexDescriptors.GetMeshVertexDescriptorMTL(
        m_ShaderChannels.GetTargetMask() ? m_ShaderChannels : channels, layout, nullptr);
}

void GfxDeviceMetal::SendRasterState(Mtl::RenderCommandEncoder& encoder) {
    const GfxRasterState state = m_Raster ? m_Raster->description : GfxRasterState{CullMode::Off};
    // The winding also selects the stencil face.
    const bool isReversed = (m_IsMirrored == m_UserBackface) == m_InvertProjection;
    encoder.SetCullMode(state.cullMode == CullMode::Off     ? Mtl::CullMode::None
                        : state.cullMode == CullMode::Front ? Mtl::CullMode::Front
                                                            : Mtl::CullMode::Back);
    encoder.SetFrontFacingWinding(isReversed ? Mtl::Winding::CounterClockwise : Mtl::Winding::Clockwise);
    encoder.SetDepthBias(state.depthBias, state.slopeScaledDepthBias);
    encoder.SetTriangleFillMode(m_Wireframe ? Mtl::TriangleFillMode::Lines : Mtl::TriangleFillMode::Fill);
}

void GfxDeviceMetal::SendRenderStates(Mtl::RenderCommandEncoder& encoder,
                                      const std::shared_ptr<Mtl::RenderPipelineState>& pipeline) {
    if (m_Sent.pipeline != pipeline.get()) encoder.SetRenderPipelineState(pipeline);
    if (!m_Sent.depthStencil) {
        encoder.SetDepthStencilState(m_Pipelines.GetDepthStencilState({m_Depth, m_Stencil, m_InvertProjection}));
        encoder.SetStencilReferenceValue(m_StencilReference);
    }
    if (!m_Sent.raster) SendRasterState(encoder);
    m_Sent.pipeline = pipeline.get();
    m_Sent.depthStencil = m_Sent.raster = true;
}

bool GfxDeviceMetal::ApplyDrawState(const VertexDescriptorEntryMTL& descriptor, const VertexChannelBindings& channels) {
    m_DrawingPrograms = HasPrograms() ? m_Programs : PrepareFixedFunctionPrograms(channels);
    BeforeDrawCall(false);
    Mtl::RenderCommandEncoder* encoder = GetEncoder();
    if (!encoder || !m_DrawingPrograms.IsComplete()) return false;

    const FogMode fogMode = HasPrograms() ? std::max(m_FogParams.mode, kFogDisabled) : kFogDisabled;
    const std::shared_ptr<Mtl::RenderPipelineState>& pipeline = m_Pipelines.GetPipelineState(
        {m_DrawingPrograms.vertex.program, m_DrawingPrograms.fragment.program, &descriptor, m_Blend,
         m_Passes.GetFormats(), fogMode, m_Depth && m_Depth->description.depthWrite});
    if (!pipeline) return false;
    SendRenderStates(*encoder, pipeline);
    if (fogMode != kFogDisabled && !m_Sent.fog) SendFog(*encoder);
    if (descriptor.readsDefaultBuffer && !m_Sent.defaultAttributes) {
        encoder->SetBuffer(Mtl::Stage::Vertex, m_DefaultAttributes, 0, kDefaultAttributeBufferMTL);
        m_Sent.defaultAttributes = true;
    }
    return true;
}
