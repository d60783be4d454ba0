#pragma once
#include "Runtime/GfxDevice/GfxTypes.h"

// The calls that draw. Attributes are set before; these make the device send everything else that is pending, and
// count.

void SetVertexColorPresent(bool present); // or materials without programs take the device's colour

void DrawVerticesGLES(PrimitiveTopology topology, int vertexCount, bool immediateMode = false);
/// indices: in memory, or a position in the bound index buffer. No quads.
void DrawIndicesGLES(PrimitiveTopology topology, int indexCount, const void* indices, int vertexCount,
                     bool immediateMode = false);
