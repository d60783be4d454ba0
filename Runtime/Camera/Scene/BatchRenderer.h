#pragma once
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Camera/Scene/BatchInstance.h"
#include <cassert>

/// Collects consecutive draws of one renderer type with one pass, for the type's own Renderer::RenderMultiple. What
/// can't be merged is drawn at once. Flush before any state of the device changes, and at the end.
class BatchRenderer {
public:
    BatchRenderer();
    ~BatchRenderer() { assert(m_Instances.empty()); }
    BatchRenderer(const BatchRenderer&) = delete;
    void Add(BaseRenderer& renderer, int subsetIndex, const VertexChannelBindings& channels,
             const Matrix4x4f& worldMatrix, int transformType);
    void Flush();

private:
    Vector<BatchInstance, MemLabel::BatchedGeometry> m_Instances; // keeps its memory from batch to batch
    const VertexChannelBindings* m_Channels = nullptr;
    RendererType m_RendererType = kRendererNone;
};
