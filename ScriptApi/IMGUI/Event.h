#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Math/Vector2.h"

namespace UlmarEngine {

enum class EventType {
    MouseDown,
    MouseUp,
    MouseMove,
    MouseDrag,
    KeyDown,
    KeyUp,
    ScrollWheel,
    Repaint,
    Layout, ///< comes before every other event: controls tell their sizes
    DragUpdated,
    DragPerform,
    Ignore,
    Used, ///< a control took it
    ValidateCommand,
    ExecuteCommand,
    DragExited,
    ContextClick
};
void Describe(EnumDescription<EventType>& type);

enum class EventModifiers {
    None = 0,
    Shift = 1,
    Control = 2,
    Alt = 4,
    Command = 8,
    Numeric = 16,
    CapsLock = 32,
    FunctionKey = 64
};
constexpr EventModifiers operator|(EventModifiers a, EventModifiers b) { return EventModifiers(int(a) | int(b)); }
constexpr EventModifiers operator&(EventModifiers a, EventModifiers b) { return EventModifiers(int(a) & int(b)); }

/// One input event. OnGUI handles Event::current(); other scripts may take what the GUI left in this frame's queue:
///     Ref<Event> event = New<Event>();
///     while (Event::PopEvent(event))
///         if (event->rawType() == EventType::KeyDown) Type(event->character());
class Event : public ScriptObject {
public:
    static void Describe(Description<Event>& type);
    Event(); ///< of the type Ignore
    Event(const Event&) = delete;
    ~Event() override;

    /// Null before the first OnGUI. From then on one object, whose values change with each event.
    static const Ref<Event>& current() { return s_Current; }
    static bool PopEvent(const Ref<Event>& outEvent); ///< false, and no change, when the queue is empty

    EventType rawType() const;
    /// Ignore for input while the GUI is disabled, and for presses and releases outside the current clip.
    EventType type() const;
    EventType GetTypeForControl(int32_t controlID) const; ///< the hot control hears the pointer outside the clip too
    bool isKey() const;
    bool isMouse() const; ///< the wheel is not

    Vector2 mousePosition() const; ///< in pixels from the upper left corner of the current group or window
    Vector2 delta() const;         ///< of the pointer, or the wheel's steps
    EventModifiers modifiers() const;
    char16_t character() const; ///< 0 for a key that types nothing
    KeyCode keyCode() const;
    String commandName() const;
    void Use(); ///< nobody else gets it

    int32_t GetHashCode() const override;
    bool Equals(const ScriptObject* other) const override;
    String ToString() const override;

    static void Internal_MakeMasterEventCurrent(); ///< the engine calls it before each dispatch

private:
    void* m_Ptr; ///< the engine's half
    static inline Ref<Event> s_Current, s_MasterEvent;
};

} // namespace UlmarEngine
