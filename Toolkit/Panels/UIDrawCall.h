#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Math/Color32.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Core/BetterList.h"
#include <memory>

namespace UlmarEngine {
class Mesh;
class MeshFilter;
class MeshRenderer;
class Texture2D;
} // namespace UlmarEngine

namespace UlmarEngine::Brix {

class UIPanel;

/// One batch: a mesh and a material of its own, on a game object at the root of the hierarchy. A panel fills the five
/// lists, in its own space, and calls UpdateGeometry. The material has the variant of the widgets' shader for the clip
/// regions above the panel, and gets their rectangles before each rendering. Draw calls are pooled.
class UIDrawCall : public ScriptBehaviour {
public:
    static void Describe(Description<UIDrawCall>& type);

    enum class Clipping { None = 0, TextureMask = 1, SoftClip = 3, ConstrainButDontClip = 4 };
    using OnRenderCallback = Delegate<void(const Ref<Material>& mat)>;
    using IndexBuffer = std::shared_ptr<const Array<int32_t>>;
    static constexpr int kFirstRenderQueue = 3000; ///< the queue of transparent objects
    static constexpr int kMaxClipLevels = 4;
    static constexpr int kVertexLimit = 65000; ///< a draw call must have fewer vertices

    // The pool
    static Ref<UIDrawCall> Create(const Ref<UIPanel>& panel, const Ref<Material>& mat, const Ref<Texture>& tex,
                                  const Ref<Shader>& shader);
    static Ref<UIDrawCall> Create(const String& name, const Ref<UIPanel>& pan, const Ref<Material>& mat,
                                  const Ref<Texture>& tex, const Ref<Shader>& shader);
    static Ref<UIDrawCall> Create(const String& name);
    static void Destroy(Ref<UIDrawCall> dc); ///< returns it to the pool while the game plays
    static void ClearAll();                  ///< deactivates all draw calls that are in use, and empties their list
    static void ReleaseInactive();           ///< destroys the pooled ones
    static void ReleaseAll();
    static const BetterList<Ref<UIDrawCall>>& list() { return mActiveList; }
    static const BetterList<Ref<UIDrawCall>>& activeList() { return mActiveList; }
    static const BetterList<Ref<UIDrawCall>>& inactiveList() { return mInactiveList; }
    static int Count(const Ref<UIPanel>& panel);

    int widgetCount = 0;
    int depthStart = INT32_MAX, depthEnd = INT32_MIN; ///< the lowest and the highest depth of its widgets
    Ref<UIPanel> manager;                             ///< the panel that created the draw call
    Ref<UIPanel> panel;                               ///< the panel that clips it
    Ref<Texture2D> clipTexture;
    bool alwaysOnScreen = false; ///< most uploads then leave the mesh's bounds as they are
    bool isDirty = false;        ///< the panel refills it in its next update
    OnRenderCallback onRender;
    /// Called once, before the next draw call is rendered: the last chance to refill what the panels have passed.
    static inline void (*beforeNextRender)() = nullptr;

    BetterList<Vector3> verts, norms;
    BetterList<Vector4> tans;
    BetterList<Vector2> uvs;
    BetterList<Color32> cols;
    void UpdateGeometry(int widgetCount); ///< uploads the lists and empties them
    static IndexBuffer GenerateCachedIndexBuffer(int vertexCount, int indexCount); ///< two triangles for each quad
    int triangles() const { return mMesh ? mTriangles : 0; }

    int renderQueue() const { return mRenderQueue; }
    void SetRenderQueue(int queue);
    int finalRenderQueue() const { return mDynamicMat ? mDynamicMat->renderQueue() : mRenderQueue; }
    int sortingOrder() const;
    void SetSortingOrder(int order);
    const Ref<Transform>& cachedTransform() { return mTrans ? mTrans : mTrans = transform(); }

    const Ref<Material>& baseMaterial() const { return mMaterial; }
    void SetBaseMaterial(const Ref<Material>& material);
    const Ref<Material>& dynamicMaterial() const { return mDynamicMat; } ///< the material that the mesh is drawn with
    const Ref<Texture>& mainTexture() const { return mTexture; }
    void SetMainTexture(const Ref<Texture>& texture);
    const Ref<Shader>& shader() const { return mShader; }                   ///< the clipped variant, once it was chosen
    const Ref<Shader>& requestedShader() const { return mRequestedShader; } ///< the widgets' shader
    void SetShader(const Ref<Shader>& shader);
    bool isClipped() const { return mClipCount != 0; }

private:
    void Awake();
    void OnEnable();
    void OnDisable();
    void OnDestroy();
    void OnWillRenderObject();

    static void ResetStatics();
    void UploadMesh();
    bool MustTrimLists() const;
    void ClearMesh();

    void UpdateMaterials();
    Ref<Material> RebuildMaterial();
    void CreateMaterial();
    Ref<Shader> FindVariant(const String& baseName);
    void SetNestedClipping();
    void SetLegacyClipping();
    void SetClipping(int index, const Vector4& cr, const Vector2& soft, float angle);

    static constexpr int maxIndexBufferCache = 10;
    static inline BetterList<Ref<UIDrawCall>> mActiveList, mInactiveList;
    static inline std::vector<IndexBuffer> mCache; ///< the oldest first
    // Shader property IDs, from the first Awake on
    static inline Array<int32_t> ClipRange, ClipArgs, WorldToPanel;
    static inline int32_t ClipTexture = 0, ClipSharpness = 0;

    Ref<Material> mMaterial;
    Ref<Texture> mTexture;
    Ref<Shader> mShader, mRequestedShader;
    int mClipCount = 0; ///< the number of clip regions that the material was made for
    Ref<Transform> mTrans;
    Ref<Mesh> mMesh;
    Ref<MeshFilter> mFilter;
    Ref<MeshRenderer> mRenderer;
    Ref<Material> mDynamicMat;
    IndexBuffer mIndices; ///< the mesh's triangles
    bool mRebuildMat = true;
    bool mLegacyShader = false;
    bool mTextureClip = false;
    int mRenderQueue = kFirstRenderQueue;
    int mTriangles = 0;
};

} // namespace UlmarEngine::Brix
