#pragma once
#include "Runtime/Core/MemberList.h"
#include "Runtime/IMGUI/GUIControlIDList.h"
#include "Runtime/IMGUI/GUIEvent.h"

class GUIState;

/// A behaviour with an OnGUI, as the manager sees it. Its memory must last to the end of the frame in which it leaves.
class GUIBehaviour {
public:
    virtual bool UsesLayout() const = 0;
    /// Runs OnGUI, inside a pass that the manager has begun, and keeps what it throws to itself. False when it threw.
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
/// goes to the windows, then to the behaviours in the order in which they joined, until one uses it; a Repaint goes the
/// other way, so that who is asked first is drawn on top. Behaviours may join and leave at any time.
class GUIManager {
public:
    void AddGUIBehaviour(GUIBehaviour& behaviour) { m_Behaviours.Add(behaviour.m_Node); }

    void DoGUIForQueuedEvents();                        // before Update; what nobody uses stays in the queue
    void Repaint();                                     // after the cameras
    void Dispatch(GUIEventRecord& event, bool isInput); // its type comes back as Used when a control took it

    bool GetMouseUsed() const; // the last press went to the GUI, or the pointer was over it
    float GetLastInputEventTime() const { return m_LastInputEventTime; } // of a press or release, in real seconds

    // Filled by whoever gives the GUI to scripts
    void (*makeMasterEventCurrent)() = [] {};
    GUIBehaviour* (*findExclusiveBehaviour)() = []() -> GUIBehaviour* { return nullptr; }; // a dialog of the engine's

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
    GUIEventRecord m_LastEvent; // a Repaint has its pointer
    float m_LastInputEventTime = 0;
};

GUIManager& GetGUIManager();
void ResetGUIManager(); // the engine starts or ends
