#include "Runtime/GfxDevice/gles/Buffers/QuadIndicesGLES.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/Geometry/VertexChannels.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <algorithm>

QuadIndicesGLES::QuadIndicesGLES() : m_Buffer(GL_ELEMENT_ARRAY_BUFFER) {}

int QuadIndicesGLES::Bind(int vertexCount) {
    if (m_Buffer) {
        m_Buffer.Bind();
    } else {
        TempVector<uint16_t> indices(kMaxQuadsPerDraw * kIndicesPerQuad);
        WriteSuccessiveQuads(indices.data());
        m_Buffer.Write(indices.data(), indices.size() * sizeof(uint16_t), GL_STATIC_DRAW);
    }
    return std::min(vertexCount / 4, kMaxQuadsPerDraw) * kIndicesPerQuad;
}
