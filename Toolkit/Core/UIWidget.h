#pragma once
#include "ScriptApi/Graphics/Material.h"
#include "ScriptApi/Math/Bounds.h"
#include "Toolkit/Core/UIGeometry.h"
#include "Toolkit/Core/UIRect.h"
#include "Toolkit/Panels/UIDrawCall.h"

namespace UlmarEngine::Brix {

class UIPanel;

/// The base of everything that the toolkit draws, and by itself an invisible container: a rectangle of whole units
/// around a pivot, with a colour and a depth. A derived class gives a material and appends quads in OnFill.
/// Setters only flag a change; the nearest panel above polls its widgets once a frame and batches their quads.
class UIWidget : public UIRect {
public:
    static void Describe(Description<UIWidget>& type);

    enum class Pivot { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
    enum class AspectRatioSource { Free, BasedOnWidth, BasedOnHeight };
    static constexpr float kInvisibleAlpha = 0.001f; ///< widgets up to this alpha aren't drawn

    using OnDimensionsChanged = Delegate<void()>;
    using OnPostFillCallback = Delegate<void(const Ref<UIWidget>& widget, int bufferOffset, BetterList<Vector3>& verts,
                                             BetterList<Vector2>& uvs, BetterList<Color32>& cols)>;
    using HitCheck = Delegate<bool(const Vector3& worldPos)>;

    OnDimensionsChanged onChange;  ///< called when the widget has moved or changed its size
    OnPostFillCallback onPostFill; ///< may edit the vertices from bufferOffset on
    HitCheck hitCheck;             ///< if set, decides at which positions the widget can be hit
    bool autoResizeBoxCollider = false;
    bool hideIfOffScreen = false;
    AspectRatioSource keepAspectRatio = AspectRatioSource::Free;
    float aspectRatio = 1; ///< width / height

    // Size and place
    int width() const { return mWidth; }
    void SetWidth(int width); ///< also moves anchored edges
    int height() const { return mHeight; }
    void SetHeight(int height);
    void SetDimensions(int w, int h); ///< ignores the minimum size and the anchors
    /// The position is that of the bottom left corner in the parent's space.
    void SetRect(float x, float y, float width, float height) override;
    virtual int minWidth() { return 2; }
    virtual int minHeight() { return 2; }
    Pivot pivot() const { return mPivot; }
    void SetPivot(Pivot pivot); ///< the rectangle stays, the transform moves
    Pivot rawPivot() const { return mPivot; }
    void SetRawPivot(Pivot pivot); ///< the transform stays, the rectangle moves
    Vector2 pivotOffset() const;   ///< the pivot's place: (0, 0) is the bottom left, (1, 1) the top right
    virtual void MakePixelPerfect();

    Corners localCorners() override;
    Corners worldCorners() override;
    Sides GetSides(const Ref<Transform>& relativeTo) override;
    virtual Vector2 localSize();
    Vector3 localCenter();
    Vector3 worldCenter();
    Vector2 relativeSize() const { return Vector2::one(); }
    Bounds CalculateBounds(const Ref<Transform>& relativeParent = nullptr); ///< by default in local space
    bool hasBoxCollider() const;
    void ResizeCollider();

    // Looks. Rectangles in a Vector4 are left, bottom, right, top.
    Color color() const { return mColor; }
    void SetColor(const Color& color);
    float alpha() override { return mColor.a; }
    void SetAlpha(float alpha) override;
    Vector4 drawRegion() const { return mDrawRegion; } ///< the drawn part, in fractions of the size
    void SetDrawRegion(const Vector4& region);
    virtual Vector4 drawingDimensions(); ///< the drawn part's edges in local space
    virtual Vector4 border() { return {}; }
    virtual void SetBorder(const Vector4&) {}
    // These setters throw NotImplementedException unless a derived class overrides them.
    virtual Ref<Material> material() { return nullptr; }
    virtual void SetMaterial(const Ref<Material>& material);
    virtual Ref<Texture> mainTexture();
    virtual void SetMainTexture(const Ref<Texture>& texture);
    virtual Ref<Shader> shader();
    virtual void SetShader(const Ref<Shader>& shader);
    const UIDrawCall::OnRenderCallback& onRender() const { return mOnRender; }
    void SetOnRender(const UIDrawCall::OnRenderCallback& callback);

