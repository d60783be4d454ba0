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
/// tree through which alpha is inherited. Each frame a rect lays out its anchors' targets and then itself, and again
/// before it is drawn if one of them has moved since.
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
        float relative = 0;    ///< a position on the target: 0 is its left or bottom edge, 1 its right or top
        int absolute = 0;      ///< an offset from the relative position, in units of the rect's parent

        // Found by FindRect, which whoever changes `target` directly must call, or ResetAnchors
        Ref<UIRect> rect;      ///< the target's, if it has one
        Ref<Camera> targetCam; ///< draws the target, if that has no UIRect

        void FindRect();
        void Set(float relative, float absolute);
        void Set(const Ref<Transform>& target, float relative, float absolute);
        /// Takes the candidate with the smallest absolute offset. The relative positions default to 0, 0.5 and 1.
        void SetToNearest(float abs0, float abs1, float abs2) { SetToNearest(0, 0.5f, 1, abs0, abs1, abs2); }
        void SetToNearest(float rel0, float rel1, float rel2, float abs0, float abs1, float abs2);
        // These set `absolute` so that the side lies at localPos in the parent's space.
        void SetHorizontal(const Ref<Transform>& parent, float localPos);
        void SetVertical(const Ref<Transform>& parent, float localPos);
        std::optional<Sides> GetSides(const Ref<Transform>& relativeTo) const; ///< none for a plain transform
    };
    enum class AnchorUpdate { OnEnable, OnUpdate, OnStart };

    AnchorPoint leftAnchor{0}, rightAnchor{1}, bottomAnchor{0}, topAnchor{1};
    AnchorUpdate updateAnchors = AnchorUpdate::OnUpdate;
    float finalAlpha = 1; ///< the rect's alpha, multiplied by that of every rect above it

    const Ref<GameObject>& cachedGameObject() { return mGo ? mGo : mGo = gameObject(); }
    const Ref<Transform>& cachedTransform() { return mTrans ? mTrans : mTrans = transform(); }
    Ref<Camera> anchorCamera(); ///< the camera that draws this rect's layer

    // The tree
    const Ref<UIRect>& parent(); ///< the nearest UIRect above this one
    Ref<UIRoot> root();
    virtual void ParentHasChanged();
    virtual void Invalidate(bool includeChildren);
    virtual float alpha() = 0;
    virtual void SetAlpha(float alpha) = 0;
    virtual float CalculateFinalAlpha(int frameID) = 0;

    // The rectangle
    virtual Corners localCorners() = 0;
    virtual Corners worldCorners() = 0;
    virtual Sides GetSides(const Ref<Transform>& relativeTo); ///< in world space if relativeTo is null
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
    void UpdateAnchors(); ///< lays the rect out at once
    /// Lays out the active rects from an object down that follow their anchors. Their targets, such as a label with a
    /// new text, may have changed since the frame's update.
    static void FollowAnchors(const Ref<GameObject>& top);
    /// For a rect that something has resized. What is anchored to it may have been laid out in this frame already.
    void AnnounceNewSize() { mResizedIn = mPanelUpdate; }
    /// Lays the rect out once more before it is drawn, after its targets, if it or one of them has moved meanwhile. A
    /// script that has moved it away from its anchors, as to the screen's edge, has its way.
    void FollowTargets();
    void ResetAnchors(); ///< finds the targets' rects and cameras again
    void ResetAndUpdateAnchors();
    /// Moves the anchored sides to these edges, which are given in the parent's space.
    void MoveAnchorsTo(float left, float bottom, float right, float top);

    void Start();
    void Update();

protected:
    virtual void Awake();
    virtual void OnEnable();
    virtual void OnDisable();
    virtual void OnInit(); ///< called by Start, and whenever the rect is enabled afterwards
    virtual void OnStart() = 0;
    virtual void OnUpdate() {}
    virtual void OnAnchor() = 0; ///< lays the rect out from its anchors

    virtual bool HasMoved();     ///< since the panels were last updated
    virtual bool WasMovedAway(); ///< from its anchors, by a script

    static inline int mPanelUpdate = 1; ///< the number of the panels' next update

    float cameraRayDistance(); ///< the distance from the anchor camera to the rect's plane
    /// Where a target without a UIRect appears to this rect's camera, in the space of trans. z is negative if the
    /// target is behind the camera that draws it.
    Vector3 GetLocalPos(const AnchorPoint& ac, const Ref<Transform>& trans);

    struct AnchoredEdges {
        Vector4 edges; ///< left, bottom, right, top, in the space of the transform's parent
        bool isBehindCamera = false;
    };
    /// To be called before a change that starts from the present place: a target may have moved in this frame.
    void CatchUpWithTargets();
    AnchoredEdges FindAnchoredEdges(const Vector4& freeEdges); ///< sides without a target take their free edge

    Ref<GameObject> mGo;
    Ref<Transform> mTrans;
    BetterList<Ref<UIRect>> mChildren;
    bool mChanged = true; ///< the geometry has to be filled again
    bool mStarted = false;
    bool mParentFound = false;
    Ref<Camera> mCam;

private:
    bool HasAnchorTarget() const {
        return leftAnchor.target || rightAnchor.target || topAnchor.target || bottomAnchor.target;
    }
    std::array<AnchorPoint*, 4> Anchors() { return {&leftAnchor, &bottomAnchor, &rightAnchor, &topAnchor}; }
    static void FindCameraFor(AnchorPoint& ap);
    void RegisterWith(const Ref<UIRect>& parent);

    // In UIRectUpdates.cpp
    void UpdateAnchorsInternal(int frame);
    bool IsStale();
    bool HasNewSize() const { return mResizedIn == mPanelUpdate; }

    bool mUpdateAnchors = true; ///< the next update lays the rect out, whatever updateAnchors says
    int mUpdateFrame = -1;      ///< the frame in which it was laid out last; -1 if that has to be done again
    int mEnableFrame = -1;      ///< when anchors that are computed on enable were enabled last
    bool mIsDisabled = false;   ///< from OnDisable until OnEnable
    int mResizedIn = 0;         ///< the panels' update before which the rect was resized last
    int mFollowedIn = 0;        ///< the panels' update before which it followed its targets last
    bool mFollowsView = false;  ///< goes by what a camera sees, which usually moves in a LateUpdate
    Vector3 mAnchoredPosition;  ///< local, as the anchors were computed last
    bool mAnchorsCached = false;
    Ref<UIRoot> mRoot;
    bool mRootSet = false;
    Ref<UIRect> mParent;
    Ref<UIRect> mRegisteredWith; ///< the rect whose mChildren lists this one
};

} // namespace UlmarEngine::Brix
