#pragma once
#include "Runtime/Math/Vector2.h"
#include <cstdint>
#include <deque>
#include <string>

enum class GUIEventType : int {
    MouseDown,
    MouseUp,
    MouseMove,
    MouseDrag,
    KeyDown,
    KeyUp,
    ScrollWheel,
    Repaint,
    Layout,
    DragUpdated,
    DragPerform,
    Ignore,
    Used, // a control has consumed the event
    ValidateCommand,
    ExecuteCommand,
    DragExited,
    ContextClick
};

enum GUIEventModifiers : int {
    kModifierShift = 1,
    kModifierControl = 2,
    kModifierAlt = 4,
    kModifierCommand = 8,
    kModifierNumeric = 16, // the key is on the keypad
    kModifierCapsLock = 32,
    kModifierFunctionKey = 64
};

/// An event of the immediate-mode GUI.
struct GUIEventRecord {
    GUIEventType type = GUIEventType::Ignore;
    Vector2f mousePosition, delta; // in pixels; the origin is the upper left corner
    int button = 0;                // 0 for the left button or the first finger
    int modifiers = 0;             // GUIEventModifiers
    float pressure = 0;
    int clickCount = 0;
    char16_t character = 0;
    uint16_t keyCode = 0;
    std::string commandName;
};

/// Input since the last frame, in order of arrival.
class InputEventQueue {
public:
    void Push(const GUIEventRecord& event) {
        if (event.type != GUIEventType::Ignore) m_Events.push_back(event);
    }
    bool Pop(GUIEventRecord& event) { // returns false if the queue is empty
        if (m_Events.empty()) return false;
        event = std::move(m_Events.front());
        m_Events.pop_front();
        ++m_PoppedCount;
        return true;
    }
    int Count() const { return int(m_Events.size()); }
    /// The reference stays valid while events are pushed.
    GUIEventRecord& Get(int index) { return m_Events[size_t(index)]; }
    void Remove(int index) { m_Events.erase(m_Events.begin() + index); }
    void Clear() { m_Events.clear(); }
    /// Number of events popped so far, by which a loop over the queue can correct its index.
    uint32_t GetPoppedCount() const { return m_PoppedCount; }

private:
    std::deque<GUIEventRecord> m_Events;
    uint32_t m_PoppedCount = 0;
};
InputEventQueue& GetInputEventQueue();
