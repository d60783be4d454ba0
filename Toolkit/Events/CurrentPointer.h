#pragma once
#include "Toolkit/Events/UICamera.h"

/// Questions that controls ask about the pointer whose event is being delivered.
namespace UlmarEngine::Brix::CurrentPointer {

inline constexpr int kRightButtonID = -2, kMiddleButtonID = -3;

inline bool IsRightButton() { return UICamera::currentTouchID == kRightButtonID; }
inline bool IsSecondaryButton() { return IsRightButton() || UICamera::currentTouchID == kMiddleButtonID; }
inline bool IsController() { return UICamera::currentScheme() == UICamera::ControlScheme::Controller; }

/// A controller hovers over what it has selected. Losing the selection ends a hover under every control scheme.
inline bool SelectionCountsAsHover(bool isSelected) { return !isSelected || IsController(); }

/// Whether a pointer still hovers over an object after its release. A finger never does, although the event camera goes
/// on reporting the object that a dragged finger was lifted from.
inline bool StillHovers(const Ref<GameObject>& go) {
    return UICamera::currentScheme() != UICamera::ControlScheme::Touch && UICamera::IsHighlighted(go);
}

// These return false outside an event.
inline bool HasPressed(const Ref<GameObject>& go) {
    return UICamera::currentTouch && UICamera::currentTouch->pressed == go;
}
inline bool IsOver(const Ref<GameObject>& go) {
    return UICamera::currentTouch && UICamera::currentTouch->current == go;
}
inline bool IsDragging(const Ref<GameObject>& go) {
    return UICamera::currentTouch && UICamera::currentTouch->dragged == go;
}

/// Decides whether the release will count as a click. Controls that are dragged pass BasedOnDelta.
inline void SetClickNotification(UICamera::ClickNotification when) {
    if (UICamera::currentTouch) UICamera::currentTouch->clickNotification = when;
}

} // namespace UlmarEngine::Brix::CurrentPointer
