#pragma once
#include "Toolkit/Events/UICamera.h"

/// What controls ask about the pointer whose event is being delivered.
namespace UlmarEngine::Brix::CurrentPointer {

inline constexpr int kRightButtonID = -2, kMiddleButtonID = -3;

inline bool IsRightButton() { return UICamera::currentTouchID == kRightButtonID; }
inline bool IsSecondaryButton() { return IsRightButton() || UICamera::currentTouchID == kMiddleButtonID; }
inline bool IsController() { return UICamera::currentScheme() == UICamera::ControlScheme::Controller; }

/// A controller has no hover but its selection, and losing the selection ends a hover under every scheme.
inline bool SelectionCountsAsHover(bool isSelected) { return !isSelected || IsController(); }

/// For a release. The event camera still reports what a dragged finger lifts from as hovered, and never takes that
/// back.
inline bool StillHovers(const Ref<GameObject>& go) {
    return UICamera::currentScheme() != UICamera::ControlScheme::Touch && UICamera::IsHighlighted(go);
}

// All false outside an event.
inline bool HasPressed(const Ref<GameObject>& go) {
    return UICamera::currentTouch && UICamera::currentTouch->pressed == go;
}
inline bool IsOver(const Ref<GameObject>& go) {
    return UICamera::currentTouch && UICamera::currentTouch->current == go;
}
inline bool IsDragging(const Ref<GameObject>& go) {
    return UICamera::currentTouch && UICamera::currentTouch->dragged == go;
}

/// Decides whether the release will click. A control that was dragged says BasedOnDelta.
inline void SetClickNotification(UICamera::ClickNotification when) {
    if (UICamera::currentTouch) UICamera::currentTouch->clickNotification = when;
}

} // namespace UlmarEngine::Brix::CurrentPointer
