#pragma once
#include "Runtime/GfxDevice/gles/Buffers/BufferGLES.h"

/// Indices that draw vertices, four by four, as quads. They are made when something is first drawn with them.
class QuadIndicesGLES {
public:
    QuadIndicesGLES();
    /// How many to draw for that many vertices: as many as 16 bits can count.
    int Bind(int vertexCount);
    void Forget() { m_Buffer.Forget(); }

private:
    BufferGLES m_Buffer;
};
