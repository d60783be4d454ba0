#pragma once
#include "ScriptApi/Graphics/Texture2D.h"
#include "Toolkit/Core/UIWidget.h"

namespace UlmarEngine::Brix {

/// Draws the widgets below it: in the order of their depths, in one draw call for as long as material, texture and
/// shader stay the same. A changed widget refills only its own draw call. The first LateUpdate of a frame updates all
/// panels, in the order of their depths, and assigns render queues. It comes after those of other scripts, so that
/// panels draw what these have moved.
/// A panel may clip to a region, given in its own space; without one it stands for the whole screen.
class UIPanel : public UIRect {
public:
    static void Describe(Description<UIPanel>& type);

    enum class RenderQueue {
        Automatic, ///< continues after the queues of the panel before
        StartAt,   ///< counts up from startingRenderQueue
        Explicit   ///< every draw call has startingRenderQueue
    };
    using Clipping = UIDrawCall::Clipping;
    using OnGeometryUpdated = Delegate<void()>;
    using OnClippingMoved = Delegate<void(const Ref<UIPanel>& panel)>;

    static inline List<Ref<UIPanel>> list; ///< the enabled panels that have started, sorted by CompareFunc
    /// Returns the panel on the transform or above it. If there is none, createIfMissing makes a UI on the layer.
    static Ref<UIPanel> Find(const Ref<Transform>& trans, bool createIfMissing = false, int layer = -1);
    static int CompareFunc(const Ref<UIPanel>& a, const Ref<UIPanel>& b);
    static int nextUnusedDepth();

    OnGeometryUpdated onGeometryUpdated; ///< called once in each frame in which a widget has changed
    OnClippingMoved onClipMove;
    bool showInPanelTool = true; ///< for editing tools
    bool generateNormals = false;
    bool widgetsAreStatic = false; ///< widgets' movements are ignored
    bool cullWhileDragging = true;
    bool alwaysOnScreen = false;
    bool anchorOffset = false;     ///< the sides of a panel without a region follow its position
    bool softBorderPadding = true; ///< content is kept out of the soft edge
    RenderQueue renderQueue = RenderQueue::Automatic;
    int startingRenderQueue = UIDrawCall::kFirstRenderQueue;

    // Order and alpha
    int depth() const { return mDepth; }
    void SetDepth(int depth);
    int sortingOrder() const { return mSortingOrder; }
    void SetSortingOrder(int order);
    float alpha() override { return mAlpha; }
    void SetAlpha(float alpha) override;
    float CalculateFinalAlpha(int frameID) override;
    const Ref<UIPanel>& parentPanel() const { return mParentPanel; }
    void ParentHasChanged() override;

    // The clip region. A region in a Vector4 is centre x, centre y, width, height.
    Clipping clipping() const { return mClipping; }
    void SetClipping(Clipping clipping);
    bool hasClipping() const { return mClipping == Clipping::SoftClip || mClipping == Clipping::TextureMask; }
    int clipCount() const; ///< the number of panels that clip, from this one upwards
    bool hasCumulativeClipping() const { return clipCount() != 0; }
    bool clipsChildren() const { return hasCumulativeClipping(); }
    Vector4 baseClipRegion() const { return mClipRange; }
    void SetBaseClipRegion(const Vector4& region);
    Vector4 clipRange() const { return baseClipRegion(); }
    void SetClipRange(const Vector4& region) { SetBaseClipRegion(region); }
    Vector2 clipOffset() const { return mClipOffset; } ///< changed by scrolling
    void SetClipOffset(const Vector2& offset);
    Vector4 finalClipRegion() const; ///< the base region, moved by the offset
    Vector2 clipSoftness() const { return mClipSoftness; }
    void SetClipSoftness(const Vector2& softness);
    Ref<Texture2D> clipTexture() const { return mClipTexture; }
    void SetClipTexture(const Ref<Texture2D>& texture) { mClipTexture = texture; }
    void SetRect(float x, float y, float width, float height) override; ///< x and y become the region's centre

    Vector2 GetViewSize() const; ///< the region's size, or the screen's in pixels
    Vector2 GetWindowSize();     ///< the screen's size in the root's units
    float width() const { return GetViewSize().x; }
    float height() const { return GetViewSize().y; }
    bool canBeAnchored() override { return mClipping != Clipping::None; }
    Corners localCorners() override;
    Corners worldCorners() override;
    Sides GetSides(const Ref<Transform>& relativeTo) override;

