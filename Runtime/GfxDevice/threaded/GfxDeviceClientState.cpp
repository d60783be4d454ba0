// Render state and transforms. Programs read the client's built-in values, so it computes them just as real devices do.
#include "Runtime/GfxDevice/FixedFunction/FixedFunction.h"
#include "Runtime/GfxDevice/threaded/GfxDeviceClient.h"

static constexpr int kBuiltinLightCount = BuiltinVector("ulmar_LightPosition0") - BuiltinVector("ulmar_LightColor0");

/// Leaves the matrices as they are: real devices keep theirs too.
void GfxDeviceClient::InvalidateState() {
    m_FogParams = {kFogUnknown, {-1, -1, -1, -1}, -1, -1, -1};
    m_ShaderStageRecord = {};
    Send<GfxCommand::InvalidateState>();
}

const DeviceBlendState* GfxDeviceClient::CreateBlendState(const GfxBlendState& state) {
    return m_BlendStates.Get(state, [this](ClientBlendState& record) { Send<GfxCommand::CreateBlendState>(&record); });
}
const DeviceDepthState* GfxDeviceClient::CreateDepthState(const GfxDepthState& state) {
    return m_DepthStates.Get(state, [this](ClientDepthState& record) { Send<GfxCommand::CreateDepthState>(&record); });
}
const DeviceStencilState* GfxDeviceClient::CreateStencilState(const GfxStencilState& state) {
    return m_StencilStates.Get(state,
                               [this](ClientStencilState& record) { Send<GfxCommand::CreateStencilState>(&record); });
}
const DeviceRasterState* GfxDeviceClient::CreateRasterState(const GfxRasterState& state) {
    return m_RasterStates.Get(state,
                              [this](ClientRasterState& record) { Send<GfxCommand::CreateRasterState>(&record); });
}

void GfxDeviceClient::SetScissorRect(const RectInt& rect) {
    m_IsScissorEnabled = true;
    m_ScissorRect = rect;
    Send<GfxCommand::SetScissorRect>(rect);
}

void GfxDeviceClient::DisableScissor() {
    m_IsScissorEnabled = false;
    Send<GfxCommand::DisableScissor>();
}

// Transforms

void GfxDeviceClient::SetWorldMatrix(const Matrix4x4f& matrix) {
    NoteWorldMatrix(matrix);
    Send<GfxCommand::SetWorldMatrix>(matrix);
}

void GfxDeviceClient::SetViewMatrix(const Matrix4x4f& matrix) {
    Send<GfxCommand::SetViewMatrix>(matrix);
    m_BuiltinParamValues.View() = matrix;
    m_BuiltinParamValues.ViewProjection() = m_BuiltinParamValues.Projection() * matrix;
    NoteWorldMatrix({});
}

void GfxDeviceClient::SetProjectionMatrix(const Matrix4x4f& matrix) {
    Send<GfxCommand::SetProjectionMatrix>(matrix);
    m_ProjectionMatrix = matrix;
    UpdateDeviceProjection();
}

void GfxDeviceClient::UpdateDeviceProjection() {
    Matrix4x4f& deviceProjection = m_BuiltinParamValues.Projection() = m_ProjectionMatrix;
    AdjustProjectionForZeroToOneDepth(deviceProjection, m_UsesOpenGLTextureCoords, m_InvertProjection);
    m_BuiltinParamValues.ViewProjection() = deviceProjection * m_BuiltinParamValues.View();
}

void GfxDeviceClient::SetInvertProjectionMatrix(bool invert) {
    if (invert == m_InvertProjection) return;
    GfxDevice::SetInvertProjectionMatrix(invert);
    UpdateDeviceProjection();
    Send<GfxCommand::SetInvertProjectionMatrix>(invert);
}

void GfxDeviceClient::GetWorldViewMatrix(Matrix4x4f& out) {
    if (std::exchange(m_IsWorldViewDirty, false)) m_WorldViewMatrix = m_BuiltinParamValues.View() * m_WorldMatrix;
    out = m_WorldViewMatrix;
}

void GfxDeviceClient::SetInverseScale(float scale) {
    GfxDevice::SetInverseScale(scale);
    Send<GfxCommand::SetInverseScale>(scale);
}

// Lights and fog

void GfxDeviceClient::DisableLights(int startIndex) {
    for (int i = std::max(startIndex, 0); i < kBuiltinLightCount; ++i) {
        m_BuiltinParamValues.vectors[BuiltinVector("ulmar_LightColor0") + i] = {0, 0, 0, 0};
        m_BuiltinParamValues.vectors[BuiltinVector("ulmar_LightPosition0") + i] = {0, 0, 1, 0};
    }
    Send<GfxCommand::DisableLights>(startIndex);
}

void GfxDeviceClient::SetLight(int index, const GfxVertexLight& light) {
    if (index < 0 || index >= kBuiltinLightCount) return;
    SetupFixedFunctionLight(m_BuiltinParamValues, index, light);
    Send<GfxCommand::SetLight>(index, light);
}

void GfxDeviceClient::SetAmbient(const ColorRGBAf& color) {
    m_BuiltinParamValues.vectors[BuiltinVector("glstate_lightmodel_ambient")] = ToVector(color);
    Send<GfxCommand::SetAmbient>(color);
}

void GfxDeviceClient::EnableFog(const GfxFogParams& fog) {
    Send<GfxCommand::EnableFog>(fog);
    m_FogParams = fog;
    if (m_Recording) m_RecordingState.fogOffset = int(m_RecordingState.queue.GetCurrentSize() - sizeof fog);
}

void GfxDeviceClient::DisableFog() {
    Send<GfxCommand::DisableFog>();
    NoteFogDisabled();
    if (m_Recording) m_RecordingState.fogOffset = DisplayListRecordingState::kFogWasDisabled;
}
