#pragma once
#include "ScriptApi/Math/Bounds.h"
#include "ScriptApi/Math/Plane.h"
#include "ScriptApi/Object/ScriptBehaviour.h"

namespace UlmarEngine::Brix {

class UIPanel;
class UIRect;

/// Moves a transform with the touch that drags this game object: a window by its title bar, say. It coasts after the
/// release, and can be kept inside a panel.
class UIDragObject : public ScriptBehaviour {
public:
    static void Describe(Description<UIDragObject>& type);

    enum class DragEffect {
        None,             ///< stops with the touch, and never leaves its bounds
        Momentum,         ///< coasts; held inside while dragged, sprung back while coasting
        MomentumAndSpring ///< coasts; may be dragged outside, and springs back
    };

    Ref<Transform> target;
    Ref<UIPanel> panelRegion;         ///< the one above the target when null
    Vector3 scrollMomentum;           ///< for each unit of the wheel, in world space
    bool restrictWithinPanel = false; ///< cleared when there is no panel
    Ref<UIRect> contentRect;          ///< what is kept inside; else the target's widget, else all widgets below it
    DragEffect dragEffect = DragEffect::MomentumAndSpring;
    float momentumAmount = 35; ///< percent of a drag step that becomes momentum

    Vector3 dragMovement() const { return scale; } ///< weights of the target's local axes
    void SetDragMovement(const Vector3& weights) { scale = weights; }
    void CancelMovement(); ///< and rounds the position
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
    void Move(const Vector3& worldDelta);

    float scrollWheelFactor = 0; ///< the older form of scrollMomentum
    Plane mPlane;                ///< on which the touch is followed
    Vector3 mTargetPos;          ///< in world space, before rounding
    Vector3 mLastPos;            ///< of the touch, on the plane
    Vector3 mMomentum;
    Vector3 mScroll; ///< what the wheel has yet to turn into momentum
    Bounds mBounds;  ///< of the content, in the panel's space
    int mTouchID = 0;
    bool mStarted = false; ///< the press has had its first drag event
    bool mPressed = false;
};

} // namespace UlmarEngine::Brix
