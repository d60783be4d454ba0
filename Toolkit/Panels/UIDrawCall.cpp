/*
 * Turns the vertex lists of a panel into a mesh, and pools the game objects that render such
 * meshes. Create takes an object from the pool or makes a new one; once its lists are filled,
 * UpdateGeometry checks, uploads and empties them. Destroy returns the object to the pool while
 * the game plays, and OnDisable then drops what belonged to its last user. The active and inactive
 * lists, the index buffer cache and the shader property IDs are static, so the draw calls share
 * them.
 */
#include "Toolkit/Panels/UIDrawCall.h"
#include "ScriptApi/Graphics/MeshFilter.h"
#include "ScriptApi/Graphics/MeshRenderer.h"
#include "ScriptApi/Object/Attributes.h"
#include "ScriptApi/Services/Application.h"
#include "ScriptApi/Services/Debug.h"
#include "ScriptCore/Format.h"
#include "Toolkit/Core/FixedTexts.h"
#include "Toolkit/Panels/UIPanel.h"
#include "Toolkit/Utilities/BrixTools.h"
#include <cassert>

namespace UlmarEngine::Brix {

constexpr int kQuadVertices = 4, kQuadIndices = 6;

void UIDrawCall::Describe(Description<UIDrawCall>& type) {
    type.Class<ScriptBehaviour>("UIDrawCall", ExecuteInEditMode(), AddComponentMenu{"Brix/Internal/Draw Call"});
    type.Method("Awake", &UIDrawCall::Awake);
    type.Method("OnEnable", &UIDrawCall::OnEnable);
    type.Method("OnDisable", &UIDrawCall::OnDisable);
    type.Method("OnDestroy", &UIDrawCall::OnDestroy);
    type.Method("OnWillRenderObject", &UIDrawCall::OnWillRenderObject);
    type.ResetStatics(ResetStatics);
}

void UIDrawCall::ResetStatics() {
    mActiveList.Release();
    mInactiveList.Release();
    mCache = {};
    ClipRange = {};
    ClipArgs = {};
    WorldToPanel = {};
}

// Messages

void UIDrawCall::Awake() {
    // The IDs are static, so the first Awake looks them up for the later draw calls as well.
    // ResetStatics empties ClipRange, which makes the next Awake do it again.
    if (!ClipRange.empty()) return;
    for (const char* property : FixedTexts::kClipRangeProperties) ClipRange.Add(Shader::PropertyToID(property));
    for (const char* property : FixedTexts::kClipArgsProperties) ClipArgs.Add(Shader::PropertyToID(property));
    for (const char* property : FixedTexts::kWorldToPanelProperties) WorldToPanel.Add(Shader::PropertyToID(property));
    ClipTexture = Shader::PropertyToID(FixedTexts::kClipTextureProperty);
    ClipSharpness = Shader::PropertyToID(FixedTexts::kClipSharpnessProperty);
}

// OnDisable has destroyed the material, so a draw call that comes back from the pool must build
// another.
void UIDrawCall::OnEnable() { mRebuildMat = true; }

void UIDrawCall::OnDisable() {
    // An inverted range, with the lowest depth above the highest, means that there are no widgets
    // yet.
    depthStart = INT32_MAX;
    depthEnd = INT32_MIN;
    manager = panel = nullptr;
    mMaterial = nullptr;
    mTexture = nullptr;
    clipTexture = nullptr;
    alwaysOnScreen = false; // the next user's first upload needs bounds of its own
    if (mRenderer) mRenderer->SetSharedMaterials({});
    // The material goes at the end of the frame, but a new level frees unused textures before that.
    if (mDynamicMat) mDynamicMat->SetMainTexture(nullptr);
    BrixTools::DestroyImmediate(std::exchange(mDynamicMat, nullptr));
}

void UIDrawCall::OnDestroy() {
    // The mesh was created separately in UploadMesh and doesn't go with the game object, so it has
    // to be destroyed explicitly.
    BrixTools::DestroyImmediate(std::exchange(mMesh, nullptr));
    mActiveList.Remove(this);
}

// The pool

Ref<UIDrawCall> UIDrawCall::Create(const String& name) {
    Ref<UIDrawCall> dc = mInactiveList.Pop();
    if (dc) {
        // Without a name, a pooled object keeps the one it had.
        if (name != nullptr) dc->SetName(name);
        dc->gameObject()->SetActive(true);
    } else {
        const Ref<GameObject> go = New<GameObject>(name != nullptr ? name : FixedTexts::kDrawCallName);
        // The static lists outlive a level, so the objects in them have to as well.
        DontDestroyOnLoad(go);
        dc = go->AddComponent<UIDrawCall>();
    }
    mActiveList.Add(dc);
    return dc;
}

// Sets manager but leaves panel null. The caller must set panel before UpdateGeometry, because
// UpdateMaterials does nothing without it.
Ref<UIDrawCall> UIDrawCall::Create(const String& name, const Ref<UIPanel>& pan, const Ref<Material>& mat,
                                   const Ref<Texture>& tex, const Ref<Shader>& shader) {
    const Ref<UIDrawCall> dc = Create(name);
    dc->gameObject()->SetLayer(pan->cachedGameObject()->layer());
    dc->SetBaseMaterial(mat);
    dc->SetMainTexture(tex);
    dc->SetShader(shader);
    dc->SetRenderQueue(pan->startingRenderQueue);
    dc->SetSortingOrder(pan->sortingOrder());
    dc->manager = pan;
    return dc;
}

Ref<UIDrawCall> UIDrawCall::Create(const Ref<UIPanel>& panel, const Ref<Material>& mat, const Ref<Texture>& tex,
                                   const Ref<Shader>& shader) {
    return Create(nullptr, panel, mat, tex, shader);
}

// The reference is taken by value, so it stays valid even if the caller passes an element of a
// list that changes here.
void UIDrawCall::Destroy(Ref<UIDrawCall> dc) {
    if (!dc) return;
    dc->onRender = nullptr;
    // Only a draw call that was in the active list goes to the pool, so destroying it twice can't
    // put it there twice.
    const bool wasInUse = mActiveList.Remove(dc);
    if (!Application::isPlaying()) {
        BrixTools::DestroyImmediate(dc->gameObject());
    } else if (wasInUse) {
        dc->gameObject()->SetActive(false);
        mInactiveList.Add(dc);
    }
}

void UIDrawCall::ClearAll() {
    while (mActiveList.size > 0) {
        // Each draw call leaves the list before its object is touched, so the removal in OnDestroy
        // finds nothing to do and can't disturb this loop.
        const Ref<UIDrawCall> dc = mActiveList.Pop();
        if (!dc) continue;
        if (Application::isPlaying())
            dc->gameObject()->SetActive(false);
        else
            BrixTools::DestroyImmediate(dc->gameObject());
    }
}

void UIDrawCall::ReleaseInactive() {
    while (mInactiveList.size > 0)
        if (const Ref<UIDrawCall> dc = mInactiveList.Pop()) BrixTools::DestroyImmediate(dc->gameObject());
}

void UIDrawCall::ReleaseAll() {
    ClearAll();
    ReleaseInactive();
}

int UIDrawCall::Count(const Ref<UIPanel>& panel) {
    int count = 0;
    // Counts by the panel that created the draw call, which may differ from the panel that clips
    // it. The condition adds 1 or 0.
    for (const Ref<UIDrawCall>& dc : mActiveList) count += dc && dc->manager == panel;
    return count;
}

// The mesh

int UIDrawCall::sortingOrder() const { return mRenderer ? mRenderer->sortingOrder() : 0; }

void UIDrawCall::SetSortingOrder(int order) {
    if (mRenderer && mRenderer->sortingOrder() != order) mRenderer->SetSortingOrder(order);
}

void UIDrawCall::UpdateGeometry(int newWidgetCount) {
    widgetCount = newWidgetCount;
    const int count = verts.size;
    // Eight vertices with eight texture coordinates and eight colours pass; six vertices fail, as
    // they leave half a quad, and so does an empty list. Normals and tangents aren't checked here.
    if (count <= 0 || count % kQuadVertices != 0 || uvs.size != count || cols.size != count) {
        ClearMesh();
        Debug::LogError(Format("Widgets must fill whole quads, with a texture coordinate and a colour for each vertex. "
                               "Vertices: {0}",
                               count));
    } else {
        if (!mFilter) mFilter = BrixTools::AddMissingComponent<MeshFilter>(gameObject());
        // The limit itself is excluded: with whole quads, 64996 vertices are the most that pass.
        if (count < kVertexLimit) {
            UploadMesh();
        } else {
            ClearMesh();
            Debug::LogError(Format("Too many vertices for one draw call; share the widgets out among more panels. "
                                   "Vertices: {0}",
                                   count));
        }
        if (!mRenderer) mRenderer = BrixTools::AddMissingComponent<MeshRenderer>(gameObject());
        // Comes after the renderer is ensured, since this assigns the material to it.
        UpdateMaterials();
    }
    // The lists are emptied after a failure, too, so that the next fill never adds to old
    // vertices.
    verts.Clear();
    uvs.Clear();
    cols.Clear();
    norms.Clear();
    tans.Clear();
}

void UIDrawCall::ClearMesh() {
    if (mMesh) mMesh->Clear();
    // Clearing the mesh drops its triangles. Forgetting the buffer makes UploadMesh set them
    // again, even if the index count is the same.
    mIndices = nullptr;
    mTriangles = 0;
}

/// The lists' arrays are uploaded whole, unused slots included, unless their sizes differ or most slots are unused.
bool UIDrawCall::MustTrimLists() const {
    const size_t capacity = verts.buffer.size();
    // An empty buffer belongs to a list that isn't in use, such as normals that weren't generated,
    // and doesn't count as a difference.
    const auto differs = [capacity](const auto& list) {
        return !list.buffer.empty() && list.buffer.size() != capacity;
    };
    if (differs(uvs) || differs(cols) || differs(norms) || differs(tans)) return true;
    const bool hasOwnQueue = panel && panel->renderQueue != UIPanel::RenderQueue::Automatic;
    // 40 vertices in 100 slots are trimmed, as 80 is less than 100; 50 vertices are not. The mesh
    // must exist by now, which UploadMesh ensures before it asks.
    return (hasOwnQueue && mMesh->vertexCount() != int(capacity)) || size_t(verts.size) * 2 < capacity;
}

void UIDrawCall::UploadMesh() {
    if (!mMesh) {
        mMesh = New<Mesh>();
        mMesh->SetHideFlags(HideFlags::DontSave);
        mMesh->SetName(mMaterial ? FixedTexts::kDynamicNamePrefix + mMaterial->name() : FixedTexts::kDefaultMeshName);
        mMesh->MarkDynamic();
    }

    // Decided once, before ToArray changes the buffer sizes that the answer depends on.
    const bool mustTrim = MustTrimLists();
    // The second condition catches large buffers that are more than half full: 40000 vertices in
    // 70000 slots need no trim by the rule above, but uploading every slot would exceed the limit.
    if (mustTrim || verts.buffer.Count() > kVertexLimit) {
        verts.ToArray();
        uvs.ToArray();
        cols.ToArray();
        norms.ToArray();
        tans.ToArray();
    }
    // The old triangles could refer to vertices that a smaller array no longer has, so the mesh is
    // cleared before its vertex count changes.
    if (mustTrim || mMesh->vertexCount() != verts.buffer.Count()) ClearMesh();
    mMesh->SetVertices(verts.buffer);
    mMesh->SetUv(uvs.buffer);
    mMesh->SetColors32(cols.buffer);
    mMesh->SetNormals(norms.buffer);
    mMesh->SetTangents(tans.buffer);

    // Counts the vertices in use, not the slots. Eight vertices in a buffer of twelve give 12
    // indices, and the four unused slots are uploaded but never drawn.
    const int indexCount = verts.size / kQuadVertices * kQuadIndices;
    // Buffers of equal length hold equal indices, so the triangles on the mesh can stay if the
    // count hasn't changed.
    if (!mIndices || mIndices->Count() != indexCount) {
        mIndices = GenerateCachedIndexBuffer(verts.size, indexCount);
        mMesh->SetTriangles(*mIndices);
    }
    mTriangles = indexCount / 3;
    if (mustTrim || !alwaysOnScreen) mMesh->RecalculateBounds();
    mFilter->SetMesh(mMesh);
}

// The indices depend only on the number of quads, so draw calls of the same size share one buffer.
// The first quad gives 0, 1, 2, 2, 3, 0 and the second 4, 5, 6, 6, 7, 4.
UIDrawCall::IndexBuffer UIDrawCall::GenerateCachedIndexBuffer(int vertexCount, int indexCount) {
    assert(indexCount == vertexCount / kQuadVertices * kQuadIndices);
    for (const IndexBuffer& cached : mCache)
        if (cached->Count() == indexCount) return cached;

    const auto indices = std::make_shared<Array<int32_t>>();
    indices->reserve(size_t(indexCount));
    for (int i = 0; i < vertexCount; i += kQuadVertices)
        for (int corner : {0, 1, 2, 2, 3, 0}) indices->Add(i + corner);
    // The oldest buffer is dropped first. A draw call that still refers to it keeps it alive
    // through its shared pointer.
    if (mCache.size() > maxIndexBufferCache) mCache.erase(mCache.begin());
    return mCache.emplace_back(indices);
}

} // namespace UlmarEngine::Brix
