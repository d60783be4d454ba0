#include "Runtime/IMGUI/GUIManager.h"
#include "Runtime/IMGUI/GUIState.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Settings/TimeManager.h"
#include <optional>

static constexpr int32_t kDepthBehindWindows = 1;
static constexpr Vector2f kNowhere = {-10000, -10000};
static constexpr char16_t kTab = 9, kBackTab = 25;

static std::optional<GUIManager> s_Manager;

GUIManager& GetGUIManager() { return s_Manager ? *s_Manager : s_Manager.emplace(); }
void ResetGUIManager() { s_Manager.reset(); }

bool GUIManager::GetMouseUsed() const { return GetGUIState().mouseUsed; }

void GUIManager::DoGUIForQueuedEvents() {
    using enum GUIEventType;
    InputEventQueue& queue = GetInputEventQueue();
    if (queue.Count() > 0) m_LastEvent = queue.Get(queue.Count() - 1);

    // OnGUI may pop events, which shifts the indices of the others.
    for (int index = 0; index < queue.Count();) {
        GUIEventRecord event = queue.Get(index);
        if (event.type == MouseDown || event.type == MouseUp || event.type == KeyDown)
            if (const auto* time = GetManagerInSlot<TimeManager>(ManagerSlot::TimeManager))
                m_LastInputEventTime = float(time->GetRealtimeSinceStartup());

        const uint32_t poppedBefore = queue.GetPoppedCount();
        if (event.type != MouseMove) Dispatch(event, true);
        index -= int(queue.GetPoppedCount() - poppedBefore);
        if (index >= 0 && event.type == Used)
            queue.Remove(index);
        else
            index = std::max(index + 1, 0);
    }
}

void GUIManager::Repaint() {
    GUIEventRecord event = m_LastEvent;
    event.type = GUIEventType::Repaint;
    Dispatch(event, false);
    finishRepaint();
}

void GUIManager::Dispatch(GUIEventRecord& event, bool isInput) {
    GUIState& state = GetGUIState();
    GUIBehaviour* const exclusive = findExclusiveBehaviour();
    bool hasReceiver = exclusive;
    m_Behaviours.ForEach([&](GUIBehaviour&) { hasReceiver = true; });
    if (!hasReceiver) {
        state.mouseUsed = false;
        return;
    }
    makeMasterEventCurrent();
    state.SetEvent(event);
    if (HasScreenManager() && GetScreenManager().GetCursorLocked()) state.GetEvent().mousePosition = kNowhere;
    if (!isInput) state.mouseUsed = false;

    // Behaviours that use no layout need no Layout pass, and get the event first, unless it is a modal window's alone.
    const bool isForModalWindow = state.windows.HasModalWindow() &&
                                  (event.type == GUIEventType::MouseDown || event.type == GUIEventType::ScrollWheel);
    CallList calls;
    bool isUsed = false;
    if (exclusive)
        calls.push_back({0, exclusive});
    else
        m_Behaviours.ForEach([&](GUIBehaviour& behaviour) {
            if (behaviour.UsesLayout())
                calls.push_back({0, &behaviour});
            else if (!isUsed && !isForModalWindow)
                isUsed = DoGUI(state, behaviour, false);
        });

    RunLayoutPass(state, calls);
    if (takeTextChange()) RunLayoutPass(state, calls); // what stands above a text field may depend on its text
    if (!isInput)
        RunRepaintPass(state, calls);
    else if (!isUsed)
        isUsed = RunInputPass(state, calls);

    if (event.type == GUIEventType::MouseDown && !isUsed) state.keyboardControl = 0;
    if (event.type == GUIEventType::MouseDown || event.type == GUIEventType::MouseUp) state.mouseUsed |= isUsed;
    if (event.type == GUIEventType::KeyDown && (event.character == kTab || event.character == kBackTab) && !isUsed)
        MoveKeyboardFocus(state, calls, !(event.modifiers & kModifierShift));

    state.windows.ReleaseWindowHandles();
    event.type = state.GetEvent().type;
}

/// Returns true if the event is used afterwards.
bool GUIManager::DoGUI(GUIState& state, GUIBehaviour& behaviour, bool useLayout) {
    if (!behaviour.m_Node.IsInList()) return false; // disabled or destroyed by an earlier OnGUI of this event
    state.clip.Begin(state.GetEvent());
    state.BeginOnGUI(behaviour.m_ControlIDs);
    const bool hasReturned = behaviour.CallOnGUI(useLayout);
    state.EndOnGUI();
    if (hasReturned)
        state.clip.End(state.GetEvent());
    else
        state.clip.Clear(state.GetEvent());
    return state.GetEvent().type == GUIEventType::Used;
}

/// Runs the Layout pass, then sorts the calls by the depth that each OnGUI has set.
void GUIManager::RunLayoutPass(GUIState& state, CallList& calls) {
    const GUIEventType type = std::exchange(state.GetEvent().type, GUIEventType::Layout);
    state.windows.BeginWindows(state);
    for (Call& call : calls) {
        DoGUI(state, *call.behaviour, true);
        call.depth = state.depth;
        state.GetEvent().type = GUIEventType::Layout; // a script that used the event doesn't end the pass for others
    }
    state.windows.EndWindows(state);
    state.GetEvent().type = type;

    // Insertion sort: stable, without allocations, and fast as the calls are mostly in order.
    for (auto call = calls.begin(); call != calls.end(); ++call)
        std::rotate(std::ranges::upper_bound(calls.begin(), call, call->depth, {}, &Call::depth), call, call + 1);
}

bool GUIManager::RunInputPass(GUIState& state, const CallList& calls) {
    bool haveWindowsSeenEvent = false;
    for (const Call& call : calls) {
        const bool windowsComeFirst =
            state.windows.HasModalWindow() || call.depth >= kDepthBehindWindows || &call == &calls.back();
        if (windowsComeFirst && !haveWindowsSeenEvent) {
            haveWindowsSeenEvent = true;
            state.windows.BeginWindows(state);
        }
        DoGUI(state, *call.behaviour, true);
        if (state.GetEvent().type == GUIEventType::Used) return true;
    }
    return false;
}

void GUIManager::RunRepaintPass(GUIState& state, const CallList& calls) {
    state.windows.BeginWindows(state);
    auto call = calls.rbegin();
    for (; call != calls.rend() && call->depth >= kDepthBehindWindows; ++call) DoGUI(state, *call->behaviour, true);
    state.windows.EndWindows(state);
    for (; call != calls.rend(); ++call) DoGUI(state, *call->behaviour, true);
    state.windows.DrawModalWindow(state);
}

void GUIManager::MoveKeyboardFocus(GUIState& state, const CallList& calls, bool forward) {
    if (calls.empty()) return;
    TempVector<const GUIControlIDList*> lists;
    if (const GUIWindow* window = state.windows.FindFocusedWindow())
        lists.push_back(&window->controlIDs);
    else
        for (const Call& call : calls)
            if (call.behaviour->m_Node.IsInList()) lists.push_back(&call.behaviour->m_ControlIDs);
    state.keyboardControl = GUIControlIDList::FocusNextControl(lists, forward);
}
