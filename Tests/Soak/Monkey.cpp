/*
 * Turns random numbers into touches, keys and mouse events for a stepped machine. Act runs once a
 * frame: it presses fingers, moves or lifts those that are down, presses and releases keys, and
 * with a mouse adds hovering, wheel steps and compositions. m_Fingers and m_HeldKeys remember what
 * is down, so that it can be let go later. All choices draw from one generator, so a draw that is
 * added, dropped or moved changes the input that follows for the same seed.
 */
#include "Tests/Soak/Monkey.h"
#include "Platform/App/Input/TextInput.h"
#include <algorithm>

namespace {
constexpr size_t kMostFingers = 7; // more than there are mouse buttons

const char* const kKeys[] = {"left",      "right",  "up",     "down",  "home", "end",    "page up",    "page down",
                             "backspace", "delete", "return", "enter", "tab",  "escape", "left shift", "left ctrl",
                             "left alt",  "space",  "a",      "c",     "v",    "x",      "z",          "7"};
const char* const kTexts[] = {"a", "W", "7", " ", "-", ".", "\n", "é", "ß", "港", "⛵", "🐒", "<b>", "[ff0000]", "[-]"};

void Send(const App::DeskEvent& event) { App::GetDelegate()->DidReceiveDeskEvent(event); }
} // namespace

void Monkey::Act() {
    // A new touch is rarer while others are down. One time in 30 it is a whole handful, which
    // PressFinger cuts off at kMostFingers.
    if (m_Fingers.empty() ? OneIn(4) : OneIn(16))
        for (int count = OneIn(30) ? kMostFingers : 1; count > 0; --count) PressFinger();
    MoveFingers();

    if (OneIn(4)) PressKey();
    if (!m_HeldKeys.empty() && OneIn(3)) {
        // The chosen key goes to the end so that it can be popped cheaply. The pop must follow
        // SetKey, which takes the name by reference and still counts the key as held: releasing
        // left shift sends shift = true.
        std::swap(m_HeldKeys[Below(m_HeldKeys.size())], m_HeldKeys.back());
        SetKey(m_HeldKeys.back(), false);
        m_HeldKeys.pop_back();
    }

    if (!m_Machine.inputDevices.mouse) return;
    if (m_Fingers.empty() && OneIn(3)) Send({.kind = App::DeskEvent::PointerMoved, .location = ChoosePlace()});
    if (OneIn(12))
        Send({.kind = App::DeskEvent::Wheel, .location = m_LastPlace, .steps = {Between(-1, 1), Between(-9, 9)}});
    if (OneIn(40))
        Send({.kind = App::DeskEvent::Composition, .text = OneIn(2) ? "" : kTexts[Below(std::size(kTexts))]});
}

/// Often returns the previous place: for double taps, and for several actions on one control.
App::Point Monkey::ChoosePlace() {
    const App::Rect screen = m_Machine.screens.front()->GetBounds();
    if (!OneIn(3)) m_LastPlace = {Between(0, screen.width), Between(0, screen.height)};
    return m_LastPlace;
}

void Monkey::PressFinger() {
    if (m_Fingers.size() == kMostFingers) return;
    const bool isTap = OneIn(2);
    // Half of the fingers stay in place, a tenth are fast, and the rest move at most 5 points a
    // frame along each axis.
    const double speed = isTap ? 0 : OneIn(5) ? 60 : 5; // the fast ones leave the screen
    const App::Point place = ChoosePlace();
    m_Fingers.push_back({.number = m_Machine.PressFinger(place, 1 + OneIn(8)),
                         .place = place,
                         .velocity = {Between(-speed, speed), Between(-speed, speed)},
                         .framesLeft = Below(isTap ? 4 : 20)});
}

void Monkey::MoveFingers() {
    for (Finger& finger : m_Fingers) {
        if (finger.velocity.x != 0) {
            finger.place = {finger.place.x + finger.velocity.x, finger.place.y + finger.velocity.y};
            m_Machine.MoveFinger(finger.number, finger.place);
        }
        // With framesLeft at 0 a finger lifts in the same Act that pressed it, and with 3 in the
        // fourth. The count then drops to -1, which marks it for removal below.
        if (finger.framesLeft-- == 0) m_Machine.LiftFinger(finger.number, OneIn(20));
    }
    std::erase_if(m_Fingers, [](const Finger& finger) { return finger.framesLeft < 0; });
}

void Monkey::PressKey() {
    const bool types = OneIn(2);
    const std::string key = types ? "a" : kKeys[Below(std::size(kKeys))];
    SetKey(key, true, types ? kTexts[Below(std::size(kTexts))] : "");
    // A key pressed again while held sends another press, but is listed once and so released once.
    if (!std::ranges::count(m_HeldKeys, key)) m_HeldKeys.push_back(key);
}

void Monkey::SetKey(const std::string& key, bool isPressed, const char* text) {
    const auto isHeld = [&](const char* modifier) { return std::ranges::count(m_HeldKeys, modifier) > 0; };
    // With an input in focus, text goes there instead of into desk events. KeyChanged follows in
    // both cases.
    if (!App::GetFocusedInput()) {
        Send({.kind = isPressed ? App::DeskEvent::KeyDown : App::DeskEvent::KeyUp,
              .key = key,
              .text = text,
              .shift = isHeld("left shift"),
              .control = isHeld("left ctrl"),
              .alt = isHeld("left alt")});
    } else if (isPressed) {
        App::TypeText(text);
        if (key == "backspace") App::TypeBackspace();
        if (key == "return") App::TypeReturn();
    }
    App::GetDelegate()->KeyChanged(key.c_str(), isPressed);
}