    // Visibility. Points are in world space; what touches the region's edge is visible.
    bool IsVisible(const Vector3& a, const Vector3& b, const Vector3& c, const Vector3& d);
    bool IsVisible(const Vector3& worldPos);
    bool IsVisible(const Ref<UIWidget>& w); ///< tests this panel and all above it
    bool Affects(const Ref<UIWidget>& w);

    // Keeping content inside the region. Bounds are in the panel's space. The result is false if nothing had to move.
    virtual Vector3 CalculateConstrainOffset(const Vector2& min, const Vector2& max);
    bool ConstrainTargetToBounds(const Ref<Transform>& target, Bounds& targetBounds, bool immediate);
    bool ConstrainTargetToBounds(const Ref<Transform>& target, bool immediate);

    // Drawing
    static void UpdateAllNow(); ///< beside the frame's own update, which may be over or still to come
    void Refresh();             ///< updates all panels now, and rebuilds this one's draw calls
    void RebuildAllDrawCalls() { mRebuild = true; }
    void SetDirty(); ///< has every draw call refilled
    void Invalidate(bool includeChildren) override;
    bool usedForUI(); ///< whether the panel's camera is orthographic
    bool halfPixelOffset() const { return mHalfPixelOffset; }
    Vector3 drawCallOffset(); ///< puts vertices on pixels when the screen's size is odd

    // Between a panel, its widgets and its draw calls
    List<Ref<UIWidget>> widgets;     ///< in drawing order
    List<Ref<UIDrawCall>> drawCalls; ///< in drawing order
    Matrix4x4 worldToLocal = Matrix4x4::identity();
    Vector4 drawCallClipRange{0, 0, 1, 1}; ///< centre x, centre y, half width, half height
    void AddWidget(const Ref<UIWidget>& w);
    void RemoveWidget(const Ref<UIWidget>& w);
    void SortWidgets();
    Ref<UIDrawCall> FindDrawCall(const Ref<UIWidget>& w); ///< adds a widget to a draw call, or requests a rebuild
    bool FillDrawCall(const Ref<UIDrawCall>& dc);         ///< returns false if no widget is left in it

protected:
    void Awake() override;
    void OnEnable() override;
    void OnInit() override;
    void OnStart() override;
    void OnAnchor() override;
    void OnDisable() override;
    bool HasMoved() override { return mResized || UIRect::HasMoved(); }
    bool WasMovedAway() override { return false; } ///< anchors hold the region, also while the content scrolls

private:
    void LateUpdate();
    static void AssignRenderQueues();
    void UpdateSelf();
    void UpdateTransformMatrix();
    void UpdateLayers();
    void UpdateWidgets();
    bool IsCullingSuspended();
    void FillAllDrawCalls();
    void FillDirtyDrawCalls();
    void WriteWidget(UIWidget& w, UIDrawCall& dc);
    void Submit(UIDrawCall& dc, int widgetCount);
    void DestroyDrawCalls();
    void ForgetLostDrawCalls();
    bool Owns(const UIWidget& w) const { return w.panel.Record() == &Record(); }
    void UpdateDrawCalls();
    void UpdateDrawCallClipRange();
    Vector3 DrawCallPosition();
    void FindParent();
    void AddBodyForColliders();
    void InvalidateClipping();
    Vector4 ClipEdges() const; ///< left, bottom, right, top

    static inline int mUpdateFrame = -1;
    static inline bool mIsUpdating = false; ///< while one panel's LateUpdate updates them all

    Ref<Texture2D> mClipTexture;
    float mAlpha = 1;
    Clipping mClipping = Clipping::None;
    Vector4 mClipRange{0, 0, 300, 200};
    Vector2 mClipSoftness{4, 4};
    int mDepth = 0;
    int mSortingOrder = 0;
    Vector2 mClipOffset;

    bool mListed = false;
    bool mRebuild = false;
    bool mResized = false; ///< or moved: the next update checks every widget's visibility
    bool mForced = false;  ///< a drag suspends culling
    bool mUpdateScroll = false;
    bool mHalfPixelOffset = false;
    int mMatrixFrame = -1;
    int mAlphaFrameID = -1;
    int mLayer = -1;
    Vector2 mMin, mMax; ///< the corners of the visible area
    Ref<UIPanel> mParentPanel;
    UIDrawCall::OnRenderCallback mOnRender; ///< gathered while a draw call is filled
};

} // namespace UlmarEngine::Brix
