#pragma once
#include "Runtime/Camera/Scene/Renderer.h"

class Mesh;

/// Draws the mesh that the MeshFilter (or text mesh) beside it provides, one sub-mesh for each material. World
/// matrices carry no non-uniform scale, so under such a scale it draws a private copy of the mesh that has the scale
/// baked in.
class MeshRenderer : public Renderer {
    ENGINE_CLASS(MeshRenderer, Renderer, 23)
public:
    MeshRenderer() : Renderer(kRendererMesh) {}

    PPtr<Mesh> GetSharedMesh() const { return m_SharedMesh; }
    void SetSharedMesh(PPtr<Mesh> mesh);
    Mesh* GetMeshForRendering(); // the shared mesh or its scaled copy; null without a mesh

    void Render(int subsetIndex, const VertexChannelBindings& channels) override;
    bool IsBatchable() const override { return true; }
    void RenderMultiple(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) override;
    int GetStaticBatchIndex() const override;
    uint32_t GetSortingMeshID() const override;
    void SetSubsetIndex(int index, int subset) override;

    void UpdateTransformInfo() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override;

    void OnTransformChanged(int changes);
    void OnDidModifyMesh();
    void OnDidModifyMeshBounds() { TransformChanged(); }
    void OnDidModifyMeshDelete(Mesh*);

protected:
    void UpdateLocalAABB() override;

private:
    struct ScaledMesh : Labeled<MemLabel::Renderer> {
        Matrix4x4f scale;
        PPtr<Mesh> mesh{0};
    };
    void UpdateCachedMesh();
    void UpdateScaledMesh();
    void ClearScaledMesh();

    Mesh* m_CachedMesh = nullptr;
    std::unique_ptr<ScaledMesh> m_ScaledMesh;
    bool m_ScaleCheckPending = true;
    bool m_MeshModified = false; // true if it has changed since the scaled copy was made
    PPtr<Mesh> m_SharedMesh{0};
    MemberList<Object>::Node m_MeshUserNode{this};
};
