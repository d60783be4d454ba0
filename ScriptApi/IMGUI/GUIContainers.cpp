// The GUI's groups and windows.
#include "ScriptApi/IMGUI/Layout/GUILayout.h"
#include "ScriptApi/IMGUI/Layout/GUILayoutUtility.h"

namespace UlmarEngine {
namespace {
Native<Rect(int32_t id, const Rect&, const GUI::WindowFunction&, const Ref<GUIContent>& title, const Ref<GUIStyle>&,
            const Ref<GUISkin>&, bool forceRect)>
    doWindow{"UlmarEngine.GUI::INTERNAL_CALL_DoWindow"};
Native<Rect(int32_t id, const Rect&, const GUI::WindowFunction&, const Ref<GUIContent>& title, const Ref<GUIStyle>&,
            const Ref<GUISkin>&)>
    doModalWindow{"UlmarEngine.GUI::INTERNAL_CALL_DoModalWindow"};
} // namespace

void GUI::BeginGroup(const Rect& position, const Ref<GUIContent>& content, const Ref<GUIStyle>& style) {
    GUIUtility::CheckOnGUI();
    // The ID is taken in each event, whether or not the group draws anything, so the IDs of later
    // controls don't depend on its content and style.
    const int32_t id = GUIUtility::GetControlID(beginGroupHash, FocusType::Passive);
    // Both comparisons are by identity. A group with neither content nor style draws nothing and
    // leaves the mouse alone.
    if (content != GUIContent::none() || style != GUIStyle::none()) {
        if (Event::current()->type() == EventType::Repaint)
            style->Draw(position, content, id);
        else if (position.Contains(Event::current()->mousePosition()))
            GUIUtility::SetMouseUsed(true);
    }
    // This runs for any event type, Layout included, because EndGroup pops without a check of its
    // own.
    GUIClip::Push(position, {}, {}, false);
}

void GUI::EndGroup() { GUIClip::Pop(); }

Rect GUI::Window(int32_t id, const Rect& clientRect, const WindowFunction& func, const String& text) {
    return Window(id, clientRect, func, GUIContent::Temp(text), skin()->window());
}

Rect GUI::Window(int32_t id, const Rect& clientRect, const WindowFunction& func, const Ref<GUIContent>& title,
                 const Ref<GUIStyle>& style) {
    // The current skin goes along because the function runs later, when another skin may be
    // selected.
    return doWindow(id, clientRect, func, title, style, skin(), true);
}

Rect GUI::ModalWindow(int32_t id, const Rect& clientRect, const WindowFunction& func, const String& text) {
    return doModalWindow(id, clientRect, func, GUIContent::Temp(text), skin()->window(), skin());
}

// Runs the window's function with the window's own ID list and skin, then puts the previous skin
// back. The width, height and style matter in Layout alone, and the two sizes only with forceRect.
void GUI::CallWindowDelegate(const WindowFunction& func, int32_t id, const Ref<GUISkin>& windowSkin, bool forceRect,
                             float width, float height, const Ref<GUIStyle>& style) {
    // This comes first, so that the controls which func declares take their IDs from this window's
    // list.
    GUILayoutUtility::SelectIDList(id, true);
    const Ref<GUISkin> keptSkin = skin();
    const bool isLayout = Event::current()->type() == EventType::Layout;
    if (isLayout && forceRect)
        GUILayoutUtility::BeginWindow(id, style, {GUILayout::Width(width), GUILayout::Height(height)});
    else if (isLayout)
        GUILayoutUtility::BeginWindow(id, style, {});

    SetSkin(windowSkin);
    func(id);
    // The type is read afresh, since func may have changed the event.
    if (Event::current()->type() == EventType::Layout) GUILayoutUtility::Layout();
    SetSkin(keptSkin);
}

} // namespace UlmarEngine
