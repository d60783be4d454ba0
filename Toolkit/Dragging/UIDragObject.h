#pragma once
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Plane.h"
#include "ScriptApi/Object/ScriptBehaviour.h"
#include <optional>

namespace UlmarEngine::Brix {

class UIPanel;
class UIRect;

/// Moves a transform with the touch that drags this game object: a window by its title bar, say. It coasts after the
/// release, and can be kept inside a panel.
class UIDragObject : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragObject>& type);

    enum class DragEffect {
        None,             ///< stops at the release, and is always kept inside
        Momentum,         ///< coasts after the release; is kept inside while dragged, and springs back afterwards
        MomentumAndSpring ///< coasts after the release; may be dragged outside, and springs back
    };

    Ref<Transform> target;
    Ref<UIPanel> panelRegion;         ///< by default the one above the target
    Vector3 scrollMomentum;           ///< the momentum for each unit of the wheel, in world space
    bool restrictWithinPanel = false; ///< becomes false if there is no panel
    Ref<UIRect> contentRect;          ///< what is kept inside; by default the target's widget, or else all below it
    DragEffect dragEffect = DragEffect::MomentumAndSpring;
    float momentumAmount = 35; ///< percent of a drag step that becomes momentum

    Vector3 dragMovement() const { return scale; } ///< weights of the target's local axes
    void SetDragMovement(const Vector3& weights) { scale = weights; }
    void CancelMovement(); ///< also rounds the target's position
    void CancelSpring();

protected:
    Vector3 scale{1, 1, 0};

private:
    void OnEnable();
    void OnDisable();
    void OnPress(bool pressed);
    void OnDrag();
    void OnScroll(float delta);
    void LateUpdate();

    void Grab();
    void Release();
    void Coast(float deltaTime);
    void FindPanel();
    void UpdateBounds();
    bool IsConfined() const { return restrictWithinPanel && panelRegion; }
    bool Constrain(bool immediate);
    void FollowScreen();
    void Move(const Vector3& worldDelta);

    float scrollWheelFactor = 0; ///< what older scenes store for scrollMomentum
    Plane mPlane;                ///< the plane on which the touch is followed
    Vector3 mTargetPos;          ///< the target's position in world space, before rounding
    Vector3 mLastPos;            ///< the touch's last position on the plane
    Vector3 mMomentum;
    Vector3 mScroll;                ///< wheel movement that has yet to become momentum
    Bounds mBounds;                 ///< the content's bounds in the panel's space
    std::optional<Vector2> mScreen; ///< its size in units when the target was last kept inside; none before a drag
    int mTouchID = 0;
    bool mStarted = false; ///< true after the first drag event of a press
    bool mPressed = false;
};

} // namespace UlmarEngine::Brix
