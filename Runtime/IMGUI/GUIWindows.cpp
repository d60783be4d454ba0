#include "Runtime/IMGUI/GUIWindows.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Fonts/Font.h"
#include "Runtime/IMGUI/GUIContentRecord.h"
#include "Runtime/IMGUI/GUIState.h"
#include "Runtime/IMGUI/GUIStyle.h"
#include <ranges>

/// Limit for one Layout pass, which ends the loop if window functions declare a window with a new ID in every call.
static constexpr int kMostWindows = 1000;

namespace {
/// Begins and ends a clip pass for the windows, and restores the appearance afterwards.
class WindowsPass {
public:
    explicit WindowsPass(GUIState& state) : m_State(state), m_Appearance(state.appearance) {
        state.clip.Begin(state.GetEvent());
    }
    ~WindowsPass() {
        m_State.appearance = m_Appearance;
        m_State.clip.End(m_State.GetEvent());
    }

private:
    GUIState& m_State;
    const GUIAppearance m_Appearance;
};

bool HasBackground(const GUIWindow& window) {
    const GUIStyle* style = window.handles.styleRecord;
    return style && style->m_Normal.m_Background;
}

/// Copies the list for a loop in which window functions may declare more windows.
TempVector<GUIWindow*> CopyOf(std::span<const std::unique_ptr<GUIWindow>> windows) {
    TempVector<GUIWindow*> copy(windows.size());
    std::ranges::transform(windows, copy.begin(), [](const auto& window) { return window.get(); });
    return copy;
}
} // namespace

// ---- Declarations

GUIWindow* GUIWindowList::Find(int32_t id) const {
    for (const auto& window : m_Windows)
        if (window->id == id) return window.get();
    return m_ModalWindow && m_ModalWindow->id == id ? m_ModalWindow.get() : nullptr;
}

Rectf GUIWindowList::DoWindow(GUIState& state, int32_t id, const Rectf& rect, const GUIContentRecord& title,
                              GUIWindowHandles handles, bool forceRect, bool modal) {
    GUIWindow* window = Find(id);
    const bool isSecondModal = modal && m_ModalWindow && window != m_ModalWindow.get();
    // The answer to one question may open the next while the first is still listed: that is no error.
    if (isSecondModal && m_ModalWindow->used)
        ReportError(window ? "Attempting to show modal windows at once; the newer windows will not be modal"
                           : "You cannot show two modal windows at once");
    if (!window) {
        if (isSecondModal || state.GetEvent().type != GUIEventType::Layout) return rect; // it is laid out first
        m_NewWindowCount = std::min(m_NewWindowCount, m_Windows.size());
        const auto place = m_Windows.begin() + ptrdiff_t(m_NewWindowCount++);
        window = m_Windows.insert(place, std::make_unique<GUIWindow>(id))->get();
    }
    if (modal && !m_ModalWindow) {
        const auto place = std::ranges::find(m_Windows, window, &std::unique_ptr<GUIWindow>::get);
        if (size_t(place - m_Windows.begin()) < m_NewWindowCount) --m_NewWindowCount;
        m_ModalWindow = std::move(*place);
        m_Windows.erase(place);
    }

    if (!std::exchange(window->moved, false)) window->rect = rect;
    window->title = title.text;
    window->titleImage = title.image;
    window->titleFont = GUIStyle::GetDefaultFont();
    window->handles = std::move(handles);
    window->used = true;
    window->forceRect = forceRect;
    window->appearance = state.appearance;
    window->matrix = state.clip.GetMatrix();
    return window->rect;
}

void GUIWindowList::MoveWindow(int32_t id, const Rectf& rect) {
    GUIWindow* window = Find(id);
    if (!window || window->rect == rect) return;
    window->rect = rect;
    window->moved = true;
}

Rectf GUIWindowList::GetWindowRect(int32_t id) const {
    const GUIWindow* window = Find(id);
    return window ? window->rect : Rectf();
}

void GUIWindowList::ReleaseWindowHandles() {
    for (const auto& window : m_Windows) window->handles = {};
    if (m_ModalWindow) m_ModalWindow->handles = {};
}

GUIWindow* GUIWindowList::FindNextToLayOut() const {
    auto isNext = [](const auto& window) { return window && window->used && !window->laidOut; };
    if (isNext(m_ModalWindow)) return m_ModalWindow.get();
    const auto next = std::ranges::find_if(m_Windows, isNext);
    return next != m_Windows.end() ? next->get() : nullptr;
}

void GUIWindowList::DropWithoutLayout() {
    if (m_FocusedWindow && !m_FocusedWindow->laidOut) m_FocusedWindow = nullptr;
    std::erase_if(m_Windows, [](const auto& window) { return !window->laidOut; });
    if (m_ModalWindow && !m_ModalWindow->laidOut) m_ModalWindow.reset();
    m_NewWindowCount = 0;
}

// ---- Passes

GUIWindow* GUIWindowList::FindUnderPointer(GUIState& state) const {
    for (const auto& window : m_Windows) {
        state.clip.SetMatrix(state.GetEvent(), window->matrix);
        if (RectContainsPoint(window->rect, state.GetEvent().mousePosition)) return window.get();
    }
    return nullptr;
}

void GUIWindowList::MoveToFront(GUIWindow& window) {
    const auto place = std::ranges::find(m_Windows, &window, &std::unique_ptr<GUIWindow>::get);
    if (place != m_Windows.end()) std::rotate(m_Windows.begin(), place, place + 1);
}

