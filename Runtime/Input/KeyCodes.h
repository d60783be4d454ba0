#pragma once
#include <string_view>

/// Keys, mouse buttons and joystick buttons are numbers from 1 on; 0 is no key. Files and the shell know them by name:
/// "a", "left ctrl", "mouse 0", "joystick button 3" (of any joystick), "joystick 2 button 3".
constexpr int kKeyCodeCount = 570;
constexpr int kFirstMouseButton = 323, kMouseButtonCount = 7;
constexpr int kFirstJoystickButton = 330;                     // joystick 0's buttons, then joystick 1's, ...
constexpr int kJoystickCount = 12, kJoystickButtonCount = 20; // joystick 0 stands for any

int KeyCodeForName(std::string_view name);    // 0 for an unknown one
std::string_view NameForKeyCode(int keyCode); // "" for a code without one
