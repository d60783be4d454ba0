#pragma once
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Particles/ParticleMesh.h"
#include "Runtime/Particles/Rendering/ParticleRenderSettings.h"

class BillboardBuilder;
class DrawnParticles;
class ParticleSystem;
struct BillboardView;

/// Draws the ParticleSystem of its game object, and those below it that have no renderer of their own. The geometry is
/// built anew for each draw, straight into the device's dynamic vertex buffer; small systems share a draw call.
class ParticleSystemRenderer : public Renderer {
    ENGINE_CLASS(ParticleSystemRenderer, Renderer, 199)
public:
    static constexpr int kMaxMeshes = 4;
    static constexpr size_t kMaxBillboardsPerDraw = 5333;

    ParticleSystemRenderer();

    const ParticleRenderSettings& GetSettings() const { return m_Settings; }
    float GetMeshReach() const;              // from a particle of size 1 to the farthest corner of the meshes' bounds
    void SetLocalBounds(const AABB& bounds); // relative to the transform's position and rotation, without its scale

    void Render(int subsetIndex, const VertexChannelBindings& channels) override;
    bool IsBatchable() const override { return m_Settings.renderMode != ParticleSystemRenderMode::Mesh; }
    void RenderMultiple(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) override {
        RenderBatch(instances, channels);
    }
    float GetSortingFudge() const override { return m_Settings.sortingFudge; }

    void UpdateRenderer() override;
    void UpdateTransformInfo() override;
    void RendererBecameVisible() override;
    void RendererBecameInvisible() override;

    void OnDidModifyMesh();
    void OnDidModifyMeshDelete(Mesh* mesh);

    void ResetToDefaults() override;
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void ReleaseMainThreadResources() override;

private:
    struct Share;

    ParticleSystem* FindSystem() const;
    static void RenderBatch(std::span<const BatchInstance> instances, const VertexChannelBindings& channels);
    static void DrawGroup(std::span<const Share> group, const BillboardView& view,
                          const VertexChannelBindings& channels);
    void DrawAlone(ParticleSystem& system, const BillboardView& view, const VertexChannelBindings& channels) const;
    BillboardBuilder MakeBuilder(const DrawnParticles& drawn, const BillboardView& view) const;

    ParticleRenderSettings m_Settings;
    PPtr<Mesh> m_Meshes[kMaxMeshes]; // only those with exactly one sub-mesh are drawn
    ParticleMesh m_CachedMeshes[kMaxMeshes];
    AABB m_LocalBounds;
};
