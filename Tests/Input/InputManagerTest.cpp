/*
 * Runs an InputManager by hand, with no player or devices. A test sets keys, mouse or joysticks,
 * ProcessInput turns these states into axis values, and ClearFrameState then drops what lasts for
 * one frame only. Axis values stay from frame to frame, so a row of Frame calls shows how an axis
 * moves over time. The fixture puts the manager into its slot and fixes the frame time, which
 * makes the speeds exact.
 */
#include "Runtime/Input/InputManager.h"
#include "Platform/App/SteppedMachine.h"
#include "Runtime/Input/RegisterInput.h"
#include "Runtime/Objects/ObjectModel.h"
#include "Runtime/Objects/RegisterObjects.h"
#include "Runtime/Serialize/Stream/CopySerializedObject.h"
#include "Runtime/Serialize/Stream/ObjectTypeTree.h"
#include "Runtime/Settings/RegisterSettings.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/ObjectBytes.h"
#include <algorithm>
#include <gmock/gmock.h>

namespace {
struct InputTest : testing::Test {
    App::SteppedMachine machine;
    // Members are created in this order, and CreateObject needs the types that the model
    // registers, so the model has to come before the input.
    ObjectModel model{{RegisterObjects, RegisterSettings, RegisterInput}};
    InputManager& input = *CreateObject<InputManager>();

    InputTest() {
        SetManagerInSlot(ManagerSlot::InputManager, &input);
        GetTimeManager().SetCaptureFrameRate(10); // a frame takes a tenth of a second
        GetTimeManager().Update();
    }
    void Hold(const char* key, bool down = true) { input.SetKeyState(KeyCodeForName(key), down); }
    // Reads the axis after the frame state is cleared, because the axis values outlast it.
    float Frame(const char* axis) {
        input.ProcessInput();
        input.ClearFrameState();
        return input.GetAxisValue(axis);
    }
};
} // namespace

TEST_F(InputTest, KeysHaveEdgesThatLastAFrame) {
    const int key = KeyCodeForName("a");
    input.SetKeyState(key, true);
    input.SetKeyState(key, true);
    EXPECT_TRUE(input.IsKeyHeld(key) && input.IsKeyDown(key) && !input.IsKeyUp(key) && input.AnyKeyDown());
    input.ClearFrameState();
    // Setting a key that is already held is no new press, so it must not bring the edge back in
    // the next frame.
    input.SetKeyState(key, true);
    EXPECT_TRUE(input.IsKeyHeld(key) && !input.IsKeyDown(key) && !input.AnyKeyDown());
    input.SetKeyState(key, false);
    EXPECT_TRUE(!input.IsKeyHeld(key) && input.IsKeyUp(key));
    input.ClearFrameState();

    input.SetKeyState(key, true); // a tap within one frame
    input.SetKeyState(key, false);
    // A key counts as held while it is down and also for the rest of the frame in which it was
    // pressed. Without this a script that asks once a frame would miss a quick tap.
    EXPECT_TRUE(input.IsKeyHeld(key) && input.IsKeyDown(key) && input.IsKeyUp(key));
    input.ClearFrameState();
    EXPECT_FALSE(input.IsKeyHeld(key) || input.IsKeyUp(key));

    // 0 means no key, and kKeyCodeCount is the first code past the end. Such codes are ignored and
    // must not touch the state of real keys.
    for (int none : {0, -1, kKeyCodeCount, INT_MAX}) {
        input.SetKeyState(none, true);
        EXPECT_FALSE(input.IsKeyHeld(none) || input.AnyKeyDown()) << none;
    }
}

TEST_F(InputTest, AfterAPauseScriptsHearOnlyOfReleasesThatTheyWaitFor) {
    const int walk = KeyCodeForName("w"), skip = KeyCodeForName("escape");
    input.SetKeyState(walk, true);
    input.ClearFrameState();
    // These three events come during the pause, each followed by ClearPauseState. Scripts knew
    // that "w" was held, so its release is kept for them; "escape" was pressed and released within
    // the pause, so neither edge is.
    for (const auto& [key, pressed] : {std::pair(walk, false), {skip, true}, {skip, false}}) {
        input.SetKeyState(key, pressed);
        input.ClearPauseState();
    }
    EXPECT_TRUE(input.IsKeyUp(walk) && !input.IsKeyHeld(walk) && !input.IsKeyUp(skip) && !input.AnyKeyDown());
    input.ClearFrameState();
    EXPECT_FALSE(input.IsKeyUp(walk));
}

