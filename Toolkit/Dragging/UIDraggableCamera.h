#pragma once
#include "Toolkit/Dragging/UIDragObject.h"

namespace UlmarEngine::Brix {

class UIRoot;

/// Lets the user pan the camera beside it over a large scene, within the bounds of that scene's widgets. Input comes
/// from the UIDragCamera of any collider.
class UIDraggableCamera : public ScriptBehaviour {
public:
    static void Describe(Description<UIDraggableCamera>& type);
    using DragEffect = UIDragObject::DragEffect;

    Ref<Transform> rootForBounds; ///< required
    Vector2 scale{1, 1};          ///< factors of the movement along each axis
    float scrollWheelFactor = 0;
    DragEffect dragEffect = DragEffect::MomentumAndSpring; ///< how the view is kept inside; even None coasts
    bool smoothDragStart = true;                           ///< the first drag event of a press moves nothing
    float momentumAmount = 35;                             ///< percent of a drag step that becomes momentum

    Vector2 currentMomentum() const { return mMomentum; }
    void SetCurrentMomentum(const Vector2& momentum) { mMomentum = momentum; }
    bool ConstrainToBounds(bool immediate); ///< returns false if the view was inside

    void Press(bool isPressed);
    void Drag(Vector2 delta); ///< the movement is in pixels
    void Scroll(float delta);

private:
    void Start();
    void Update();
    Vector3 CalculateConstrainOffset() const;
    void MoveBy(const Vector2& offset);

    Ref<Camera> mCam;
    Ref<Transform> mTrans;
    bool mPressed = false;
    Vector2 mMomentum;
    Bounds mBounds;    ///< the content's bounds in world space
    float mScroll = 0; ///< wheel movement that has yet to become momentum
    Ref<UIRoot> mRoot;
    bool mDragStarted = false;
};

} // namespace UlmarEngine::Brix
