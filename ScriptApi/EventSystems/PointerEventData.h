#pragma once
#include "ScriptApi/EventSystems/BaseEventData.h"
#include "ScriptApi/EventSystems/RaycastResult.h"

namespace UlmarEngine::EventSystems {

/// The state of one finger or one mouse button, which its input module keeps from frame to frame. Positions are pixels
/// from the lower left of the screen.
class PointerEventData : public BaseEventData {
public:
    static void Describe(Description<PointerEventData>& type);
    using BaseEventData::BaseEventData;
    enum class InputButton { Left, Right, Middle };
    enum class FramePressState { Pressed, Released, PressedAndReleased, NotChanged };

    const Ref<GameObject>& pointerPress() const { return m_PointerPress; } ///< got the press, or would get the click
    void SetPointerPress(const Ref<GameObject>& pressed);                  ///< the one before becomes lastPress
    Ref<GameObject> GetEntered() const; ///< pointerEnter, or the nearest parent that is left of it

    Ref<GameObject> pointerEnter;    ///< what the pointer is over, as last told by enter and exit events
    List<Ref<Transform>> enterChain; ///< pointerEnter and its parents at that time
    Ref<GameObject> lastPress;       ///< for counting clicks
    Ref<GameObject> rawPointerPress; ///< what was hit at the press, whether it handles presses or not
    Ref<GameObject> pointerDrag;     ///< handles the drag of this press
    RaycastResult pointerCurrentRaycast, pointerPressRaycast;
    bool eligibleForClick = false;
    int32_t pointerId = -1; ///< a finger's ID; the mouse buttons have negative ones
    Vector2 position, delta, pressPosition;
    /// Obsolete, and never set: "Use either pointerCurrentRaycast.worldPosition or pointerPressRaycast.worldPosition"
    Vector3 worldPosition;
    /// Obsolete, and never set: "Use either pointerCurrentRaycast.worldNormal or pointerPressRaycast.worldNormal"
    Vector3 worldNormal;
    float clickTime = 0; ///< of the last press, in unscaled seconds
    int32_t clickCount = 0;
    Vector2 scrollDelta;
    bool useDragThreshold = true; ///< a handler of OnInitializePotentialDrag may clear it
    bool dragging = false;
    InputButton button = InputButton::Left;

    bool IsPointerMoving() const { return delta.sqrMagnitude() > 0; }
    bool IsScrolling() const { return scrollDelta.sqrMagnitude() > 0; }
    bool IsLeftButton() const { return button == InputButton::Left; } ///< true for a finger, too
    // Of the raycasters that made the two hits; null for an overlay canvas.
    Ref<Camera> enterEventCamera() const;
    Ref<Camera> pressEventCamera() const;
    String ToString() const override;

private:
    Ref<GameObject> m_PointerPress;
};

} // namespace UlmarEngine::EventSystems
