#include "Tests/Device/World.h"

namespace {
struct GameControllersTest : DeviceTest {
    static bool IsHeld(const char* name) { return GetInputManager().IsKeyHeld(KeyCodeForName(name)); }
    static bool IsUp(const char* name) { return GetInputManager().IsKeyUp(KeyCodeForName(name)); }
    static bool IsDown(const char* name) { return GetInputManager().IsKeyDown(KeyCodeForName(name)); }
};
} // namespace

TEST_F(GameControllersTest, SticksMoveTheAxes) {
    App::GameController& pad = machine.ConnectController();
    pad.leftStick = {0, 1};
    pad.rightStick = {-1, 0};
    machine.ConnectController(false).pad = {1, 0};
    Frame();
    InputManager& input = GetInputManager();
    EXPECT_EQ(input.GetJoystickAxisValue(1, 1), -1);
    EXPECT_EQ(input.GetJoystickAxisValue(1, 2), -1);
    EXPECT_EQ(input.GetJoystickAxisValue(2, 0), 1);
    input.ProcessInput();
    EXPECT_EQ(input.GetAxisValue("Vertical"), 1);
}

TEST_F(GameControllersTest, AHeldButtonIsPressedOnceWhateverOthersDo) {
    App::GameController& pad = machine.ConnectController();
    machine.ConnectController();
    pad.a = true;
    Frame();
    EXPECT_TRUE(IsHeld("joystick 1 button 14") && IsDown("joystick button 14") && !IsHeld("joystick 2 button 14"));
    Frame();
    EXPECT_TRUE(IsHeld("joystick button 14"));
    EXPECT_FALSE(IsDown("joystick button 14") || IsUp("joystick button 14"));

    machine.controllers.clear(); // unplugged
    Frame();
    EXPECT_TRUE(IsUp("joystick button 14") && IsUp("joystick 1 button 14"));
}

TEST_F(GameControllersTest, ThePauseButtonIsHeldForAFrame) {
    machine.ConnectController();
    App::GameController& second = machine.ConnectController();
    Frame();
    second.onPause();
    Frame();
    EXPECT_TRUE(GetInputManager().IsKeyHeld(370));
    EXPECT_TRUE(IsHeld("joystick button 0"));
    Frame();
    EXPECT_FALSE(GetInputManager().IsKeyHeld(370) || IsHeld("joystick button 0"));
    second.onPause();
    second.onPause();
    Frame();
    EXPECT_FALSE(IsHeld("joystick 2 button 0"));
}
