#include "Runtime/Device/GameControllers.h"
#include "Platform/App/Clock.h"
#include "Platform/App/Input/GameController.h"
#include "Runtime/Input/InputManager.h"
#include <bitset>
#include <utility>

namespace {
using Buttons = std::bitset<kJoystickButtonCount>;
constexpr uint32_t kUsedButtons = 0b1111'1111'1111'0001; // no controller has buttons 1 to 3

bool s_Paused[4]; // by controller: the pause button was pressed since the last frame

void ControllerPauseHandler(const App::GameController* controller) {
    const auto& all = App::GetGameControllers();
    for (size_t i = 0; i < all.size() && i < std::size(s_Paused); ++i)
        if (all[i].get() == controller) s_Paused[i] = !s_Paused[i];
}

Buttons GetButtons(const App::GameController& from) {
    Buttons buttons;
    buttons[4] = from.padUp;
    buttons[5] = from.padRight;
    buttons[6] = from.padDown;
    buttons[7] = from.padLeft;
    buttons[8] = from.leftShoulder;
    buttons[9] = from.rightShoulder;
    buttons[10] = from.extended && from.leftTrigger;
    buttons[11] = from.extended && from.rightTrigger;
    buttons[12] = from.y;
    buttons[13] = from.b;
    buttons[14] = from.a;
    buttons[15] = from.x;
    return buttons;
}

void ReportSticks(int joystick, const App::GameController& from) {
    InputManager& input = GetInputManager();
    const App::Point& left = from.extended ? from.leftStick : from.pad;
    input.SetJoystickAxisValue(joystick, 0, float(left.x));
    input.SetJoystickAxisValue(joystick, 1, float(-left.y)); // up is negative
    if (!from.extended) return;
    input.SetJoystickAxisValue(joystick, 2, float(from.rightStick.x));
    input.SetJoystickAxisValue(joystick, 3, float(-from.rightStick.y));
}

/// Joystick 0 combines all others.
void ReportJoystickButtons(int joystick, Buttons buttons) {
    for (int button = 0; button < kJoystickButtonCount; ++button)
        if (kUsedButtons >> button & 1)
            GetInputManager().SetKeyState(kFirstJoystickButton + joystick * kJoystickButtonCount + button,
                                          buttons[size_t(button)]);
}
} // namespace

void PollGameControllers() {
    const auto& controllers = App::GetGameControllers();
    static int s_LastCount;
    const int count = std::min(int(controllers.size()), kJoystickCount - 1);
    if (count == 0 && s_LastCount == 0) return;

    Buttons any;
    for (int i = 0; i < count; ++i) {
        App::GameController& controller = *controllers[size_t(i)];
        if (!controller.onPause) controller.onPause = [&controller] { ControllerPauseHandler(&controller); };
        controller.readTime = App::GetTime();
        ReportSticks(i + 1, controller);
        Buttons buttons = GetButtons(controller);
        buttons[0] = size_t(i) < std::size(s_Paused) && std::exchange(s_Paused[i], false);
        ReportJoystickButtons(i + 1, buttons);
        any |= buttons;
    }
    ReportJoystickButtons(0, any); // joystick 0 holds a button while any other does
    for (int joystick = count + 1; joystick <= s_LastCount; ++joystick) { // releases what an unplugged controller held
        ReportSticks(joystick, {});
        ReportJoystickButtons(joystick, {});
    }
    s_LastCount = count;
}
