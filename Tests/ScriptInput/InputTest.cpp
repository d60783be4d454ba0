/*
 * Checks the script side of input against the real input manager. The first test compares the
 * numbers of the script's key codes with the engine's own key names. The second sets key states
 * directly in the manager and reads them back through the script functions, including numbers that
 * belong to no key or button.
 */
#include "ScriptApi/Input/Input.h"
#include "Runtime/Bindings/Input/BindInput.h"
#include "Runtime/Input/InputManager.h"
#include "Runtime/Input/RegisterInput.h"
#include "Tests/Support/ScriptWorld.h"
#include <gmock/gmock.h>

using Script::Ref;
using UlmarEngine::Input;
using UlmarEngine::KeyCode;
using UlmarEngine::UlmarException;

TEST(ScriptInput, KeysHaveTheEnginesNumbers) {
    // Several of these end a run of keys, such as Z, F15 and Joystick4Button19, where a number
    // that slipped earlier in the run would show.
    const std::pair<KeyCode, const char*> names[] = {{KeyCode::Slash, "/"},
                                                     {KeyCode::At, "@"},
                                                     {KeyCode::BackQuote, "`"},
                                                     {KeyCode::Z, "z"},
                                                     {KeyCode::Keypad9, "[9]"},
                                                     {KeyCode::KeypadEquals, "equals"},
                                                     {KeyCode::PageDown, "page down"},
                                                     {KeyCode::F15, "f15"},
                                                     {KeyCode::LeftAlt, "left alt"},
                                                     {KeyCode::AltGr, "alt gr"},
                                                     {KeyCode::Menu, "menu"},
                                                     {KeyCode::Mouse6, "mouse 6"},
                                                     {KeyCode::JoystickButton19, "joystick button 19"},
                                                     {KeyCode::Joystick4Button19, "joystick 4 button 19"}};
    for (auto [key, name] : names) EXPECT_EQ(NameForKeyCode(int(key)), name);
}

TEST(ScriptInput, KeysAndButtons) {
    ScriptWorld world({RegisterInput, BindInput});
    GetInputManager().SetKeyState(int(KeyCode::Space), true);
    GetInputManager().SetKeyState(int(KeyCode::Mouse1), true);
    EXPECT_TRUE(Input::GetKey(KeyCode::Space));
    // No frame has passed since the key was set, so it is both held and newly pressed.
    EXPECT_TRUE(Input::GetKeyDown(KeyCode::Space));
    EXPECT_FALSE(Input::GetKeyUp(KeyCode::Space));
    // Mouse buttons are keys as well: button 1 is KeyCode::Mouse1.
    EXPECT_TRUE(Input::GetMouseButton(1));
    EXPECT_FALSE(Input::GetMouseButton(0));
    EXPECT_TRUE(Input::anyKeyDown());
    // Numbers outside 0 to 6 must be refused before they are turned into key codes: -1 would mean
    // the key before Mouse0, 7 the one after Mouse6, and INT32_MAX would overflow.
    for (int32_t none : {-400, -1, 7, INT32_MAX}) EXPECT_FALSE(Input::GetMouseButtonDown(none)) << none;

    // None is a valid number that is never pressed, unlike the numbers below, which throw.
    EXPECT_FALSE(Input::GetKey(KeyCode::None));
    for (int none : {-1, 570}) EXPECT_THROW(Input::GetKey(KeyCode(none)), UlmarException) << none;
    Input::SetImeCompositionMode(UlmarEngine::IMECompositionMode::On);
    EXPECT_EQ(GetInputManager().imeCompositionMode, 1);
}