    // Order
    int depth() const { return mDepth; } ///< within the panel: higher ones are drawn on top
    void SetDepth(int depth);
    int raycastDepth(); ///< the depth among the widgets of all panels
    static int PanelCompareFunc(const Ref<UIWidget>& left, const Ref<UIWidget>& right); ///< by depth, then material
    /// Compares panels, then depths, then materials.
    static int FullCompareFunc(const Ref<UIWidget>& left, const Ref<UIWidget>& right);

    // Changes
    virtual void MarkAsChanged();                   ///< has the panel's next update refill the geometry
    void Invalidate(bool includeChildren) override; ///< also updates alpha and visibility at once
    void SetDirty();                                ///< has the panel refill the widget's draw call
    void ParentHasChanged() override;
    bool isVisible();
    bool hasVertices() const { return geometry.hasVertices(); }
    float CalculateFinalAlpha(int frameID) override;
    float CalculateCumulativeAlpha(int frameID); ///< finalAlpha as if the widget weren't hidden

    // Between a widget and its panel
    Ref<UIPanel> panel;
    Ref<UIDrawCall> drawCall;
    UIGeometry geometry;
    bool fillGeometry = true;   ///< false when something else fills `geometry`
    Ref<UIPanel> CreatePanel(); ///< joins the nearest panel above; without one, creates a UI
    void RemoveFromPanel();
    void CheckLayer();
    // These return true if something has changed.
    bool UpdateTransform(int frame);
    bool UpdateVisibility(bool visibleByAlpha, bool visibleByPanel);
    bool UpdateGeometry(int frame);
    void WriteToBuffers(BetterList<Vector3>& v, BetterList<Vector2>& u, BetterList<Color32>& c, BetterList<Vector3>* n,
                        BetterList<Vector4>* t) const {
        geometry.WriteToBuffers(v, u, c, n, t);
    }

    /// Appends quads in local space, bottom-left, top-left, top-right, bottom-right, with finalAlpha in their colours;
    /// then calls onPostFill.
    virtual void OnFill(BetterList<Vector3>& /*verts*/, BetterList<Vector2>& /*uvs*/, BetterList<Color32>& /*cols*/) {}

protected:
    void Awake() override;
    void OnInit() override;
    void OnStart() override;
    void OnUpdate() override;
    void OnAnchor() override;
    void OnDisable() override;
    void OnDestroy();
    void OnApplicationPause(bool paused);
    void OnDidApplyAnimationProperties() { MarkAsChanged(); }
    virtual void UpgradeFrom265(); ///< converts scenes that stored a widget's size as its scale
    void UpdateFinalAlpha(int frameID);
    /// Finds a draw call for a changed material, texture or shader, in time for the current frame.
    void ChangeDrawCall();
    Vector4 LocalEdges() const;                     ///< the whole rectangle's edges in local space
    Color GetVertexColor(bool premultiplied) const; ///< with finalAlpha, in the active colour space

    Color mColor = Color::white();
    Pivot mPivot = Pivot::Center;
    int mWidth = kDefaultSize, mHeight = kDefaultSize;
    int mDepth = 0;
    UIDrawCall::OnRenderCallback mOnRender;
    bool mPlayMode = true;
    Vector4 mDrawRegion{0, 0, 1, 1};

private:
    static constexpr int kDefaultSize = 100;
    void MarkAsResized();
    void TransformGeometry(int frame);
    void ApplyAspectRatio(int& w, int& h) const;
    [[noreturn]] void ThrowNoSetter(const char* property) const;

    Matrix4x4 mLocalToPanel;
    bool mIsVisibleByAlpha = true;
    bool mIsVisibleByPanel = true;
    bool mIsInFront = true; ///< false while it is anchored to something behind a camera
    float mLastAlpha = 0;
    bool mMoved = false;
    int mAlphaFrameID = -1;
    int mMatrixFrame = -1;
    Vector3 mOldV0, mOldV1; ///< the bottom-left and top-right corners in the panel's space, as of the last move
};

} // namespace UlmarEngine::Brix
