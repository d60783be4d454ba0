#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Camera/Scene/LODGroup.h"
#include "Runtime/Camera/Scene/RendererScene.h"
#include "Runtime/GfxDevice/GfxDevice.h"
#include "Runtime/Math/Geometry/Bounds.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Shaders/Material.h"
#include "Runtime/Shaders/PropertyBlock.h"
#include "Runtime/Transfer/Transfer.h"
#include <numeric>

static InstanceID s_IdentityRoot; // the root of static batches that name none

Renderer::Renderer(RendererType type) : BaseRenderer(type) {}
Renderer::~Renderer() = default;

void Renderer::CleanupClass() { s_IdentityRoot = 0; }

template <class Kind> void Renderer::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.Transfer(m_Enabled, "m_Enabled", kHiddenField);
    transfer.Transfer(castShadows, "m_CastShadows");
    transfer.Transfer(receiveShadows, "m_ReceiveShadows");
    transfer.Transfer(lightmapIndex, "m_LightmapIndex", kHiddenField | kNotAnimated);
    transfer.Transfer(lightmapTilingOffset, "m_LightmapTilingOffset", kHiddenField | kNotAnimated);
    transfer.Transfer(m_Materials, "m_Materials");
    transfer.Transfer(m_SubsetIndices, "m_SubsetIndices", kHiddenField);
    transfer.Transfer(m_StaticBatchRoot, "m_StaticBatchRoot", kHiddenField);
    transfer.Transfer(m_UseLightProbes, "m_UseLightProbes");
    transfer.Align();
    transfer.Transfer(m_LightProbeAnchor, "m_LightProbeAnchor");
    transfer.Align();
    transfer.Transfer(m_SortingLayerID, "m_SortingLayerID", kHiddenField);
    transfer.Transfer(m_SortingOrder, "m_SortingOrder", kHiddenField);
    transfer.Align();
}
IMPLEMENT_TRANSFER(Renderer)

void Renderer::CheckConsistency() {
    Super::CheckConsistency();
    SyncSubsetIndicesWithMaterials();
}

void Renderer::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    m_SortingLayerValue = int16_t(m_SortingLayerID ? GetTagManager().ValueOfSortingLayerUniqueID(m_SortingLayerID) : 0);
    sortingKey = MakeSortingKey(m_SortingLayerValue, m_SortingOrder);
    transformDirty = boundsDirty = true; // no message tells an inactive renderer that it moved
    if (!(mode & kAwakeFromFile)) SetVisible(m_AllowRendering);
    SetPendingSceneUpdate(!IsDestroyed() && IsActive());
}

void Renderer::Deactivate(DeactivateMode mode) {
    RemoveFromScene();
    SetPendingSceneUpdate(false);
    Super::Deactivate(mode);
}

void Renderer::ReleaseMainThreadResources() {
    if (m_LODGroup) m_LODGroup->RemoveRendererFromLODGroup(*this);
    isVisibleInScene = false; // no message is sent, as the game object may be gone
    RemoveFromScene();
    SetPendingSceneUpdate(false);
    Super::ReleaseMainThreadResources();
}

// ---- Materials

void Renderer::SetMaterialCount(int count) {
    if (count == GetMaterialCount()) return;
    m_Materials.resize(size_t(count));
    SyncSubsetIndicesWithMaterials();
    BoundsChanged();
}

Material* Renderer::GetInstantiatedMaterial(int index) {
    if (index < 0) return nullptr;
    Material* shared = index < GetMaterialCount() ? GetMaterial(index).Deref() : nullptr;
    Material* own = Material::GetInstantiated(shared, this);
    if (own != shared) {
        SetMaterialCount(std::max(GetMaterialCount(), index + 1));
        SetMaterialPPtr(index, own);
    }
    return own;
}

PropertyBlock& Renderer::GetOrCreateCustomProperties() {
    if (!m_OwnedCustomProperties) m_OwnedCustomProperties = std::make_unique<PropertyBlock>();
    customProperties = m_OwnedCustomProperties.get();
    return *customProperties;
}

// ---- Batching

