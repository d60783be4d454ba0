#pragma once
#include "Runtime/Core/LabelAllocator.h"
#include "Runtime/Objects/PPtr.h"
#include "Runtime/UI/CanvasRenderElement.h"

class Mesh;

namespace UI {

/// One draw call, or the place of a nested canvas in the drawing order.
struct CanvasBatch {
    InstanceID materialID = 0, textureID = 0;
    Canvas* nestedCanvas = nullptr;
    PPtr<Mesh> mesh{0};
    int subMesh = 0;
};

/// Turns a canvas's elements, given in hierarchy order, into as few draw calls as give the same picture. An element's
/// depth is how many changes of material or texture lie underneath it where it overlaps others; sorted by depth and
/// then by material and texture, runs of like elements become batches. Vertices are transformed and tinted here, so
/// that drawing needs no state for single elements.
///
/// It owns the meshes, and refills them on the next build. One holds at most 65,535 vertices, so a batch that would
/// have more is split between two elements; a single element with more is reported and not drawn.
class CanvasBatchBuilder {
public:
    static constexpr uint32_t kMostVertices = UINT16_MAX;

    void BuildBatches(std::span<const CanvasRenderElement> elements, float canvasAlpha);
    void ClearBatchMeshes(); // destroys the meshes

    std::span<const CanvasBatch> GetBatches() const { return m_Batches; } // in the order of drawing
    const MinMaxAABB& GetBounds() const { return m_Bounds; } // bounding box of all vertices, in canvas space
    uint32_t GetBuildCount() const { return m_BuildCount; }  // number of builds so far, for profiling

private:
    struct Run;
    Mesh& GetOrCreateBatchMesh(size_t index);
    void FillMesh(Mesh& mesh, std::span<const Run> runs, uint32_t vertexCount, float canvasAlpha);

    Vector<CanvasBatch, MemLabel::DynamicArray> m_Batches;
    Vector<PPtr<Mesh>, MemLabel::DynamicArray> m_BatchMeshes;
    MinMaxAABB m_Bounds;
    uint32_t m_BuildCount = 0;
};

} // namespace UI
