#pragma once
#include "ScriptApi/Input/KeyCode.h"
#include "ScriptApi/Input/Touch.h"
#include "ScriptApi/Math/Vector3.h"

namespace UlmarEngine {

/// Whether an input method composes text before it is typed.
enum class IMECompositionMode { Auto, On, Off };

/// What the player does. "Down" and "up" are true in one frame, and without them a question is whether something is
/// held.
struct Input {
    static bool GetKey(KeyCode key);
    static bool GetKeyDown(KeyCode key);
    static bool GetKeyUp(KeyCode key);
    static bool anyKeyDown();    ///< mouse buttons are keys, too
    static String inputString(); ///< typed since the last frame

    // The game's own axes, by name. One that there isn't stays at 0.
    static float GetAxis(const String& axisName);
    static float GetAxisRaw(const String& axisName); ///< not smoothed
    static bool GetButtonDown(const String& buttonName);

    // Fingers move the mouse as well, and each presses one more button.
    static bool GetMouseButton(int32_t button);
    static bool GetMouseButtonDown(int32_t button);
    static bool GetMouseButtonUp(int32_t button);
    static Vector3 mousePosition(); ///< in pixels from the lower left
    static Vector3 mouseScrollDelta();
    static bool mousePresent(); ///< a real one, which also hovers

    static bool touchSupported();
    static int32_t touchCount();
    static Touch GetTouch(int32_t index); ///< an UlmarException for one that there isn't

    static String compositionString(); ///< what the input method is composing
    static void SetCompositionCursorPos(const Vector2& position);
    static void SetImeCompositionMode(IMECompositionMode mode);
};

} // namespace UlmarEngine
