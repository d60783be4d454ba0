/*
 * Turns one event into a slider's new value, along either axis. A press grabs the thumb, pages
 * towards the pointer or, when size is 0, brings the thumb to the pointer and grabs it. Drags
 * continue from the SliderState stored under the control's id, while paging repeats during Repaint
 * with the timer and trough side kept in GUI. The hot control ties these events together: a press
 * takes it, and dragging, paging and release act only while it is this id.
 */
#include "ScriptApi/IMGUI/SliderHandler.h"
#include "ScriptApi/IMGUI/GUI.h"
#include "ScriptApi/Services/SystemClock.h"

namespace UlmarEngine {

static constexpr float kSmallestGrip = 12;   // in pixels; a smaller thumb can still be grabbed
static constexpr float kPageFraction = 0.9f; // a page is less than the thumb's size, so that pages overlap

static Vector2 GetPointer() { return Event::current()->mousePosition(); }

float SliderHandler::Handle() const {
    if (!slider || !thumb) return currentValue;
    switch (Event::current()->GetTypeForControl(id)) {
    case EventType::MouseDown: return OnMouseDown();
    case EventType::MouseDrag: return OnMouseDrag();
    case EventType::MouseUp: return OnMouseUp();
    case EventType::Repaint: return OnRepaint();
    default: return currentValue;
    }
}

float SliderHandler::OnMouseDown() const {
    if (!position.Contains(GetPointer()) || IsEmptySlider()) return currentValue;
    // 0 stands for no paging. OnRepaint relies on it to keep the hot control during a drag, when
    // the pointer is on the thumb.
    GUI::scrollTroughSide = 0;
    GUIUtility::SetHotControl(id);
    Event::current()->Use();
    if (ThumbSelectionRect().Contains(GetPointer())) {
        StartDraggingWithValue(ClampedCurrentValue());
        return currentValue;
    }

    GUI::SetChanged(true);
    if (SupportsPageMovements()) {
        // Release doesn't reset this flag, so without this line an earlier drag would go on when
        // the pointer moves during paging.
        GetState()->isDragging = false;
        GUI::nextScrollStepTime = SystemClock::now().AddSeconds(GUI::kScrollRepeatDelay);
        GUI::scrollTroughSide = CurrentScrollTroughSide();
        return PageMovementValue();
    }
    const float value = ValueForCurrentMousePosition();
    // The drag starts from the unclamped value, so past either end the thumb stays put until the
    // pointer comes back into range.
    StartDraggingWithValue(value);
    return Clamp(value);
}

float SliderHandler::OnMouseDrag() const {
    if (GUIUtility::hotControl() != id) return currentValue;
    const Ref<SliderState> state = GetState();
    if (!state->isDragging) return currentValue;
    GUI::SetChanged(true);
    Event::current()->Use();
    if (ValuesPerPixel() == 0) return currentValue;
    // Measures from the start of the drag, so rounding and clamping don't add up over events. At
    // 10 pixels per value, a drag from 3 that has moved 20 pixels gives 5.
    return Clamp(state->dragStartValue + (MousePosition() - state->dragStartPos) / ValuesPerPixel());
}

float SliderHandler::OnMouseUp() const {
    if (GUIUtility::hotControl() == id) {
        Event::current()->Use();
        GUIUtility::SetHotControl(0);
    }
    return currentValue;
}

/// Paging repeats here, since a pointer that is held still makes no events.
float SliderHandler::OnRepaint() const {
    slider->Draw(position, GUIContent::none(), id);
    thumb->Draw(ThumbRect(), GUIContent::none(), id);
    if (GUIUtility::hotControl() != id || !position.Contains(GetPointer()) || IsEmptySlider()) return currentValue;

    if (ThumbRect().Contains(GetPointer())) {
        if (GUI::scrollTroughSide != 0) GUIUtility::SetHotControl(0); // the thumb has reached the pointer
        return currentValue;
    }
    const DateTime now = SystemClock::now();
    // The side must still be that of the press, so paging doesn't reverse when the thumb passes
    // the pointer or the pointer crosses over.
    if (now < GUI::nextScrollStepTime || CurrentScrollTroughSide() != GUI::scrollTroughSide) return currentValue;

    GUI::nextScrollStepTime = now.AddSeconds(GUI::kScrollRepeatInterval);
    if (!SupportsPageMovements()) return ClampedCurrentValue();
    GetState()->isDragging = false;
    GUI::SetChanged(true);
    return PageMovementValue();
}

// The handler lives for one call, so whatever a drag needs later has to be kept under the id.
Ref<SliderState> SliderHandler::GetState() const { return GUIUtility::GetStateObject<SliderState>(id); }

void SliderHandler::StartDraggingWithValue(float value) const {
    const Ref<SliderState> state = GetState();
    state->dragStartPos = MousePosition();
    state->dragStartValue = value;
    state->isDragging = true;
}

float SliderHandler::ValueForCurrentMousePosition() const {
    if (ValuesPerPixel() == 0) return currentValue;
    const float thumbLength = horiz ? ThumbRect().width : ThumbRect().height;
    // Centres the thumb on the pointer. With start 0, size 0, a 16-pixel thumb and 10 pixels per
    // value, a pointer at 58 gives (58 - 8) / 10 = 5.
    return (MousePosition() - thumbLength / 2) / ValuesPerPixel() + start - size / 2;
}

float SliderHandler::PageMovementValue() const {
    // The sign follows the direction of the values. With size 2 and value 4, a press beyond the
    // thumb gives 5.8, or 2.2 when start is above end.
    const float page = size * (start > end ? -1.f : 1.f) * kPageFraction;
    return Clamp(MousePosition() > PageUpMovementBound() ? currentValue + page : currentValue - page);
}

float SliderHandler::ValuesPerPixel() const {
    if (IsEmptySlider()) return 0;
    const RectOffset& padding = *slider->padding();
    const float trough =
        horiz ? position.width - float(padding.horizontal()) : position.height - float(padding.vertical());
    // The thumb's own length is no travel. A trough of 116 with a 16-pixel thumb and values from 0
    // to 10 gives 10 pixels per value.
    return (trough - ThumbSize()) / (end - start);
}

// Length of the thumb at size 0; ThumbRect adds the pixels that size takes up.
float SliderHandler::ThumbSize() const {
    const float fixed = horiz ? thumb->fixedWidth() : thumb->fixedHeight();
    if (fixed != 0) return fixed;
    return float(horiz ? thumb->padding()->horizontal() : thumb->padding()->vertical());
}

Rect SliderHandler::ThumbRect() const {
    const bool isReversed = start >= end;
    const float scale = ValuesPerPixel();
    // The thumb covers value to value + size, so a reversed slider starts drawing at the latter.
    // At 10 pixels per value, value 4 and size 2 give offset 40 from 0 to 10, and also (4 + 2 -
    // 10) * -10 = 40 from 10 to 0.
    const float offset = (ClampedCurrentValue() + (isReversed ? size : 0) - start) * scale;
    const float length = size * (isReversed ? -scale : scale) + ThumbSize();
    const Rect inner = slider->padding()->Remove(position);
    if (!horiz) return {inner.x, offset + inner.y, inner.width, length};
    if (isReversed) return {offset + inner.x, position.y, length, position.height};
    return {offset + inner.x, inner.y, length, inner.height};
}

Rect SliderHandler::ThumbSelectionRect() const {
    Rect rect = ThumbRect();
    // Grows evenly to both sides: a length of 6 at 50 becomes 12 at 47.
    auto grow = [](float& origin, float& length) {
        if (length >= kSmallestGrip) return;
        origin -= (kSmallestGrip - length) / 2;
        length = kSmallestGrip;
    };
    grow(rect.x, rect.width);
    grow(rect.y, rect.height);
    return rect;
}

float SliderHandler::MousePosition() const { return horiz ? GetPointer().x - position.x : GetPointer().y - position.y; }

float SliderHandler::PageUpMovementBound() const {
    return horiz ? ThumbRect().xMax() - position.x : ThumbRect().yMax() - position.y;
}

int32_t SliderHandler::CurrentScrollTroughSide() const {
    // Compares with the thumb's near edge, so a pointer on the thumb also counts as beyond.
    const bool isBeyond = horiz ? GetPointer().x > ThumbRect().x : GetPointer().y > ThumbRect().y;
    return isBeyond ? 1 : -1;
}

} // namespace UlmarEngine