static void ExtendWithOwnIndices(Vector<uint32_t, MemLabel::Renderer>& indices, size_t count) {
    const size_t kept = std::min(indices.size(), count);
    indices.resize(count);
    std::iota(indices.begin() + ptrdiff_t(kept), indices.end(), uint32_t(kept));
}

void Renderer::SetSubsetIndex(int index, int subset) {
    ExtendWithOwnIndices(m_SubsetIndices, m_Materials.size());
    if (size_t(index) < m_SubsetIndices.size()) m_SubsetIndices[size_t(index)] = uint32_t(subset);
    TransformChanged(); // the batch's root places it from now on
}

void Renderer::SyncSubsetIndicesWithMaterials() {
    if (!IsStaticallyBatched() || m_SubsetIndices.size() == m_Materials.size()) return;
    ExtendWithOwnIndices(m_SubsetIndices, m_Materials.size());
    TransformChanged();
}

void Renderer::ClearSubsetIndices() {
    m_SubsetIndices = decltype(m_SubsetIndices)();
    TransformChanged();
}

static Transform& GetIdentityRoot() {
    if (Transform* root = PPtr<Transform>(s_IdentityRoot)) return *root;
    Transform* root = NewGameObjectWithHideFlags("", false, kHideAndDontSave, {})->GetTransform();
    s_IdentityRoot = root->GetInstanceID();
    return *root;
}

Transform& Renderer::GetTransformForRendering() const {
    if (!IsStaticallyBatched()) return *GetGameObject()->GetTransform();
    Transform* root = m_StaticBatchRoot;
    return root ? *root : GetIdentityRoot();
}

void Renderer::RenderMultiple(std::span<const BatchInstance> instances, const VertexChannelBindings& channels) {
    for (const BatchInstance& instance : instances) {
        GetGfxDevice().SetWorldMatrixAndType(instance.worldMatrix, instance.transformType);
        instance.renderer->Render(instance.subsetIndex, channels);
    }
}

// ---- Transform and bounds

void Renderer::UpdateTransformInfo() {
    const Transform& transform = GetTransformForRendering();
    inverseScale = 1;
    transformType = transform.GetLocalToWorldMatrixCached(worldMatrix);
    UpdateLocalAABB(); // always, as localAABB may have the last non-uniform scale
    worldAABB = TransformAABB(localAABB, worldMatrix);
    if (transformType == kNoScale) return;

    Matrix4x4f scaleOnly;
    float uniformScale = 1;
    const int scaleKind = transform.GetMatrixAndScale(worldMatrix, scaleOnly, uniformScale);
    inverseScale = 1 / uniformScale;
    if (scaleKind & kNonUniformScale) localAABB = TransformAABB(localAABB, scaleOnly);
}

void Renderer::BoundsChanged() {
    boundsDirty = true;
    if (IsInScene()) GetRendererScene().QueueBoundsUpdate(m_SceneHandle);
}

void Renderer::TransformChanged(int) {
    transformDirty = true;
    BoundsChanged();
}

Vector3f Renderer::GetLightProbeAnchorPosition(const Vector3f& boundsCenter) const {
    const Transform* anchor = m_LightProbeAnchor;
    return anchor ? anchor->GetPosition() : boundsCenter;
}

bool CalculateLocalBoundsFromRenderer(GameObject& gameObject, AABB& bounds) {
    Renderer* renderer = gameObject.FindComponent<Renderer>();
    if (!renderer || !renderer->IsActive() || !renderer->IsRenderingAllowed()) return false;
    const TransformInfo& info = renderer->GetTransformInfo();
    bounds = TransformAABB(info.localAABB, gameObject.GetTransform()->GetWorldToLocalMatrix() * info.worldMatrix);
    return true;
}

// ---- Sorting

int Renderer::GetSortingLayerID() const {
    return m_SortingLayerValue ? int(GetTagManager().UserIDOfSortingLayerValue(m_SortingLayerValue)) : 0;
}

void Renderer::SetSortingOrder(int16_t order) {
    m_SortingOrder = order;
    sortingKey = MakeSortingKey(m_SortingLayerValue, order);
}

