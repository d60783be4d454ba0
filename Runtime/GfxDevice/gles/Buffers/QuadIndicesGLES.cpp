#include "Runtime/GfxDevice/gles/Buffers/QuadIndicesGLES.h"
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/gles/GLFunctions.h"
#include <algorithm>

static constexpr int kMaxQuads = 16380;

QuadIndicesGLES::QuadIndicesGLES() : m_Buffer(GL_ELEMENT_ARRAY_BUFFER) {}

int QuadIndicesGLES::Bind(int vertexCount) {
    if (m_Buffer) {
        m_Buffer.Bind();
    } else {
        TempVector<uint16_t> indices;
        indices.reserve(kMaxQuads * 6);
        for (int i = 0; i < kMaxQuads * 4; i += 4)
            for (int corner : {1, 2, 0, 2, 3, 0}) indices.push_back(uint16_t(i + corner));
        m_Buffer.Write(indices.data(), indices.size() * sizeof(uint16_t), GL_STATIC_DRAW);
    }
    return std::min(vertexCount / 4, kMaxQuads) * 6;
}
