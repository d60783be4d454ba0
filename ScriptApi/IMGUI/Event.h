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
    Layout, ///< precedes every other event, so that controls report their sizes
    DragUpdated,
    DragPerform,
    Ignore,
    Used, ///< a control has handled the event
    ValidateCommand,
    ExecuteCommand,
    DragExited,
    ContextClick,
    mouseDown = MouseDown, ///< other spellings, as older scripts have them
    mouseUp,
    mouseMove,
    mouseDrag,
    keyDown,
    keyUp,
    scrollWheel,
    repaint,
    layout,
    dragUpdated,
    dragPerform,
    ignore,
    used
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
    Event(); ///< makes an event of the type Ignore
    Event(const Event&) = delete;
    ~Event() override;

    /// Null before the first OnGUI. From then on one object, whose values change with each event.
    static const Ref<Event>& current() { return s_Current; }
    static bool PopEvent(const Ref<Event>& outEvent); ///< false if the queue is empty, with outEvent unchanged

    EventType rawType() const;
    /// Ignore for input while the GUI is disabled, and for presses and releases outside the current clip.
    EventType type() const;
    /// The hot control also gets pointer events outside the clip.
    EventType GetTypeForControl(int32_t controlID) const;
    bool isKey() const;
    bool isMouse() const; ///< false for the scroll wheel

    Vector2 mousePosition() const; ///< in pixels from the upper left corner of the current group or window
    Vector2 delta() const;         ///< movement of the pointer, or steps of the scroll wheel
    EventModifiers modifiers() const;
    char16_t character() const; ///< 0 for a key that types nothing
    KeyCode keyCode() const;
    String commandName() const;
    void Use(); ///< marks the event as handled: no other control gets it

    int32_t GetHashCode() const override;
    bool Equals(const ScriptObject* other) const override;
    String ToString() const override;

    static void Internal_MakeMasterEventCurrent(); ///< the engine calls it before each dispatch

private:
    void* m_Ptr; ///< the engine object behind this one
    static inline Ref<Event> s_Current, s_MasterEvent;
};

} // namespace UlmarEngine
