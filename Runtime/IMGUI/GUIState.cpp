#include "Runtime/IMGUI/GUIState.h"
#include <optional>

static std::optional<GUIState> s_State;

GUIState& GetGUIState() { return s_State ? *s_State : s_State.emplace(); }
void ResetGUIState() { s_State.reset(); }

void GUIState::BeginOnGUI(GUIControlIDList& controlIDs) {
    currentObjectState = &controlIDs;
    controlIDs.BeginPass();
    appearance = {};
    changed = false;
    depth = 1;
    ++onGUIDepth;
}

void GUIState::EndOnGUI() {
    draws.Draw();
    mouseTooltip.clear();
    keyboardTooltip.clear();
    currentObjectState = nullptr;
    --onGUIDepth;
}

GUIEventType GUIState::GetEventType(const GUIEventRecord& event) const {
    using enum GUIEventType;
    const GUIEventType type = event.type;
    if (!appearance.enabled) return type == Repaint || type == Layout || type == Used ? type : Ignore;
    const bool needsPointer = type == MouseDown || type == MouseUp || type == DragUpdated || type == DragPerform;
    return needsPointer && !clip.IsMouseInsideClip() ? Ignore : type;
}

GUIEventType GUIState::GetEventTypeForControl(const GUIEventRecord& event, int32_t controlID) const {
    using enum GUIEventType;
    if (hotControl == 0) return GetEventType(event);
    if (event.type >= Repaint) return event.type;
    const bool isKeyOrWheel = event.type >= KeyDown;
    const bool isAddressed =
        clip.IsMouseInsideClip() || controlID == hotControl || (isKeyOrWheel && controlID == keyboardControl);
    return appearance.enabled && isAddressed ? event.type : Ignore;
}

int32_t GUIState::GetControlID(int32_t hint, FocusType focus, const Rectf* position) {
    if (!currentObjectState) return m_NextControlID++;
    const GUIEventType type = GetEvent().type;
    if (type == GUIEventType::Used) return -1;

    const bool isFocusable = focus != FocusType::Native && focus != FocusType::Passive;
    GUIControlIDEntry& entry = currentObjectState->GetNext(hint, isFocusable, m_NextControlID);
    if (!isFocusable) return entry.id;
    if (type == GUIEventType::KeyDown && appearance.enabled)
        currentObjectState->NoteFocusable(entry.id, keyboardControl);
    if (position && type != GUIEventType::Layout) entry.rect = *position;
    return entry.id;
}
