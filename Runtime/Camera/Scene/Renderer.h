#pragma once
#include "Runtime/Camera/Scene/BaseRenderer.h"
#include "Runtime/Camera/Scene/BatchInstance.h"
#include "Runtime/Core/MemberList.h"
#include "Runtime/Objects/Component.h"
#include <memory>

class LODGroup;

/// Base of the components that cameras draw. It keeps the materials, and keeps its node in the RendererScene in step
/// with its game object. A subclass draws, by DrawMeshSubset or the device's DynamicVBO, and says how large it is:
///
///     class Beam : public Renderer {
///         ENGINE_CLASS(Beam, Renderer, 1234)
///     public:
///         Beam() : Renderer(kRendererMesh) {}
///         void Render(int subsetIndex, const VertexChannelBindings& channels) override;
///         void SetLength(float length) { m_Length = length; BoundsChanged(); }
///     protected:
///         void UpdateLocalAABB() override { localAABB = {{}, {1, 1, m_Length}}; }
///     };
///
/// It enters the scene at the next UpdatePendingRenderers, and leaves it at once.
class Renderer : public Component, public BaseRenderer {
    ENGINE_CLASS(Renderer, Component, 25)
public:
    static constexpr MemLabel kMemLabel = MemLabel::Renderer;
    static constexpr int kNoSceneHandle = -1;

    // Materials: one for each sub-mesh that is drawn.
    int GetMaterialCount() const override { return int(m_Materials.size()); }
    PPtr<Material> GetMaterial(int index) const override { return m_Materials[size_t(index)]; }
    void SetMaterialCount(int count);
    void SetMaterialPPtr(int index, PPtr<Material> material) { m_Materials[size_t(index)] = material; }
    /// A copy that belongs to this renderer alone, made on first use. Missing slots up to the index are added.
    Material* GetInstantiatedMaterial(int index);
    PropertyBlock& GetOrCreateCustomProperties();

    // Static batching: the renderer draws parts of a combined mesh, placed by the batch's root.
    bool IsStaticallyBatched() const { return !m_SubsetIndices.empty(); }
    int GetSubsetIndex(int index) const override {
        return IsStaticallyBatched() ? int(m_SubsetIndices[size_t(index)]) : index;
    }
    virtual void SetSubsetIndex(int index, int subset);
    void ClearSubsetIndices();
    Transform& GetTransformForRendering() const;

    // Dynamic batching. The BatchRenderer hands consecutive batchable draws of one rendererType to the first of them.
    virtual bool IsBatchable() const { return false; }
    virtual void RenderMultiple(std::span<const BatchInstance> instances, const VertexChannelBindings& channels);

    // Membership of the scene
    bool IsEnabled() const { return m_Enabled; }
    void SetEnabled(bool enabled);
    bool IsRenderingAllowed() const { return m_AllowRendering; }
    void SetVisible(bool allowRendering); // a second switch, for the subclass
    bool ShouldBeInScene() const { return m_Enabled && m_AllowRendering && IsActive(); }
    bool IsInScene() const { return m_SceneHandle != kNoSceneHandle; }
    int GetSceneHandle() const { return m_SceneHandle; }
    void SetSceneHandle(int handle) { m_SceneHandle = handle; } // called by the scene when it moves the node
    void SetPendingSceneUpdate(bool pending);                   // asks for UpdateRenderer before the next cull
    virtual void UpdateRenderer();
    bool IsVisibleInScene() const { return isVisibleInScene; } // some camera sees it, or its shadow

    void BoundsChanged();
    void TransformChanged(int changes = 0); // TransformChange bits
    void LayerChanged();

    // Lighting
    bool GetUseLightProbes() const { return m_UseLightProbes; }
    void SetUseLightProbes(bool use) { m_UseLightProbes = use; }
    Vector3f GetLightProbeAnchorPosition(const Vector3f& boundsCenter) const;
    int lightProbeTetrahedronHint = -1; // where the last probe look-up ended

    // Sorting
    int GetSortingLayerID() const;
    int16_t GetSortingOrder() const { return m_SortingOrder; }
    void SetSortingOrder(int16_t order);

    void SetLODGroup(LODGroup* group); // called by the group that lists it; null for none

    int GetLayer() const override { return GetGameObject()->GetLayer(); }
    void UpdateTransformInfo() override;
    void RendererBecameVisible() override;
    void RendererBecameInvisible() override;

    void ResetFromContext() override { SetMaterialCount(1); }
    void CheckConsistency() override;
    void AwakeAfterLoad(AwakeMode mode) override;
    void Deactivate(DeactivateMode mode) override;
    void ReleaseMainThreadResources() override;
    void SetGameObjectMessagesMask(unsigned mask) override;

    static void CleanupClass();

protected:
    explicit Renderer(RendererType type);
    ~Renderer() override;

    virtual void UpdateLocalAABB() {} // writes localAABB, without any scale
    void RemoveFromScene();
    void RefreshSceneNode();

private:
    friend void UpdatePendingRenderers(bool onlyAbsent);
    void SyncSubsetIndicesWithMaterials();
    void UpdateSceneLODInfo();

    int m_SceneHandle = kNoSceneHandle;
    Vector<PPtr<Material>, MemLabel::Renderer> m_Materials;
    Vector<uint32_t, MemLabel::Renderer> m_SubsetIndices; // one for each material, or none
    PPtr<Transform> m_StaticBatchRoot;
    PPtr<Transform> m_LightProbeAnchor;
    MemberList<Renderer>::Node m_PendingNode{this};
    LODGroup* m_LODGroup = nullptr;
    std::unique_ptr<PropertyBlock> m_OwnedCustomProperties;
    uint32_t m_SortingLayerID = 0;
    int16_t m_SortingOrder = 0;
    int16_t m_SortingLayerValue = 0;
    bool m_Enabled = true;
    bool m_AllowRendering = true;
    bool m_UseLightProbes = false;
};

/// Null for an intermediate renderer.
inline Renderer* AsRendererComponent(BaseRenderer& renderer) {
    return renderer.rendererType == kRendererIntermediate ? nullptr : static_cast<Renderer*>(&renderer);
}

/// Once a frame, before culling: UpdateRenderer of all that asked for it. With onlyAbsent, of those that wait to enter
/// the scene.
void UpdatePendingRenderers(bool onlyAbsent = false);

/// The box of the game object's renderer in the game object's own space. False when it has none that may draw.
bool CalculateLocalBoundsFromRenderer(GameObject& gameObject, AABB& bounds);
