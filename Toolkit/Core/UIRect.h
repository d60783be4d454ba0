#pragma once
#include "ScriptApi/Math/Vector4.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "ScriptApi/Object/Transform.h"
#include "Toolkit/Core/BetterList.h"
#include "Toolkit/Core/Corners.h"
#include <optional>

namespace UlmarEngine::Brix {

class UIRoot;

/// The base of widgets and panels: a rectangle whose four sides can be anchored to other objects, and a node of the
/// tree through which alpha is inherited. Each frame a rect lays out its anchors' targets and then itself, once.
///     label->SetAnchor(button, 10, 4, -10, -4); // inside the button, with a margin
class UIRect : public ScriptBehaviour {
public:
    static void Describe(Description<UIRect>& type);

    /// Ties one side to a point of a target: another rect, a camera's view, or a plain transform's position.
    struct AnchorPoint {
        static void Describe(Description<AnchorPoint>& type);
        AnchorPoint() = default;
        explicit AnchorPoint(float relative) : relative(relative) {}

        Ref<Transform> target; ///< null leaves the side free
        float relative = 0;    ///< along the target: 0 is its left or bottom, 1 its right or top
        int absolute = 0;      ///< added to that, in the units of the rect's parent

        // As of the last ResetAnchors
        Ref<UIRect> rect;
        Ref<Camera> targetCam; ///< draws a target that is no rect

        void Set(float relative, float absolute);
        void Set(const Ref<Transform>& target, float relative, float absolute);
        /// Takes the candidate with the smallest offset; without relatives they are 0, 0.5 and 1.
        void SetToNearest(float abs0, float abs1, float abs2) { SetToNearest(0, 0.5f, 1, abs0, abs1, abs2); }
        void SetToNearest(float rel0, float rel1, float rel2, float abs0, float abs1, float abs2);
        // These choose `absolute` so that the side lands on a coordinate of the parent's space.
        void SetHorizontal(const Ref<Transform>& parent, float localPos);
        void SetVertical(const Ref<Transform>& parent, float localPos);
        std::optional<Sides> GetSides(const Ref<Transform>& relativeTo) const; ///< a plain transform has none
    };
    enum class AnchorUpdate { OnEnable, OnUpdate, OnStart };

    AnchorPoint leftAnchor{0}, rightAnchor{1}, bottomAnchor{0}, topAnchor{1};
    AnchorUpdate updateAnchors = AnchorUpdate::OnUpdate;
    float finalAlpha = 1; ///< its own times that of every rect above it

    const Ref<GameObject>& cachedGameObject() { return mGo ? mGo : mGo = gameObject(); }
    const Ref<Transform>& cachedTransform() { return mTrans ? mTrans : mTrans = transform(); }
    Ref<Camera> anchorCamera(); ///< the one that draws this rect's layer

    // The tree
    const Ref<UIRect>& parent(); ///< the nearest rect above
    Ref<UIRoot> root();
    virtual void ParentHasChanged();
    virtual void Invalidate(bool includeChildren);
    virtual float alpha() = 0;
    virtual void SetAlpha(float alpha) = 0;
    virtual float CalculateFinalAlpha(int frameID) = 0;

    // The rectangle
    virtual Corners localCorners() = 0;
    virtual Corners worldCorners() = 0;
    virtual Sides GetSides(const Ref<Transform>& relativeTo); ///< null gives world space
    virtual void SetRect(float x, float y, float width, float height) = 0;

    // Anchors
    virtual bool isAnchoredHorizontally() { return leftAnchor.target || rightAnchor.target; }
    virtual bool isAnchoredVertically() { return bottomAnchor.target || topAnchor.target; }
    virtual bool canBeAnchored() { return true; }
    bool isAnchored() { return HasAnchorTarget() && canBeAnchored(); }
    bool isFullyAnchored() const;
    void SetAnchor(const Ref<Transform>& t);
    void SetAnchor(const Ref<GameObject>& go);
    void SetAnchor(const Ref<GameObject>& go, int left, int bottom, int right, int top);
    void UpdateAnchors(); ///< lays the rect out now
    void ResetAnchors();  ///< looks the targets' rects and cameras up again
    void ResetAndUpdateAnchors();
    /// Moves the anchors of the sides that have one to these edges, given in the parent's space.
    void MoveAnchorsTo(float left, float bottom, float right, float top);

    void Start();
    void Update();

protected:
    virtual void Awake();
    virtual void OnEnable();
    virtual void OnDisable();
    virtual void OnInit(); ///< at Start, and at every enabling after it
    virtual void OnStart() = 0;
    virtual void OnUpdate() {}
    virtual void OnAnchor() = 0; ///< lays the rect out from its anchors

    float cameraRayDistance(); ///< from the anchor camera to the rect's plane
    /// Where a plain target appears to this rect's camera, in the space of trans. z is below 0 behind its own camera.
    Vector3 GetLocalPos(const AnchorPoint& ac, const Ref<Transform>& trans);

    struct AnchoredEdges {
        Vector4 edges; ///< left, bottom, right, top, in the space of the transform's parent
        bool isBehindCamera = false;
    };
    AnchoredEdges FindAnchoredEdges(const Vector4& freeEdges); ///< a side without a target gets its free edge

    Ref<GameObject> mGo;
    Ref<Transform> mTrans;
    BetterList<Ref<UIRect>> mChildren;
    bool mChanged = true; ///< since the geometry was last filled
    bool mStarted = false;
    bool mParentFound = false;
    Ref<Camera> mCam;

private:
    bool HasAnchorTarget() const {
        return leftAnchor.target || rightAnchor.target || topAnchor.target || bottomAnchor.target;
    }
    std::array<AnchorPoint*, 4> Anchors() { return {&leftAnchor, &bottomAnchor, &rightAnchor, &topAnchor}; }
    void UpdateAnchorsInternal(int frame);
    static void FindCameraFor(AnchorPoint& ap);
    void RegisterWith(const Ref<UIRect>& parent);

    bool mUpdateAnchors = true; ///< at the next update, whatever the mode
    int mUpdateFrame = -1;
    bool mAnchorsCached = false;
    Ref<UIRoot> mRoot;
    bool mRootSet = false;
    Ref<UIRect> mParent;
    Ref<UIRect> mRegisteredWith; ///< has this rect in its mChildren
};

} // namespace UlmarEngine::Brix
