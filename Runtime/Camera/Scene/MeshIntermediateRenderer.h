#pragma once
#include "Runtime/Camera/Scene/IntermediateRenderer.h"

class Mesh;

/// Draws one sub-mesh for a frame. These come and go in thousands, so they live in a pool.
class MeshIntermediateRenderer : public IntermediateRenderer {
public:
    static void* operator new(size_t size); // a larger subclass brings its own pool
    static void operator delete(void* block);

    void Initialize(const Settings& settings, Mesh* mesh, int subMeshIndex); // without a mesh it draws nothing
    Mesh* GetMesh() const { return m_Mesh; }

    void Render(int subsetIndex, const VertexChannelBindings& channels) override;
    int GetSubsetIndex(int) const override { return m_SubMeshIndex; }
    void OnAssetDeleted() override { m_Mesh = nullptr; }

private:
    Mesh* m_Mesh = nullptr;
    int m_SubMeshIndex = 0;
};

/// A MeshIntermediateRenderer with an order among those at the same distance: the batches of one canvas.
class MeshIntermediateRendererWithDistanceSortingOrder : public MeshIntermediateRenderer {
public:
    static void* operator new(size_t size);
    static void operator delete(void* block);

    explicit MeshIntermediateRendererWithDistanceSortingOrder(uint16_t order) : m_DistanceSortingOrder(order) {}
    uint16_t GetDistanceSortingOrder() const override { return m_DistanceSortingOrder; }

private:
    uint16_t m_DistanceSortingOrder;
};

// Each makes a renderer and submits it to the camera, or with null to every camera.
MeshIntermediateRenderer& CreateMeshIntermediateRenderer(const IntermediateRenderer::Settings& settings, Mesh* mesh,
                                                         int subMeshIndex, Camera* camera);
/// With the mesh's own bounds in place of those of the settings.
MeshIntermediateRenderer& CreateMeshIntermediateRendererFromMesh(IntermediateRenderer::Settings settings, Mesh* mesh,
                                                                 int subMeshIndex, Camera* camera);
MeshIntermediateRenderer&
CreateMeshIntermediateRendererWithDistanceSortingOrder(const IntermediateRenderer::Settings& settings, Mesh* mesh,
                                                       int subMeshIndex, uint16_t order, Camera* camera);

void CreateMeshIntermediateRendererPools();
void DestroyMeshIntermediateRendererPools();
