#pragma once
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Plane.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include "Toolkit/Core/BetterList.h"
#include "Toolkit/Core/UIWidget.h"
#include "Toolkit/Events/UICamera.h"
#include <optional>

namespace UlmarEngine::Brix {

class SpringPanel;
class UICenterOnChild;
class UIPanel;
class UIProgressBar;

/// What scripts and scroll bars ask of a scroll view while its window is closed. Sizes aren't known before it opens, so
/// the view does it then, in this order. A bar that starts as the window opens replaces only the amount.
struct ScrollRequests {
    std::optional<Vector2> amount; ///< none leaves the content where it is
    Vector3 move;
    bool restriction = false;
};

/// Lets the user drag, flick and wheel the content of the panel on its game object. To scroll, the game object moves
/// one way and the panel's clip offset the other, so the window stays where it is. Input comes from the
/// UIDragScrollView of any collider, and one touch at a time scrolls; scroll bars follow the view and drive it. What a
/// script asks of a view whose window is closed happens as soon as it opens.
class UIScrollView : public ScriptBehaviour {
public:
    static void Describe(Description<UIScrollView>& type);

    enum class Movement { Horizontal, Vertical, Unrestricted, Custom };
    enum class DragEffect { None, Momentum, MomentumAndSpring };
    enum class ShowCondition { Always, OnlyIfNeeded, WhenDragging };
    using OnDragNotification = Delegate<void()>;

    static inline BetterList<Ref<UIScrollView>> list; ///< the enabled scroll views

    Movement movement = Movement::Horizontal;
    DragEffect dragEffect = DragEffect::MomentumAndSpring;
    bool restrictWithinPanel = true;
    bool disableDragIfFits = false;
    bool smoothDragStart = true;  ///< ignores the movement before the touch became a drag
    bool iOSDragEmulation = true; ///< beyond the edge, the content follows at half speed
    float scrollWheelFactor = 0.25f;
    float momentumAmount = 35; ///< percent of a drag step that becomes momentum
    float dampenStrength = 9;  ///< see BrixMath::SpringDampen
    /// A new bar's value is 1, the end: a level stores 0 for a list that opens at its beginning.
    Ref<UIProgressBar> horizontalScrollBar, verticalScrollBar;
    ShowCondition showScrollBars = ShowCondition::OnlyIfNeeded;
    Vector2 customMovement{1, 0};                            ///< factors of the movement along each axis
    UIWidget::Pivot contentPivot = UIWidget::Pivot::TopLeft; ///< the point that ResetPosition aligns

    /// What older scenes store for movement. Unless it is zero, it replaces every movement but Custom in Awake.
    Vector3 scale;
    Vector2 relativePositionOnReset; ///< what older scenes store for contentPivot

    OnDragNotification onDragStarted, onDragFinished, onMomentumMove, onStoppedMoving;
    Ref<UICenterOnChild> centerOnChild; ///< set by that component, which handles each release

    const Ref<UIPanel>& panel() const { return mPanel; }
    bool isDragging() const { return mPressed && mDragStarted; }
    Vector3 currentMomentum() const { return mMomentum; } ///< in world units
    void SetCurrentMomentum(const Vector3& momentum);
    bool canMoveHorizontally() const;
    bool canMoveVertically() const;

    virtual Bounds bounds(); ///< the content's bounds in local space; cached
    void InvalidateBounds() { mCalculatedBounds = false; }
    // Whether the content is larger than the view.
    virtual bool shouldMoveHorizontally();
    virtual bool shouldMoveVertically();

