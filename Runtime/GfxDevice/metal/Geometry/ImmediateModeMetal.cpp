#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/metal/GfxDeviceMetal.h"

void GfxDeviceMetal::ImmediateBegin(PrimitiveTopology topology) {
    m_ImmediateTopology = topology;
    m_ImmediateVertices.clear();
}

void GfxDeviceMetal::ImmediateVertex(float x, float y, float z) {
    constexpr size_t kMaxVerticesPerDraw = 2046;
    const size_t count = m_ImmediateVertices.size();
    const size_t groupSize = m_ImmediateTopology == kPrimitiveTriangles ? 3 : 4; // vertices that stay in one draw call
    if (count % groupSize == 0 && count + groupSize > kMaxVerticesPerDraw) {
        // The next triangle of a strip needs the last two corners of this one.
        const ImmediateVertexMTL last[] = {m_ImmediateVertices[count - 2], m_ImmediateVertices[count - 1]};
        ImmediateEnd();
        if (m_ImmediateTopology == kPrimitiveTriangleStrip)
            m_ImmediateVertices.assign(std::begin(last), std::end(last));
    }
    m_ImmediateVertex.position = {x, y, z};
    m_ImmediateVertices.push_back(m_ImmediateVertex);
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
