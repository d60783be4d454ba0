#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Geometry/ImmediateVertices.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"

void GfxDeviceMetal::ImmediateBegin(PrimitiveTopology topology) {
    m_ImmediateTopology = topology;
    m_ImmediateVertices.clear();
}

void GfxDeviceMetal::ImmediateVertex(float x, float y, float z) {
    m_ImmediateVertex.position = {x, y, z};
    AddImmediateVertex(m_ImmediateVertices, m_ImmediateVertex, m_ImmediateTopology, [this] { ImmediateEnd(); });
}

void GfxDeviceMetal::ImmediateColor(float r, float g, float b, float a) {
    m_ImmediateVertex.color = ColorRGBA32::FromColorRGBAf({r, g, b, a});
}

void GfxDeviceMetal::ImmediateTexCoordAll(float x, float y, float z) {
    std::ranges::fill(m_ImmediateVertex.texCoords, Vector3f(x, y, z));
}

void GfxDeviceMetal::ImmediateTexCoord(int unit, float x, float y, float z) {
    if (unit < 0 || unit >= kImmediateTexCoordCountMTL)
        return ReportError("Invalid unit for GL texcoord (got %i but only 0..%i valid)", unit,
                           kImmediateTexCoordCountMTL - 1);
    m_ImmediateVertex.texCoords[unit] = {x, y, z};
}

void GfxDeviceMetal::ImmediateEnd() {
    if (m_ImmediateVertices.empty()) return;
    VertexChannelBindings channels = m_ShaderChannels;
    if (!HasPrograms()) {
        channels = {};
        channels.Bind(kShaderChannelVertex, kVertexInputPosition);
        channels.Bind(kShaderChannelNormal, kVertexInputNormal);
        channels.Bind(kShaderChannelColor, kVertexInputColor);
    }
    const VertexDescriptorEntryMTL& descriptor =
        m_VertexDescriptors.GetImmediateVertexDescriptorMTL(channels, HasPrograms() ? nullptr : &m_FixedFunction);
    m_DynamicVBO.DrawImmediate(m_ImmediateTopology, descriptor, channels, m_ImmediateVertices);
    m_ImmediateVertices.clear();
}
