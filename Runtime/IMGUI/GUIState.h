#pragma once
#include "Runtime/IMGUI/GUIClip.h"
#include "Runtime/IMGUI/GUIControlIDList.h"
#include "Runtime/IMGUI/GUIDrawQueue.h"
#include "Runtime/IMGUI/GUIWindows.h"

enum class FocusType : int32_t { Native, Keyboard, Passive };

/// What the controls of the immediate-mode GUI share: the event, the clips, the colours, and who has the pointer and
/// the keys. There is one, for the main thread.
class GUIState {
public:
    GUIState() = default;
    GUIState(const GUIState&) = delete;

    // Around each OnGUI and each window's function
    void BeginOnGUI(GUIControlIDList& controlIDs);
    void EndOnGUI();

    GUIEventRecord& GetEvent() { return m_CurrentEvent ? *m_CurrentEvent : m_OwnEvent; }
    void SetEvent(const GUIEventRecord& event) { GetEvent() = event; }
    void SetEventRecord(GUIEventRecord* record) { m_CurrentEvent = record; } // that scripts see; null for its own

    // The type as controls see it: input is hidden from disabled ones, and from those whose clip the pointer is
    // outside.
    GUIEventType GetEventType(const GUIEventRecord& event) const;
    GUIEventType GetEventTypeForControl(const GUIEventRecord& event, int32_t controlID) const;

    /// -1 while the event is used. Outside a pass, every call gives a new one.
    int32_t GetControlID(int32_t hint, FocusType focus, const Rectf* position = nullptr);

    // Of one pass
    GUIAppearance appearance;
    bool changed = false;
    int32_t depth = 0; // behaviours of a lower one lie in front; windows lie between 0 and 1
    UTF16String mouseTooltip, keyboardTooltip;
    GUIControlIDList* currentObjectState = nullptr;
    GUIClipState clip;
    GUIDrawQueue draws; // empty outside OnGUI
    int32_t onGUIDepth = 0;

    // From one event to the next. No control has the ID 0.
    int32_t hotControl = 0;      // owns the pointer while it is pressed
    int32_t keyboardControl = 0; // gets the keys
    bool focusAllowed = true;    // false inside a window that hasn't the focus
    bool hoverAllowed = true;    // false where another window covers the pointer
    bool mouseUsed = false;
    GUIWindowList windows;
    InstanceID defaultSkin = 0; // once it was asked for

private:
    GUIEventRecord m_OwnEvent;
    GUIEventRecord* m_CurrentEvent = nullptr;
    int32_t m_NextControlID = 1;
};

GUIState& GetGUIState();
void ResetGUIState(); // the engine starts or ends