TEST_F(InputTest, ButtonsMoveTheirAxisSmoothly) {
    Hold("left");
    // 0.3 in a frame of 0.1 seconds is a speed of 3 a second.
    EXPECT_FLOAT_EQ(Frame("Horizontal"), -0.3f);
    EXPECT_EQ(input.GetAxisRawValue("Horizontal"), -1);
    Hold("right"); // both directions
    // The two keys cancel out to a raw value of 0, yet the smoothed value stays where it is and
    // doesn't fall back.
    EXPECT_FLOAT_EQ(Frame("Horizontal"), -0.3f);
    EXPECT_EQ(input.GetAxisRawValue("Horizontal"), 0);
    Hold("left", false);
    EXPECT_EQ(Frame("Horizontal"), 0) << "snaps to 0 when the direction changes";
    // Climbs by 0.3 a frame; the fourth step would reach 1.2 and is held at 1.
    for (float value : {0.3f, 0.6f, 0.9f, 1.f, 1.f}) EXPECT_FLOAT_EQ(Frame("Horizontal"), value);
    Hold("right", false);
    // Falls back at the same speed and stops at 0, where a full step from 0.1 would give -0.2.
    for (float value : {0.7f, 0.4f, 0.1f, 0.f, 0.f}) EXPECT_NEAR(Frame("Horizontal"), value, 1e-6);

    // With time standing still a frame lasts 0 seconds, so the held key can't move the axis.
    GetTimeManager().SetTimeScale(0);
    GetTimeManager().Update();
    Hold("right");
    EXPECT_EQ(Frame("Horizontal"), 0);
}

TEST_F(InputTest, AnAxisWithoutSnapOrGravity) {
    InputAxis axis{.name = "Throttle",
                   .positiveButton = KeyCodeForName("w"),
                   .negativeButton = KeyCodeForName("s"),
                   .value = -1,
                   .sensitivity = 2,
                   .invert = true};
    Hold("s");
    axis.Update(input, 0.25f); // inverted: the value points up, "s" brings it down
    // A stored value of -1 counts as 1 before inversion. The step is 2 * 0.25 = 0.5, which leaves
    // 0.5, stored as -0.5.
    EXPECT_EQ(axis.value, -(1 - 0.5f));
}

TEST_F(InputTest, JoysticksHaveADeadZone) {
    struct Case {
        float deflection, value;
    };
    // The range outside the dead zone of 0.19 is stretched to 0 to 1, so 0.595 gives (0.595 -
    // 0.19) / (1 - 0.19) = 0.5. Values beyond 1 are clamped.
    for (auto [deflection, value] :
         {Case{0.1f, 0}, {0.19f, 0}, {0.595f, 0.5f}, {-0.595f, -0.5f}, {1, 1}, {-1.5f, -1}}) {
        input.SetJoystickAxisValue(3, 0, deflection);
        input.SetJoystickAxisValue(3, 1, deflection);
        EXPECT_NEAR(Frame("Horizontal"), value, 1e-6) << deflection;
        EXPECT_NEAR(input.GetAxisValue("Vertical"), -value, 1e-6) << "its y axis is inverted";
        EXPECT_NEAR(input.GetAxisRawValue("Vertical"), -value, 1e-6);
    }
    // Stretching a range of no width would divide 0 by 0, so this case needs its own answer. The
    // axis still reads the -1.5 which the last case above left behind.
    InputAxis all{.name = "All", .type = AxisKind::Joystick, .dead = 1, .sensitivity = 1};
    all.Update(input, 0);
    EXPECT_EQ(all.value, -1) << "a full deflection counts even if the dead zone covers the whole range";
}

TEST_F(InputTest, JoystickZeroIsTheOneThatMovedFurthest) {
    input.SetJoystickAxisValue(2, 5, 0.5f);
    input.SetJoystickAxisValue(4, 5, -0.75f);
    input.SetJoystickAxisValue(7, 5, 0.75f);
    input.SetJoystickAxisValue(12, 5, 1);
    input.SetJoystickAxisValue(1, 20, 1);
    input.ProcessInput();
    // Joysticks 4 and 7 moved equally far, and the lower number wins. The distance decides, but
    // the sign is kept.
    EXPECT_EQ(input.GetJoystickAxisValue(0, 5), -0.75f);
    // Joystick 12 and axis 20 are out of range, so their values are dropped and they read as 0.
    EXPECT_EQ(input.GetJoystickAxisValue(12, 5) + input.GetJoystickAxisValue(1, 20), 0);
}

