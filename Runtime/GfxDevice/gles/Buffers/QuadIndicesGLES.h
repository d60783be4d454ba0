#pragma once
#include "Runtime/GfxDevice/gles/Buffers/BufferGLES.h"

/// A static index buffer that draws each four vertices as a quad of two triangles. It is filled on first use.
class QuadIndicesGLES {
public:
    QuadIndicesGLES();
    /// Binds the buffer and returns how many indices to draw, up to the number of quads that 16 bits can index.
    int Bind(int vertexCount);
    void Forget() { m_Buffer.Forget(); }

private:
    BufferGLES m_Buffer;
};