    /// Scrolls to a fraction of the content: x from left to right, y from top to bottom, each from 0 to 1. With
    /// updateScrollbars, only the clip offset moves, not the game object.
    virtual void SetDragAmount(float x, float y, bool updateScrollbars);
    void ResetPosition();  ///< scrolls to contentPivot
    void UpdatePosition(); ///< scrolls to the bars' values after the content or the panel has changed
    void OnScrollBar();
    void FollowWindow(); ///< the panel calls this when its base clip region has changed
    virtual void MoveRelative(const Vector3& relative);
    void MoveAbsolute(const Vector3& absolute); ///< moves by a vector in world space
    /// Brings the content back inside. Returns false if it was inside.
    bool RestrictWithinBounds(bool instant) { return RestrictWithinBounds(instant, true, true); }
    bool RestrictWithinBounds(bool instant, bool horizontal, bool vertical);
    void StopCoasting(); ///< ends what a throw or the wheel began
    void DisableSpring();

    void UpdateScrollbars() { UpdateScrollbars(true); }
    virtual void UpdateScrollbars(bool recalculateBounds);

    // Input from the event camera's current touch.
    void Press(bool pressed);
    void Drag();
    void Scroll(float delta);
    void OnPan(Vector2 delta);

protected:
    virtual bool shouldMove();
    /// contentMin and contentMax are the lengths that lie beyond the two edges of the view.
    void UpdateScrollbars(const Ref<UIProgressBar>& slider, float contentMin, float contentMax, float contentSize,
                          float viewSize, bool inverted);

    static constexpr int kNoDrag = -10; ///< no touch and no mouse button has this ID

    Ref<Transform> mTrans;
    Ref<UIPanel> mPanel;
    Plane mPlane;          ///< the plane on which the touch is followed
    Vector3 mLastPos;      ///< the touch's last position on that plane
    bool mPressed = false; ///< the touch holds the content
    Vector3 mMomentum;
    float mScroll = 0; ///< wheel movement that has yet to become momentum
    Bounds mBounds;
    bool mCalculatedBounds = false;
    bool mShouldMove = false;      ///< a drag may move the content, or it still moves by itself
    bool mIgnoreCallbacks = false; ///< set while the view and its bars update each other
    int mDragID = kNoDrag;         ///< the touch that drags the content
    Vector2 mDragStartOffset;      ///< how far the touch had moved when the drag began, in pixels
    bool mDragStarted = false;
    bool mStarted = false;

private:
    void Awake();
    void OnEnable();
    void Start();
    void OnDisable();
    void LateUpdate();

    void UpgradeSettings();
    bool FindPanel();
    bool IsConfined() const;
    Vector2 GetSoftness() const;
    Vector2 GetStart() const;
    Vector2 GetAxisWeights() const;
    bool IsOverscrolled();
    void Grab();
    void BeginDrag(const Vector2& startOffset);
    void Release();
    bool BelongsToAnotherTouch(bool pressed) const;
    void ReleaseIfMissed();
    void Follow(const Vector3& offset);
    void Coast(float deltaTime);
    void Place(const Vector2& amount, bool updateScrollbars = false);

    // In UIScrollViewWindow.cpp.
    bool IsClosed() const;
    bool MustWait();
    void Open();
    void KeepAmount(const Vector4& before);
    void KeepDistance(const Vector4& change, const Ref<SpringPanel>& spring);

    // In UIScrollViewBars.cpp.
    void CheckScrollbars();
    Vector2 ReadBars(const Vector2& otherwise) const;
    void ScrollToBars(const Vector2& otherwise);
    void TellBars(float x, float y);
    void UpdateScrollbar(const Ref<UIProgressBar>& bar, int axis);
    void FadeScrollbars(float deltaTime);

    Ref<UICamera::MouseOrTouch> mTouch; ///< the touch that pressed last
    Ref<GameObject> mHandle;            ///< the object that mTouch pressed

    std::optional<ScrollRequests> mRequests{std::in_place}; ///< none once the window is open
    std::optional<Vector4> mWindow;        ///< the base clip region in which the content is placed; none before Open
    std::optional<Vector2> mAmount;        ///< where the content was last placed
    std::optional<Vector2> mFittingAmount; ///< where it was when all of it last fitted
};

} // namespace UlmarEngine::Brix
