#pragma once
#include "Runtime/Core/Memory.h"
#include "Runtime/GfxDevice/GfxTypes.h"

constexpr size_t kMaxImmediateVertices = 2046; // per draw call

/// Adds a vertex in immediate mode. Before there are too many for one draw call, `draw` is called to draw and remove
/// them. That never takes a primitive apart, and strips go on where they were.
template <class Vertex, class Draw> void AddImmediateVertex(Vector<Vertex, MemLabel::GfxDevice>& vertices,
                                                            const Vertex& vertex, PrimitiveTopology topology,
                                                            Draw draw) {
    const size_t count = vertices.size();
    const size_t groupSize = topology == kPrimitiveTriangles ? 3 : 4; // vertices that stay in one draw call
    if (count % groupSize == 0 && count + groupSize > kMaxImmediateVertices) {
        const Vertex last[] = {vertices[count - 2], vertices[count - 1]}; // the next triangle of a strip needs both
        draw();
        if (topology == kPrimitiveTriangleStrip) vertices.assign(std::begin(last), std::end(last));
    }
    vertices.push_back(vertex);
}
