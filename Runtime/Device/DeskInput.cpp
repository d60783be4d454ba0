#include "Runtime/Device/DeskInput.h"
#include "Platform/App/Input/DeskEvent.h"
#include "Platform/App/Machine.h"
#include "Runtime/Device/MouseEmulation.h"
#include "Runtime/Device/Touches.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Screen/ScreenManager.h"
#include "Runtime/Screen/Shell.h"
#include "ScriptCore/Unicode.h"

static constexpr float kLinesPerWheelStep = 3;

static GUIEventRecord MakeRecord(GUIEventType type, const App::DeskEvent& event) {
    GUIEventRecord record;
    record.type = type;
    record.mousePosition = GetGUIPointerPosition();
    record.keyCode = uint16_t(KeyCodeForName(event.key.c_str()));
    if (event.shift) record.modifiers |= kModifierShift;
    if (event.control) record.modifiers |= kModifierControl;
    if (event.alt) record.modifiers |= kModifierAlt;
    if (event.command) record.modifiers |= kModifierCommand;
    if (event.capsLock) record.modifiers |= kModifierCapsLock;
    return record;
}

/// Queues one event for each UTF-16 unit. Only the first has the key's code.
static void ReceiveKeyDown(const App::DeskEvent& event) {
    if (event.key == "escape") GetScreenManager().SetLockCursor(false); // the user's way out
    const bool isReturn = event.key == "return" || event.key == "enter";
    const std::string text = isReturn ? "\n" : event.key == "tab" ? "\t" : event.text;
    if (event.key != "tab") GetInputManager().inputString += event.key == "backspace" ? "\b" : text;

    GUIEventRecord record = MakeRecord(GUIEventType::KeyDown, event);
    if (text.empty()) GetInputEventQueue().Push(record);
    for (char16_t unit : Script::ToUtf16(text)) {
        record.character = unit;
        GetInputEventQueue().Push(record);
        record.keyCode = 0;
    }
}

static void ReceiveWheel(const App::DeskEvent& event) {
    const Vector2f steps = {float(event.steps.x), float(event.steps.y)};
    GetInputManager().scrollDelta += steps;
    GUIEventRecord record = MakeRecord(GUIEventType::ScrollWheel, event);
    record.delta = Vector2f{steps.x, -steps.y} * kLinesPerWheelStep; // the GUI's y runs downwards
    GetInputEventQueue().Push(record);
}

static void ReceivePlacedPointer(const App::DeskEvent& event) {
    const Vector2f place = WindowPointToScreen(event.location);
    const App::Point moved = {event.location.x + event.movement.x, event.location.y + event.movement.y};
    MoveMouse(place, WindowPointToScreen(moved) - place);
}

void ReceiveDeskEvent(const App::DeskEvent& event) {
    switch (event.kind) {
    case App::DeskEvent::KeyDown: return ReceiveKeyDown(event);
    case App::DeskEvent::KeyUp: return GetInputEventQueue().Push(MakeRecord(GUIEventType::KeyUp, event));
    case App::DeskEvent::Wheel: return ReceiveWheel(event);
    case App::DeskEvent::PointerMoved: return HoverMouseAt(WindowPointToScreen(event.location));
    case App::DeskEvent::PointerPlaced: return ReceivePlacedPointer(event);
    case App::DeskEvent::Composition:
        // A press without a key makes text fields show the change.
        GetInputManager().compositionString = event.text;
        return GetInputEventQueue().Push(MakeRecord(GUIEventType::KeyDown, event));
    }
}

void PlaceComposition(Vector2f cursor) {
    GetInputManager().compositionCursorPosition = cursor;
    const App::View* view = GetAppUlmarView();
    if (!view) return;
    const App::Size size = view->GetBounds().GetSize();
    const App::Point point = view->ConvertToWindow({cursor.x * size.width / GetScreenManager().GetWidth(),
                                                    cursor.y * size.height / GetScreenManager().GetHeight()});
    App::Machine::Current().PlaceCandidates({point.x, point.y, 0, 0});
}
