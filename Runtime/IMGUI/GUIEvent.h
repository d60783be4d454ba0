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
    Used, // a control took it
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

/// What the immediate-mode GUI reacts to.
struct GUIEventRecord {
    GUIEventType type = GUIEventType::Ignore;
    Vector2f mousePosition, delta; // pixels from the upper left corner
    int button = 0;                // 0 for the left one, or the first finger
    int modifiers = 0;             // GUIEventModifiers
    float pressure = 0;
    int clickCount = 0;
    char16_t character = 0;
    uint16_t keyCode = 0;
    std::string commandName;
};

/// What happened since the last frame, in its order.
class InputEventQueue {
public:
    void Push(const GUIEventRecord& event) {
        if (event.type != GUIEventType::Ignore) m_Events.push_back(event);
    }
    bool Pop(GUIEventRecord& event) { // false when there is none
        if (m_Events.empty()) return false;
        event = std::move(m_Events.front());
        m_Events.pop_front();
        ++m_PoppedCount;
        return true;
    }
    int Count() const { return int(m_Events.size()); }
    GUIEventRecord& Get(int index) { return m_Events[size_t(index)]; } // stays in its place while others are pushed
    void Remove(int index) { m_Events.erase(m_Events.begin() + index); }
    void Clear() { m_Events.clear(); }
    uint32_t GetPoppedCount() const { return m_PoppedCount; } // only grows: it tells a walk how far its place has moved

private:
    std::deque<GUIEventRecord> m_Events;
    uint32_t m_PoppedCount = 0;
};
InputEventQueue& GetInputEventQueue();
