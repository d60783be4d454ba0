#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Input/Touch.h"
#include "ScriptApi/Math/Vector3.h"

namespace UlmarEngine {

/// Whether an input method composes text before it is typed.
enum class IMECompositionMode { Auto, On, Off };

/// Keys, buttons, axes, pointer and touches. The forms with "Down" and "Up" are true only in the frame of the change,
/// the plain ones for as long as a key or button is held.
struct Input {
    static bool GetKey(KeyCode key);
    static bool GetKeyDown(KeyCode key);
    static bool GetKeyUp(KeyCode key);
    static bool anyKeyDown();    ///< includes mouse buttons
    static String inputString(); ///< text typed since the last frame

    // The game's own axes, by name. An unknown axis stays at 0.
    static float GetAxis(const String& axisName);
    static float GetAxisRaw(const String& axisName); ///< without smoothing
    static bool GetButtonDown(const String& buttonName);

    // Touches act as a mouse, too: they move it, and each finger presses one more button.
    static bool GetMouseButton(int32_t button);
    static bool GetMouseButtonDown(int32_t button);
    static bool GetMouseButtonUp(int32_t button);
    static Vector3 mousePosition(); ///< in pixels from the lower left
    static Vector3 mouseScrollDelta();
    static bool mousePresent(); ///< true for a real mouse, which can hover

    static bool touchSupported();
    static int32_t touchCount();
    static Touch GetTouch(int32_t index); ///< throws UlmarException if the index is out of range

    static String compositionString(); ///< text that the input method is composing
    static void SetCompositionCursorPos(const Vector2& position);
    /// On while a text field of the game's own is edited. Otherwise an input method that takes the game's keys is
    /// switched off until the next field, and leaves plain letters in inputString.
    static void SetImeCompositionMode(IMECompositionMode mode);
};

} // namespace UlmarEngine
