// The states of every pointer: idle, pressed, perhaps dragging, and released with a click or a drop. Handlers may
// change the pointer's objects, so these are read again after every message.
#include "Toolkit/Events/EventMessages.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

using namespace EventMessages;

static constexpr float kDoubleClickTime = 0.35f; ///< seconds from one click to the next

void UICamera::ProcessTouch(bool pressed, bool released) {
    const Ref<MouseOrTouch> touch = currentTouch;
    if (!touch) return;
    if (pressed) mTooltipTime = RealTime::time() + tooltipDelay;
    const bool isMouse = currentScheme() == ControlScheme::Mouse;
    const float dragThreshold = isMouse ? mouseDragThreshold : touchDragThreshold;
    const float clickThreshold = isMouse ? mouseClickThreshold : touchClickThreshold;
    const float drag = dragThreshold * dragThreshold, click = clickThreshold * clickThreshold;

    if (touch->pressed) {
        if (released) ProcessRelease(isMouse, drag);
        ProcessPress(pressed, click, drag);
        ProcessLongPress(*touch);
    } else if (isMouse || pressed || released) {
        ProcessPress(pressed, click, drag);
        if (released) ProcessRelease(isMouse, drag);
    }
}

void UICamera::ProcessPress(bool pressed, float click, float drag) {
    const Ref<MouseOrTouch> touch = currentTouch;
    if (!touch) return;
    if (pressed)
        BeginPress(*touch);
    else if (touch->pressed && (touch->delta.sqrMagnitude() != 0 || touch->current != touch->last))
        ProcessMovement(*touch, click, drag);
}

void UICamera::BeginPress(MouseOrTouch& touch) {
    HideTooltip();
    touch.pressStarted = true;
    if (touch.pressed) Raise(onPress, kOnPress, touch.pressed, false);
    // Only what is in use may look hovered: no finger hovers, and a controller does over what it presses.
    switch (currentScheme()) {
    case ControlScheme::Mouse:
        if (!hoveredObject() && touch.current) SetHoveredObject(touch.current);
        break;
    case ControlScheme::Touch: SetHoveredObject(nullptr); break;
    case ControlScheme::Controller: SetHoveredObject(touch.current); break;
    }

    touch.pressed = touch.dragged = touch.current;
    touch.clickNotification = ClickNotification::BasedOnDelta;
    touch.totalDelta = Vector2::zero();
    touch.dragStarted = false;
    if (touch.pressed) Raise(onPress, kOnPress, touch.pressed, true);
    HideTooltip();

    if (mSelected == touch.pressed) return;
    ReplaceSelection(touch.pressed);
    AnnounceSelection();
}

void UICamera::ProcessMovement(MouseOrTouch& touch, float click, float drag) {
    touch.totalDelta = touch.totalDelta + touch.delta;
    const float sqrDistance = touch.totalDelta.sqrMagnitude();
    const bool hasLeft = touch.last != touch.current;
    const bool begins = !touch.dragStarted;
    if (begins && !hasLeft && !(sqrDistance > drag)) return;

    const auto beginDragOver = [&](const Ref<GameObject>& over) {
        Raise(onDragStart, kOnDragStart, touch.dragged);
        Raise(onDragOver, kOnDragOver, over, touch.dragged);
    };
    if (begins) {
        touch.dragStarted = true;
        touch.delta = touch.totalDelta;
    }
    if (begins && hasLeft) { // leaving the object starts a drag, however short the movement
        isDragging = true;
        beginDragOver(touch.last);
        isDragging = false;
    }

    HideTooltip();
    isDragging = true;
    const bool wasClickCanceled = touch.clickNotification == ClickNotification::None;
    if (begins && !hasLeft) {
        beginDragOver(touch.current);
    } else if (touch.last != touch.current) {
        Raise(onDragOut, kOnDragOut, touch.last, touch.dragged);
        Raise(onDragOver, kOnDragOver, touch.current, touch.dragged);
    }
    Raise(onDrag, kOnDrag, touch.dragged, touch.delta);
    touch.last = touch.current;
    isDragging = false;

    const bool isTooFar = touch.clickNotification == ClickNotification::BasedOnDelta && sqrDistance > click;
    if (wasClickCanceled || isTooFar) touch.clickNotification = ClickNotification::None;
}

void UICamera::ProcessLongPress(MouseOrTouch& touch) {
    const bool holdsStill = touch.pressed == touch.current && !touch.dragStarted;
    if (!holdsStill || touch.clickNotification == ClickNotification::None) return;
    if (!(touch.deltaTime() > tooltipDelay)) return;
    mTooltipTime = 0;
    touch.clickNotification = ClickNotification::None;
    if (longPressTooltip) ShowTooltip(touch.pressed);
    Notify(touch.current, kOnLongPress);
}

void UICamera::ProcessRelease(bool isMouse, float drag) {
    const Ref<MouseOrTouch> pointer = currentTouch;
    if (!pointer) return;
    MouseOrTouch& touch = *pointer;
    touch.pressStarted = false;
    if (touch.pressed) {
        if (touch.dragStarted) {
            Raise(onDragOut, kOnDragOut, touch.last, touch.dragged);
            Raise(onDragEnd, kOnDragEnd, touch.dragged);
        }
        Raise(onPress, kOnPress, touch.pressed, false);
        // A click that slips off its object drops nothing. This is asked before the hover, which cancels the click.
        const bool meansClick = currentScheme() != ControlScheme::Controller &&
                                touch.totalDelta.sqrMagnitude() < drag &&
                                touch.clickNotification != ClickNotification::None;
        if (isMouse && HasCollider(touch.pressed)) {
            if (mHover == touch.current)
                Raise(onHover, kOnHover, touch.current, true);
            else
                SetHoveredObject(touch.current);
        }

        if (touch.dragged == touch.current || meansClick) {
            if (touch.pressed == touch.current && touch.clickNotification != ClickNotification::None) Click(touch);
        } else if (touch.dragStarted) {
            Raise(onDrop, kOnDrop, touch.current, touch.dragged);
        }
    }
    touch.dragStarted = false;
    touch.pressed = touch.dragged = nullptr;
}

void UICamera::Click(MouseOrTouch& touch) {
    HideTooltip();
    const float now = RealTime::time();
    const bool isDouble = touch.clicked == touch.pressed && now < touch.clickTime + kDoubleClickTime;
    Raise(onClick, kOnClick, touch.pressed);
    if (isDouble) Raise(onDoubleClick, kOnDoubleClick, touch.pressed);
    touch.clicked = touch.pressed;
    touch.clickTime = now;
}

} // namespace UlmarEngine::Brix
