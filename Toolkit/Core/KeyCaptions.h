#pragma once
#include "ScriptApi/Input/KeyCode.h"

namespace UlmarEngine::Brix::FixedTexts {

struct KeyCaption {
    KeyCode key;
    const char* caption;
};

/// Short names of keys, sorted by key code. On the keypad, only the digits have captions of their own.
// clang-format off
inline constexpr KeyCaption kKeyCaptions[] = {
    {KeyCode::Backspace, "BS"}, {KeyCode::Tab, "Tab"}, {KeyCode::Clear, "Clear"}, {KeyCode::Return, "Enter"},
    {KeyCode::Pause, "Pause"}, {KeyCode::Escape, "Esc"}, {KeyCode::Space, "Space"},
    {KeyCode::Exclaim, "!"}, {KeyCode::DoubleQuote, "\""}, {KeyCode::Hash, "#"}, {KeyCode::Dollar, "$"},
    {KeyCode::Ampersand, "&"}, {KeyCode::Quote, "'"}, {KeyCode::LeftParen, "("}, {KeyCode::RightParen, ")"},
    {KeyCode::Asterisk, "*"}, {KeyCode::Plus, "+"}, {KeyCode::Comma, ","}, {KeyCode::Minus, "-"},
    {KeyCode::Period, "."}, {KeyCode::Slash, "/"},
    {KeyCode::Alpha0, "0"}, {KeyCode::Alpha1, "1"}, {KeyCode::Alpha2, "2"}, {KeyCode::Alpha3, "3"},
    {KeyCode::Alpha4, "4"}, {KeyCode::Alpha5, "5"}, {KeyCode::Alpha6, "6"}, {KeyCode::Alpha7, "7"},
    {KeyCode::Alpha8, "8"}, {KeyCode::Alpha9, "9"},
    {KeyCode::Colon, ":"}, {KeyCode::Semicolon, ";"}, {KeyCode::Less, "<"}, {KeyCode::Equals, "="},
    {KeyCode::Greater, ">"}, {KeyCode::Question, "?"}, {KeyCode::At, "@"}, {KeyCode::LeftBracket, "["},
    {KeyCode::Backslash, "\\"}, {KeyCode::RightBracket, "]"}, {KeyCode::Caret, "^"}, {KeyCode::Underscore, "_"},
    {KeyCode::BackQuote, "`"},
    {KeyCode::A, "A"}, {KeyCode::B, "B"}, {KeyCode::C, "C"}, {KeyCode::D, "D"}, {KeyCode::E, "E"}, {KeyCode::F, "F"},
    {KeyCode::G, "G"}, {KeyCode::H, "H"}, {KeyCode::I, "I"}, {KeyCode::J, "J"}, {KeyCode::K, "K"}, {KeyCode::L, "L"},
    {KeyCode::M, "M"}, {KeyCode::N, "N"}, {KeyCode::O, "O"}, {KeyCode::P, "P"}, {KeyCode::Q, "Q"}, {KeyCode::R, "R"},
    {KeyCode::S, "S"}, {KeyCode::T, "T"}, {KeyCode::U, "U"}, {KeyCode::V, "V"}, {KeyCode::W, "W"}, {KeyCode::X, "X"},
    {KeyCode::Y, "Y"}, {KeyCode::Z, "Z"}, {KeyCode::Delete, "Del"},
    {KeyCode::Keypad0, "K0"}, {KeyCode::Keypad1, "K1"}, {KeyCode::Keypad2, "K2"}, {KeyCode::Keypad3, "K3"},
    {KeyCode::Keypad4, "K4"}, {KeyCode::Keypad5, "K5"}, {KeyCode::Keypad6, "K6"}, {KeyCode::Keypad7, "K7"},
    {KeyCode::Keypad8, "K8"}, {KeyCode::Keypad9, "K9"}, {KeyCode::KeypadPeriod, "."}, {KeyCode::KeypadDivide, "/"},
    {KeyCode::KeypadMultiply, "*"}, {KeyCode::KeypadMinus, "-"}, {KeyCode::KeypadPlus, "+"},
    {KeyCode::KeypadEnter, "Enter"}, {KeyCode::KeypadEquals, "="},
    {KeyCode::UpArrow, "Up"}, {KeyCode::DownArrow, "Down"}, {KeyCode::RightArrow, "Right"},
    {KeyCode::LeftArrow, "Left"}, {KeyCode::Insert, "Ins"}, {KeyCode::Home, "Home"}, {KeyCode::End, "End"},
    {KeyCode::PageUp, "PgUp"}, {KeyCode::PageDown, "PgDn"},
    {KeyCode::F1, "F1"}, {KeyCode::F2, "F2"}, {KeyCode::F3, "F3"}, {KeyCode::F4, "F4"}, {KeyCode::F5, "F5"},
    {KeyCode::F6, "F6"}, {KeyCode::F7, "F7"}, {KeyCode::F8, "F8"}, {KeyCode::F9, "F9"}, {KeyCode::F10, "F10"},
    {KeyCode::F11, "F11"}, {KeyCode::F12, "F12"}, {KeyCode::F13, "F13"}, {KeyCode::F14, "F14"}, {KeyCode::F15, "F15"},
    {KeyCode::Numlock, "Num"}, {KeyCode::CapsLock, "Caps"}, {KeyCode::ScrollLock, "Scroll"},
    {KeyCode::RightShift, "RShift"}, {KeyCode::LeftShift, "LShift"}, {KeyCode::RightControl, "RCtrl"},
    {KeyCode::LeftControl, "LCtrl"}, {KeyCode::RightAlt, "RAlt"}, {KeyCode::LeftAlt, "LAlt"},
    {KeyCode::Mouse0, "M0"}, {KeyCode::Mouse1, "M1"}, {KeyCode::Mouse2, "M2"}, {KeyCode::Mouse3, "M3"},
    {KeyCode::Mouse4, "M4"}, {KeyCode::Mouse5, "M5"}, {KeyCode::Mouse6, "M6"},
    {KeyCode::JoystickButton0, "J0"}, {KeyCode::JoystickButton1, "J1"}, {KeyCode::JoystickButton2, "J2"},
    {KeyCode::JoystickButton3, "J3"}, {KeyCode::JoystickButton4, "J4"}, {KeyCode::JoystickButton5, "J5"},
    {KeyCode::JoystickButton6, "J6"}, {KeyCode::JoystickButton7, "J7"}, {KeyCode::JoystickButton8, "J8"},
    {KeyCode::JoystickButton9, "J9"}, {KeyCode::JoystickButton10, "J10"}, {KeyCode::JoystickButton11, "J11"},
    {KeyCode::JoystickButton12, "J12"}, {KeyCode::JoystickButton13, "J13"}, {KeyCode::JoystickButton14, "J14"},
    {KeyCode::JoystickButton15, "J15"}, {KeyCode::JoystickButton16, "J16"}, {KeyCode::JoystickButton17, "J17"},
    {KeyCode::JoystickButton18, "J18"}, {KeyCode::JoystickButton19, "J19"},
};
// clang-format on

} // namespace UlmarEngine::Brix::FixedTexts
