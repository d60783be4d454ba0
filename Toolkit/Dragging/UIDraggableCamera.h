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
    Vector2 scale{1, 1};          ///< weights of the axes
    float scrollWheelFactor = 0;
    DragEffect dragEffect = DragEffect::MomentumAndSpring; ///< how it is kept inside; it coasts with all three
    bool smoothDragStart = true;                           ///< the first drag event of a press moves nothing
    float momentumAmount = 35;                             ///< percent of a drag step that becomes momentum

    Vector2 currentMomentum() const { return mMomentum; }
    void SetCurrentMomentum(const Vector2& momentum) { mMomentum = momentum; }
    bool ConstrainToBounds(bool immediate); ///< false when the view is inside

    void Press(bool isPressed);
    void Drag(Vector2 delta); ///< in pixels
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
    Bounds mBounds;    ///< in world space
    float mScroll = 0; ///< what the wheel has yet to turn into momentum
    Ref<UIRoot> mRoot;
    bool mDragStarted = false;
};

} // namespace UlmarEngine::Brix
