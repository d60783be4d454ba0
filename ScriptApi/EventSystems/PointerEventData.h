#pragma once
#include "ScriptApi/EventSystems/BaseEventData.h"
#include "ScriptApi/EventSystems/RaycastResult.h"

namespace UlmarEngine::EventSystems {

/// The state of one finger or one mouse button, which its input module keeps from frame to frame. Positions are in
/// pixels from the lower left corner of the screen.
class PointerEventData : public BaseEventData {
public:
    static void Describe(Description<PointerEventData>& type);
    using BaseEventData::BaseEventData;
    enum class InputButton { Left, Right, Middle };
    enum class FramePressState { Pressed, Released, PressedAndReleased, NotChanged };

    /// The object that handled the press, or else would handle a click.
    const Ref<GameObject>& pointerPress() const { return m_PointerPress; }
    void SetPointerPress(const Ref<GameObject>& pressed); ///< the previous one becomes lastPress

    Ref<GameObject> pointerEnter;    ///< the object that got the last enter event
    List<Ref<Transform>> entered;    ///< all that got an enter event, and no exit event since, the innermost first
    Ref<GameObject> lastPress;       ///< object of the previous press, for counting clicks
    Ref<GameObject> rawPointerPress; ///< the object that was hit by the press, even if it has no handler
    Ref<GameObject> pointerDrag;     ///< the object that handles a drag of this press
    RaycastResult pointerCurrentRaycast, pointerPressRaycast;
    bool eligibleForClick = false;
    int32_t pointerId = -1; ///< ID of a finger; negative for mouse buttons
    Vector2 position, delta, pressPosition;
    /// Obsolete, and never set: "Use either pointerCurrentRaycast.worldPosition or pointerPressRaycast.worldPosition"
    Vector3 worldPosition;
    /// Obsolete, and never set: "Use either pointerCurrentRaycast.worldNormal or pointerPressRaycast.worldNormal"
    Vector3 worldNormal;
    float clickTime = 0; ///< time of the last press, in unscaled seconds
    int32_t clickCount = 0;
    Vector2 scrollDelta;
    bool useDragThreshold = true; ///< OnInitializePotentialDrag may set it to false, to drag at once
    bool dragging = false;
    InputButton button = InputButton::Left;

    bool IsPointerMoving() const { return delta.sqrMagnitude() > 0; }
    bool IsScrolling() const { return scrollDelta.sqrMagnitude() > 0; }
    bool IsLeftButton() const { return button == InputButton::Left; } ///< also true for a finger
    // Cameras of pointerCurrentRaycast and pointerPressRaycast; null for an overlay canvas.
    Ref<Camera> enterEventCamera() const;
    Ref<Camera> pressEventCamera() const;
    String ToString() const override;

private:
    Ref<GameObject> m_PointerPress;
};

} // namespace UlmarEngine::EventSystems
