#pragma once
#include "Runtime/Camera/Scene/MeshIntermediateRenderer.h"
#include "Runtime/Terrain/Ground/HeightmapRenderer.h"

/// Draws one patch of ground with one material, for one render of one camera. A culled patch gets no mesh.
class QuadTreeNodeRenderer final : public MeshIntermediateRenderer {
public:
    /// Submits a new renderer to the camera, which owns it.
    static QuadTreeNodeRenderer& Create(const Settings& settings, Camera& camera, HeightmapRenderer& ground,
                                        HeightmapRenderer::Patch& patch);
    void Render(int subsetIndex, const VertexChannelBindings& channels) override;

    static void CreatePool();
    static void DestroyPool();
    static void* operator new(size_t size);
    static void operator delete(void* block);

private:
    QuadTreeNodeRenderer(HeightmapRenderer& ground, HeightmapRenderer::Patch& patch)
        : m_Ground(ground),
          m_Patch(patch) {}

    HeightmapRenderer& m_Ground;
    HeightmapRenderer::Patch& m_Patch;
};