// ---- The scene

void Renderer::SetEnabled(bool enabled) {
    m_Enabled = enabled;
    SetVisible(m_AllowRendering);
}

void Renderer::SetVisible(bool allowRendering) {
    m_AllowRendering = allowRendering;
    if (IsInScene() == ShouldBeInScene()) return;
    if (!IsInScene()) {
        SetPendingSceneUpdate(true);
        return;
    }
    SetPendingSceneUpdate(false); // first: a script that hears OnBecameInvisible may switch it on again
    RemoveFromScene();
    InvokeEventListeners(ObjectEvent::BecameInvisible);
}

void Renderer::SetPendingSceneUpdate(bool pending) {
    if (!pending)
        m_PendingNode.Leave();
    else if (!m_PendingNode.IsInList())
        GetRendererScene().GetPendingRenderers().Add(m_PendingNode);
}

void UpdatePendingRenderers(bool onlyAbsent) {
    TempVector<Renderer*> pending;
    GetRendererScene().GetPendingRenderers().ForEach([&](Renderer& renderer) {
        if (!onlyAbsent || !renderer.IsInScene()) pending.push_back(&renderer);
    });
    // The latest first. Node order is the last sort key of the render loops, so it can decide what is on top.
    for (size_t i = pending.size(); i-- > 0;) {
        Renderer& renderer = *pending[i];
        if (!renderer.m_PendingNode.IsInList()) continue;
        renderer.m_PendingNode.Leave();
        renderer.UpdateRenderer();
    }
}

void Renderer::UpdateRenderer() {
    if (!ShouldBeInScene()) {
        RemoveFromScene();
        return;
    }
    if (!IsInScene()) m_SceneHandle = GetRendererScene().AddRenderer(*this);
    if (!IsInScene()) { // refused while a camera culls or renders
        SetPendingSceneUpdate(true);
        return;
    }
    isRemoved = false;
    RefreshSceneNode();
}

void Renderer::RemoveFromScene() {
    if (!IsInScene()) return;
    GetRendererScene().RemoveRenderer(std::exchange(m_SceneHandle, kNoSceneHandle));
    isRemoved = true;
    if (isVisibleInScene) RendererBecameInvisible();
}

void Renderer::RefreshSceneNode() {
    if (!IsInScene()) return;
    GetRendererScene().SetBounds(m_SceneHandle, GetWorldAABB());
    SetGameObjectMessagesMask(GetGameObject()->GetMessagesMask());
    LayerChanged();
    UpdateSceneLODInfo();
}

void Renderer::SetGameObjectMessagesMask(unsigned mask) {
    if (IsInScene()) GetRendererScene().GetNode(m_SceneHandle).wantsWillRenderObject = mask & kWantsOnWillRenderObject;
}

void Renderer::LayerChanged() {
    if (IsInScene()) GetRendererScene().GetNode(m_SceneHandle).layer = GetLayer();
}

void Renderer::SetLODGroup(LODGroup* group) {
    if (m_LODGroup && group && group != m_LODGroup) m_LODGroup->RemoveRendererFromLODGroup(*this);
    m_LODGroup = group;
    UpdateSceneLODInfo();
}

void Renderer::UpdateSceneLODInfo() {
    if (!IsInScene()) return;
    SceneNode& node = GetRendererScene().GetNode(m_SceneHandle);
    node.lodGroupIndex = m_LODGroup ? m_LODGroup->GetIndex() : 0;
    node.lodMask = m_LODGroup ? m_LODGroup->GetLODMaskForRenderer(*this) : 0;
}

void Renderer::RendererBecameVisible() {
    BaseRenderer::RendererBecameVisible();
    InvokeEventListeners(ObjectEvent::BecameVisible);
    if (!IsDestroyed()) SendMessageToGameObject(kOnBecameVisible());
}

void Renderer::RendererBecameInvisible() {
    BaseRenderer::RendererBecameInvisible();
    SendMessageToGameObject(kOnBecameInvisible());
    if (!IsDestroyed()) InvokeEventListeners(ObjectEvent::BecameInvisible);
}
