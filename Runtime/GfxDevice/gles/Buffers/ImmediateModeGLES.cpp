#include "Runtime/Core/Report.h"
#include "Runtime/GfxDevice/Geometry/ImmediateVertices.h"
#include "Runtime/GfxDevice/GraphicsCaps.h"
#include "Runtime/GfxDevice/gles/DrawGLES.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include "Runtime/GfxDevice/gles/GfxDeviceGLES.h"
#include "Runtime/GfxDevice/gles/State/VertexAttributesGLES.h"
#include <cassert>
#include <cstddef>

void GfxDeviceGLES::ImmediateBegin(PrimitiveTopology topology) {
    m_ImmediateTopology = topology;
    m_ImmediateVertices.clear();
}

void GfxDeviceGLES::ImmediateVertex(float x, float y, float z) {
    m_ImmediateVertex.position = {x, y, z};
    AddImmediateVertex(m_ImmediateVertices, m_ImmediateVertex, m_ImmediateTopology, [this] { ImmediateEnd(); });
}

void GfxDeviceGLES::ImmediateColor(float r, float g, float b, float a) {
    auto pack = [](float value) { return FloatToInt<uint8_t>(std::min(value, 1.f) * 255); };
    m_ImmediateVertex.color = {pack(r), pack(g), pack(b), pack(a)};
}

void GfxDeviceGLES::ImmediateTexCoordAll(float x, float y, float z) {
    std::fill(std::begin(m_ImmediateVertex.texCoords), std::end(m_ImmediateVertex.texCoords), Vector3f(x, y, z));
}
void GfxDeviceGLES::ImmediateTexCoord(int unit, float x, float y, float z) {
    if (unit < 0 || unit >= kImmediateTexCoordCount) return ReportError("Invalid unit for texcoord");
    m_ImmediateVertex.texCoords[unit] = {x, y, z};
}

void GfxDeviceGLES::ImmediateEnd() {
    if (!m_ImmediateVertices.empty() && m_ImmediateTopology <= kPrimitiveLines)
        DrawImmediate(m_ImmediateVertices, m_ImmediateTopology);
    m_ImmediateVertices.clear();
}

void GfxDeviceGLES::DrawImmediate(std::span<const ImmediateVertexGLES> vertices, PrimitiveTopology topology) {
    DrawImmediateFrom(0, reinterpret_cast<uintptr_t>(vertices.data()), int(vertices.size()), topology);
}

void GfxDeviceGLES::DrawImmediateFrom(uint32_t buffer, uintptr_t position, int vertexCount,
                                      PrimitiveTopology topology) {
    assert(size_t(vertexCount) <= kMaxImmediateVertices);
    VertexAttributeGLES attributes[kVertexAttributeCount];
    auto feed = [&](int attribute, size_t offset, GLenum type, int count) {
        attributes[attribute] = {buffer, position + offset,       sizeof(ImmediateVertexGLES), type,
                                 count,  type == GL_UNSIGNED_BYTE};
    };
    feed(kPositionAttribute, offsetof(ImmediateVertexGLES, position), GL_FLOAT, 3);
    feed(kColorAttribute, offsetof(ImmediateVertexGLES, color), GL_UNSIGNED_BYTE, 4);
    feed(kNormalAttribute, offsetof(ImmediateVertexGLES, normal), GL_FLOAT, 3);
    for (int i = 0; i < std::min(gGraphicsCaps.maxTexCoords, kImmediateTexCoordCount); ++i)
        feed(kFirstTexCoordAttribute + i, offsetof(ImmediateVertexGLES, texCoords) + size_t(i) * sizeof(Vector3f),
             GL_FLOAT, 3);
    SetVertexAttributesGLES(attributes);
    SetVertexColorPresent(true);

    if (topology == kPrimitiveQuads)
        DrawIndicesGLES(kPrimitiveTriangles, m_QuadIndices.Bind(vertexCount), nullptr, vertexCount, true);
    else
        DrawVerticesGLES(topology, vertexCount, true);
}
