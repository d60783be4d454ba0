#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

// All draw calls of the OpenGL ES devices. Set the vertex attributes first (VertexAttributesGLES.h): these functions
// have the device apply all other pending state, draw, and count the call in the statistics. Quads have to be
// triangulated before.

void SetVertexColorPresent(bool present); // false: fixed-function materials use the device's colour instead

void DrawVerticesGLES(PrimitiveTopology topology, int vertexCount, bool immediateMode = false);
/// indices points into memory, or is a byte offset into the bound index buffer.
void DrawIndicesGLES(PrimitiveTopology topology, int indexCount, const void* indices, int vertexCount,
                     bool immediateMode = false);
