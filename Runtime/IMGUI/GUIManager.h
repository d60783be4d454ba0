#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/IMGUI/GUIControlIDList.h"
#include "Runtime/IMGUI/GUIEvent.h"

class GUIState;

/// A behaviour with an OnGUI method. Its memory must last to the end of the frame in which it leaves the manager.
class GUIBehaviour {
public:
    virtual bool UsesLayout() const = 0;
    /// Runs OnGUI within a pass of the manager. Catches exceptions, and returns false if there was one.
    virtual bool CallOnGUI(bool useLayout) = 0;

    void LeaveGUIManager() { m_Node.Leave(); }

protected:
    ~GUIBehaviour() = default;

private:
    friend class GUIManager;
    MemberList<GUIBehaviour>::Node m_Node{this};
    GUIControlIDList m_ControlIDs;
};

/// Decides who gets each event of the immediate-mode GUI. Every event is preceded by a Layout pass of its own. Input
/// goes to the windows, then to the behaviours in the order in which they joined, until one uses it. A Repaint goes in
/// reverse order, so that whatever gets input first is drawn on top. Behaviours may join and leave at any time.
class GUIManager {
public:
    void AddGUIBehaviour(GUIBehaviour& behaviour) { m_Behaviours.Add(behaviour.m_Node); }

    void DoGUIForQueuedEvents();                        // called before Update; unused events stay in the queue
    void Repaint();                                     // called after the cameras have drawn
    void Dispatch(GUIEventRecord& event, bool isInput); // sets the type to Used if a control consumed the event

    bool GetMouseUsed() const; // true if the GUI used the last press, or the pointer was over it
    /// Time of the last press or release, in real seconds since the start.
    float GetLastInputEventTime() const { return m_LastInputEventTime; }

    // Callbacks that the script bindings set
    void (*makeMasterEventCurrent)() = [] {};
    void (*finishRepaint)() = [] {};
    /// Returns whether a text field has taken typed text since the last call.
    bool (*takeTextChange)() = [] { return false; };
    /// Returns the engine's own dialog, which takes all events while it is open, or null.
    GUIBehaviour* (*findExclusiveBehaviour)() = []() -> GUIBehaviour* { return nullptr; };

private:
    struct Call {
        int32_t depth;
        GUIBehaviour* behaviour;
    };
    using CallList = TempVector<Call>;

    static bool DoGUI(GUIState& state, GUIBehaviour& behaviour, bool useLayout);
    static void RunLayoutPass(GUIState& state, CallList& calls);
    static bool RunInputPass(GUIState& state, const CallList& calls);
    static void RunRepaintPass(GUIState& state, const CallList& calls);
    static void MoveKeyboardFocus(GUIState& state, const CallList& calls, bool forward);

    MemberList<GUIBehaviour> m_Behaviours;
    GUIEventRecord m_LastEvent; // a Repaint takes its pointer position from here
    float m_LastInputEventTime = 0;
};

GUIManager& GetGUIManager();
void ResetGUIManager(); // called when the engine starts and ends
