#include "ScriptApi/IMGUI/Event.h"
#include "ScriptCore/Format.h"
#include <bit>

namespace UlmarEngine {
namespace {
template <class T> using EventGetter = Native<T(const void* event)>;

Native<void*()> initEvent{"UlmarEngine.Event::Init"};
Native<void(void* event)> cleanupEvent{"UlmarEngine.Event::Cleanup"};
Native<void(void* event)> use{"UlmarEngine.Event::Use"};
Native<bool(void* event)> popEvent{"UlmarEngine.Event::PopEvent"};
Native<void(void* event)> setNativeEvent{"UlmarEngine.Event::Internal_SetNativeEvent"};
EventGetter<EventType> getRawType{"UlmarEngine.Event::get_rawType"};
EventGetter<EventType> getType{"UlmarEngine.Event::get_type"};
Native<EventType(const void* event, int32_t controlID)> getTypeForControl{"UlmarEngine.Event::GetTypeForControl"};
EventGetter<Vector2> getMousePosition{"UlmarEngine.Event::Internal_GetMousePosition"};
EventGetter<Vector2> getMouseDelta{"UlmarEngine.Event::Internal_GetMouseDelta"};
EventGetter<EventModifiers> getModifiers{"UlmarEngine.Event::get_modifiers"};
EventGetter<char16_t> getCharacter{"UlmarEngine.Event::get_character"};
EventGetter<KeyCode> getKeyCode{"UlmarEngine.Event::get_keyCode"};
EventGetter<String> getCommandName{"UlmarEngine.Event::get_commandName"};

String NameModifiers(EventModifiers modifiers) {
    constexpr const char* kNameOfBit[] = {"Shift", "Control", "Alt", "Command", "Numeric", "CapsLock", "FunctionKey"};
    Array<String> names;
    for (size_t bit = 0; bit < std::size(kNameOfBit); ++bit)
        if (int(modifiers) >> bit & 1) names.Add(kNameOfBit[bit]);
    return names.empty() ? "None" : String::Join(", ", names);
}
} // namespace

void Describe(EnumDescription<EventType>& type) {
    using enum EventType;
    type.Enum("UlmarEngine.EventType", {{"MouseDown", MouseDown},
                                        {"MouseUp", MouseUp},
                                        {"MouseMove", MouseMove},
                                        {"MouseDrag", MouseDrag},
                                        {"KeyDown", KeyDown},
                                        {"KeyUp", KeyUp},
                                        {"ScrollWheel", ScrollWheel},
                                        {"Repaint", Repaint},
                                        {"Layout", Layout},
                                        {"DragUpdated", DragUpdated},
                                        {"DragPerform", DragPerform},
                                        {"Ignore", Ignore},
                                        {"Used", Used},
                                        {"ValidateCommand", ValidateCommand},
                                        {"ExecuteCommand", ExecuteCommand},
                                        {"DragExited", DragExited},
                                        {"ContextClick", ContextClick}});
}

void Event::Describe(Description<Event>& type) {
    type.Class<ScriptObject>("UlmarEngine.Event");
    type.ResetStatics([] { s_Current = s_MasterEvent = nullptr; });
}

Event::Event() : m_Ptr(initEvent()) {}
Event::~Event() { cleanupEvent(m_Ptr); }

void Event::Internal_MakeMasterEventCurrent() {
    if (!s_MasterEvent) s_MasterEvent = New<Event>();
    s_Current = s_MasterEvent;
    setNativeEvent(s_MasterEvent->m_Ptr);
}
bool Event::PopEvent(const Ref<Event>& outEvent) { return popEvent(outEvent->m_Ptr); }

EventType Event::rawType() const { return getRawType(m_Ptr); }
EventType Event::type() const { return getType(m_Ptr); }
EventType Event::GetTypeForControl(int32_t controlID) const { return getTypeForControl(m_Ptr, controlID); }
bool Event::isKey() const { return type() == EventType::KeyDown || type() == EventType::KeyUp; }
bool Event::isMouse() const { return type() <= EventType::MouseDrag; }
Vector2 Event::mousePosition() const { return getMousePosition(m_Ptr); }
Vector2 Event::delta() const { return getMouseDelta(m_Ptr); }
EventModifiers Event::modifiers() const { return getModifiers(m_Ptr); }
char16_t Event::character() const { return getCharacter(m_Ptr); }
KeyCode Event::keyCode() const { return getKeyCode(m_Ptr); }
String Event::commandName() const { return getCommandName(m_Ptr); }
void Event::Use() { use(m_Ptr); }

int32_t Event::GetHashCode() const {
    uint32_t hash = 1;
    if (isKey()) hash = uint16_t(keyCode());
    if (isMouse()) hash = std::bit_cast<uint32_t>(mousePosition().x) ^ std::bit_cast<uint32_t>(mousePosition().y) << 2;
    return int32_t(hash * 37 | uint32_t(modifiers()));
}

bool Event::Equals(const ScriptObject* other) const {
    if (other == this) return true;
    if (!other || typeid(*other) != typeid(*this)) return false;
    const auto& event = static_cast<const Event&>(*other);
    if (type() != event.type() || modifiers() != event.modifiers()) return false;
    if (isKey()) return keyCode() == event.keyCode();
    return isMouse() && mousePosition() == event.mousePosition();
}

String Event::ToString() const {
    const String held = NameModifiers(modifiers());
    if (isKey() && character() != 0)
        return Format("Event: {0}   Character: {1}   Modifiers: {2}   KeyCode: {3}", type(), int32_t(character()), held,
                      keyCode());
    if (isKey()) return Format("Event: {0}   Modifiers: {1}   KeyCode: {2}", type(), held, keyCode());
    if (isMouse()) return Format("Event: {0}   Position: {1}   Modifiers: {2}", type(), mousePosition(), held);
    if (type() == EventType::ValidateCommand || type() == EventType::ExecuteCommand)
        return Format("Event: {0}   \"{1}\"", type(), commandName());
    return Format("{0}", type());
}

} // namespace UlmarEngine