GUIWindow* GUIWindowList::ChooseInputTarget(GUIState& state) {
    using enum GUIEventType;
    const GUIEventType type = state.GetEvent().type;
    if (type == MouseDown) {
        m_FocusedWindow = m_ModalWindow ? m_ModalWindow.get() : FindUnderPointer(state);
        if (m_FocusedWindow) MoveToFront(*m_FocusedWindow);
        return m_FocusedWindow;
    }
    if (m_ModalWindow) return m_ModalWindow.get();
    const bool isMouse = type == MouseUp || type == MouseMove || type == MouseDrag;
    const bool followsPointer = (isMouse && state.hotControl == 0) || type == ScrollWheel || type == DragUpdated ||
                                type == DragPerform || type == DragExited;
    return followsPointer ? FindUnderPointer(state) : m_FocusedWindow;
}

void GUIWindowList::BeginWindows(GUIState& state) {
    using enum GUIEventType;
    GUIEventRecord& event = state.GetEvent();
    if (IsEmpty()) {
        state.hoverAllowed = true;
        return;
    }
    const WindowsPass pass(state);
    if (event.type == Repaint) {
        state.hoverAllowed = !m_ModalWindow && !FindUnderPointer(state);
    } else if (event.type == Layout) {
        for (const auto& window : m_Windows) window->used = window->laidOut = false;
        if (m_ModalWindow) m_ModalWindow->used = m_ModalWindow->laidOut = false;
    } else {
        GUIWindow* const target = ChooseInputTarget(state);
        const bool hidesOthers = m_ModalWindow || (target && HasBackground(*target));
        if (target) Call(state, *target);
        if (m_ModalWindow) m_ModalWindow->used = false; // its own function may have closed it
        // What a window hides can't be pressed or scrolled through it. A window without a background is a layer of
        // controls, which only covers others where it has its own.
        if (hidesOthers && (event.type == MouseDown || event.type == ScrollWheel)) event.type = Ignore;
        // A control behind a modal window still gets the end of a press that began on it.
        const bool isMouse = event.type == MouseUp || event.type == MouseMove || event.type == MouseDrag;
        if (m_ModalWindow && isMouse && !state.hotControl) event.type = Ignore;
    }
}

void GUIWindowList::EndWindows(GUIState& state) {
    const GUIEventType type = state.GetEvent().type;
    if (IsEmpty() || (type != GUIEventType::Repaint && type != GUIEventType::Layout)) return;
    const WindowsPass pass(state);
    if (type == GUIEventType::Layout) {
        m_NewWindowCount = 0; // windows that window functions declare go in front of those from OnGUI
        int count = 0;
        while (GUIWindow* window = FindNextToLayOut()) {
            if (count++ == kMostWindows) {
                ReportError("More than %d GUI windows: give a window the same ID in every call", kMostWindows);
                break;
            }
            window->laidOut = true;
            state.GetEvent().type = type; // the previous window may have used the event
            Call(state, *window);
        }
        DropWithoutLayout();
        return;
    }
    const GUIWindow* hovered = m_ModalWindow ? nullptr : FindUnderPointer(state);
    const TempVector<GUIWindow*> windows = CopyOf(m_Windows);
    for (GUIWindow* window : windows | std::views::reverse) {
        state.hoverAllowed = window == hovered;
        Call(state, *window);
    }
    state.hoverAllowed = !m_ModalWindow;
}

void GUIWindowList::DrawModalWindow(GUIState& state) {
    if (!m_ModalWindow) return;
    const WindowsPass pass(state);
    state.hoverAllowed = true;
    Call(state, *m_ModalWindow);
}

void GUIWindowList::Call(GUIState& state, GUIWindow& window) {
    if (window.handles.function == nullptr) return;
    GUIEventRecord& event = state.GetEvent();
    const bool isFocused = &window == m_FocusedWindow;
    state.appearance = window.appearance;
    state.clip.SetMatrix(event, window.matrix);

    // In every event, as a finger presses without having hovered in a Repaint before. Beside a modal window, the game's
    // objects get no clicks either.
    const bool isUnderPointer = RectContainsPoint(window.rect, event.mousePosition);
    state.mouseUsed |= isUnderPointer || &window == m_ModalWindow.get();
    if (event.type == GUIEventType::Repaint) {
        GUIStyle::SetDefaultFont(window.titleFont); // another behaviour may have chosen its own since
        if (const GUIStyle* style = window.handles.styleRecord)
            style->Draw(state, window.rect, {window.title, {}, window.titleImage},
                        {.isHover = isUnderPointer, .on = isFocused});
    }

    const size_t clipDepth = state.clip.GetDepth();
    GUIControlIDList* const outerControlIDs = state.currentObjectState;
    const bool outerFocusAllowed = std::exchange(state.focusAllowed, isFocused);
    state.clip.Push(event, window.rect, {}, {}, false);
    state.BeginOnGUI(window.controlIDs);
    const bool hasReturned = callFunction && callFunction(window);
    state.EndOnGUI();
    state.currentObjectState = outerControlIDs;
    state.focusAllowed = outerFocusAllowed;

    // Clips that an exception left open are closed here. Those that a returning function left open are an error, which
    // the end of the pass reports.
    state.clip.Pop(event);
    while (!hasReturned && state.clip.GetDepth() > clipDepth) state.clip.Pop(event);
}
