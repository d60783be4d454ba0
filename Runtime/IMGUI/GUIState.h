#pragma once
#include "Runtime/IMGUI/GUIClip.h"
#include "Runtime/IMGUI/GUIControlIDList.h"
#include "Runtime/IMGUI/GUIDrawQueue.h"
#include "Runtime/IMGUI/GUIWindows.h"

enum class FocusType : int32_t { Native, Keyboard, Passive };

/// State that the controls of the immediate-mode GUI share: the event, the clips, the colours, and which control has
/// the pointer and the keyboard. There is one instance, for the main thread.
class GUIState {
public:
    GUIState() = default;
    GUIState(const GUIState&) = delete;

    // Called around each OnGUI and each window's function
    void BeginOnGUI(GUIControlIDList& controlIDs);
    void EndOnGUI();

    GUIEventRecord& GetEvent() { return m_CurrentEvent ? *m_CurrentEvent : m_OwnEvent; }
    void SetEvent(const GUIEventRecord& event) { GetEvent() = event; }
    /// Sets the record that scripts see as the current event; null for an internal one.
    void SetEventRecord(GUIEventRecord* record) { m_CurrentEvent = record; }

    // The event type as a control sees it. It is Ignore for input while the GUI is disabled, and for presses and
    // releases outside the clip. While a control is hot, others get no input at all outside their clip, except for keys
    // and the wheel if they have the keyboard focus.
    GUIEventType GetEventType(const GUIEventRecord& event) const;
    GUIEventType GetEventTypeForControl(const GUIEventRecord& event, int32_t controlID) const;

    /// Returns -1 while the event is used. Outside a pass, every call returns a new ID.
    int32_t GetControlID(int32_t hint, FocusType focus, const Rectf* position = nullptr);

    // Valid for one pass
    GUIAppearance appearance;
    bool changed = false;
    int32_t depth = 0; // behaviours with a lower depth lie in front; windows lie between 0 and 1
    UTF16String mouseTooltip, keyboardTooltip;
    GUIControlIDList* currentObjectState = nullptr;
    GUIClipState clip;
    GUIDrawQueue draws; // empty outside OnGUI
    int32_t onGUIDepth = 0;

    // Kept between events. A control ID of 0 means none.
    int32_t hotControl = 0;      // owns the pointer while it is pressed
    int32_t keyboardControl = 0; // has the keyboard focus
    bool focusAllowed = true;    // false inside a window without the focus
    bool hoverAllowed = true;    // false where another window covers the pointer
    bool mouseUsed = false;
    GUIWindowList windows;
    InstanceID defaultSkin = 0; // 0 until first used

private:
    GUIEventRecord m_OwnEvent;
    GUIEventRecord* m_CurrentEvent = nullptr;
    int32_t m_NextControlID = 1;
};

GUIState& GetGUIState();
void ResetGUIState(); // called when the engine starts and ends