TEST_F(InputTest, TheMouseMovesItsAxes) {
    input.mouseDelta = {30, -20};
    input.scrollDelta = {1, 2};
    input.mousePosition = {5, 6};
    input.inputString = "typed";
    // The axis gets a tenth of the movement: 30 gives 3, -20 gives -2, and a scroll of 2 upwards
    // gives 0.2.
    EXPECT_EQ(Frame("Mouse X"), 3);
    EXPECT_EQ(input.GetAxisValue("Mouse Y"), -2);
    EXPECT_FLOAT_EQ(input.GetAxisRawValue("Mouse ScrollWheel"), 0.2f);
    // Movement and typed text belong to one frame and are cleared with it, while the position
    // stays.
    EXPECT_EQ(input.mouseDelta, Vector2f());
    EXPECT_EQ(input.inputString, "");
    EXPECT_EQ(input.mousePosition.y, 6);
}

TEST_F(InputTest, AxesOfOneNameWorkTogether) {
    Hold("joystick button 0");
    // Buttons are looked up from the key states themselves, so this works before any frame was
    // processed.
    EXPECT_TRUE(input.GetButtonDownByName("Fire1"));
    EXPECT_TRUE(input.GetButtonDownByName("Submit"));
    EXPECT_FALSE(input.GetButtonDownByName("Jump"));
    EXPECT_EQ(Frame("Fire1"), 1);
    input.mouseDelta.x = 1;
    for (const char* name : {"Mouse X", "fire1", ""}) EXPECT_FALSE(input.GetButtonDownByName(name)) << name;
    EXPECT_EQ(input.GetAxisValue("Nothing") + input.GetAxisRawValue("Nothing"), 0);
    // Clears the axis values as well as the held keys; otherwise an axis would go on with its old
    // value.
    input.ResetInputState();
    EXPECT_EQ(input.GetAxisValue("Fire1"), 0);
    EXPECT_FALSE(input.IsKeyHeld(kFirstJoystickButton));
}

TEST_F(InputTest, AxesAreStoredWithTheNamesOfTheirKeys) {
    ASSERT_EQ(input.GetAxes().size(), 18);
    SerializedBytes stored, again;
    WriteObjectToVector(input, stored);
    // Damages a copy, since the original bytes are needed for the comparison below.
    SerializedBytes changed = stored;
    const char key[] = "right";
    *std::search(changed.begin(), changed.end(), key, key + 5) = 'R'; // an unknown key name
    InputManager& other = *CreateObject<InputManager>();
    ReadObjectFromVector(other, changed);
    const InputAxis &axis = input.GetAxes()[0], &read = other.GetAxes()[0];
    // A name that isn't known is read as no key, and the fields after it still have their values.
    EXPECT_EQ(read.positiveButton, 0);
    EXPECT_EQ(read.altNegativeButton, axis.altNegativeButton);
    EXPECT_TRUE(read.snap);
    EXPECT_EQ(other.GetAxes()[10].joyNum + other.GetAxes()[10].axis, 1);
    EXPECT_TRUE(other.GetAxes()[10].invert);
    // Copies over the damaged axis too, so the other manager then writes the same bytes as the
    // first.
    CopySerializedObject(input, other);
    WriteObjectToVector(other, again);
    EXPECT_EQ(again, stored);

    TypeTree tree;
    GenerateTypeTreeOfObject(input, tree);
    EXPECT_EQ(tree.version, 2);
    EXPECT_EQ(tree.FindNodeByPath("m_Axes.Array.data")->version, 3);
    // The field holds a code in memory but is stored as the key's name.
    EXPECT_EQ(tree.FindNodeByPath("m_Axes.Array.data.negativeButton")->type, "string");
    for (const char* field : {"negativeButton", "sensitivity", "type"})
        EXPECT_EQ(tree.FindNodeByPath(std::string("m_Axes.Array.data.") + field)->metaFlags & 0xFFF, 0x800) << field;
}
