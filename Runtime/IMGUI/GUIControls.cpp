#include "Runtime/IMGUI/GUIControls.h"
#include "Runtime/IMGUI/GUIContentRecord.h"
#include "Runtime/IMGUI/GUIState.h"
#include "Runtime/IMGUI/GUIStyle.h"

static constexpr int32_t kButtonHint = 2001146706;

bool DoButton(GUIState& state, const Rectf& position, const GUIContentRecord& content, const GUIStyle& style) {
    const int32_t id = state.GetControlID(kButtonHint, FocusType::Native, &position);
    GUIEventRecord& event = state.GetEvent();
    const bool isUnderPointer = RectContainsPoint(position, event.mousePosition);
    bool isClicked = false;
    // Drawing does the same for a pointer that hovers. A disabled button doesn't use the press, but is in front, too.
    if (event.type == GUIEventType::MouseDown) state.mouseUsed |= isUnderPointer && state.clip.IsMouseInsideClip();

    switch (state.GetEventTypeForControl(event, id)) {
    case GUIEventType::MouseDown:
        if (!isUnderPointer) return false;
        state.hotControl = id;
        break;
    case GUIEventType::MouseDrag:
        if (state.hotControl != id) return false;
        break;
    case GUIEventType::MouseUp:
        if (state.hotControl != id) return false;
        state.hotControl = 0;
        isClicked = isUnderPointer;
        break;
    case GUIEventType::KeyDown:
        if (event.character != ' ' || state.keyboardControl != id) return false;
        isClicked = true;
        break;
    case GUIEventType::Repaint: style.Draw(state, position, content, id, false); return false;
    default: return false;
    }
    event.type = GUIEventType::Used;
    state.changed |= isClicked;
    return isClicked;
}

void DoLabel(GUIState& state, const Rectf& position, const GUIContentRecord& content, const GUIStyle& style) {
    const GUIEventRecord& event = state.GetEvent();
    if (event.type != GUIEventType::Repaint) return;
    style.Draw(state, position, content, {});
    const Rectf visible = IntersectGUIRects(position, state.clip.GetVisibleLocalRect());
    if (!content.tooltip.empty() && RectContainsPoint(visible, event.mousePosition))
        state.mouseTooltip = content.tooltip;
}
