#pragma once
#include "Runtime/Input/InputAxis.h"
#include "Runtime/Input/KeyCodes.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include <bitset>

/// What the player does with keys, mouse and joysticks, and the game's axes that follow. The shell and the touches
/// write it before a frame, scripts read it during the frame, and what happened only once is forgotten after it.
class InputManager : public GlobalGameManager {
    ENGINE_CLASS(InputManager, GlobalGameManager, 13)
public:
    // The player's side.
    void ProcessInput();    // moves the axes, early in a frame
    void ClearFrameState(); // at its end
    void ResetInputState(); // nothing is pressed any more

    // Keys, by their codes (KeyCodes.h). No key, and a code that none has, are never pressed.
    void SetKeyState(int keyCode, bool down);
    bool IsKeyHeld(int keyCode) const { return Has(m_HeldKeys, keyCode) || Has(m_KeysDown, keyCode); }
    bool IsKeyDown(int keyCode) const { return Has(m_KeysDown, keyCode); } // since the last frame
    bool IsKeyUp(int keyCode) const { return Has(m_KeysUp, keyCode); }     // likewise
    bool AnyKeyDown() const { return m_KeysDown.any(); }

    // Axes, by name. Of several with one name, the one that moved furthest counts. 0 when there is none.
    float GetAxisValue(std::string_view name) const;
    float GetAxisRawValue(std::string_view name) const; // of buttons without smoothing: -1, 0 or 1
    bool GetButtonDownByName(std::string_view name) const;
    const std::vector<InputAxis>& GetAxes() const { return m_Axes; }

    // Joystick 0 stands for any: it is made from the others.
    static constexpr int kJoystickAxisCount = 20;
    float GetJoystickAxisValue(int joystick, int axis) const; // 0 for one that there isn't
    void SetJoystickAxisValue(int joystick, int axis, float value);

    Vector2f mousePosition;           // in pixels from the lower left
    Vector2f mouseDelta, scrollDelta; // since the last frame
    bool mouseEmulation = true;       // touches press mouse buttons
    std::string inputString;          // typed since the last frame

    // Kept for scripts that write text themselves.
    std::string compositionString;
    Vector2f compositionCursorPosition;
    int imeCompositionMode = 0;

    bool quitRequested = false;  // the game ends after this frame
    bool resetRequested = false; // the input state is reset after this frame

    void ResetToDefaults() override;
    void CheckConsistency() override { ResetInputState(); }

private:
    using Keys = std::bitset<kKeyCodeCount>;
    static bool Has(const Keys& keys, int keyCode) {
        return unsigned(keyCode) < kKeyCodeCount && keys[size_t(keyCode)];
    }
    void AddDefaultAxes();

    std::vector<InputAxis> m_Axes;
    Keys m_HeldKeys, m_KeysDown, m_KeysUp;
    float m_JoystickAxes[kJoystickCount][kJoystickAxisCount] = {};
};
InputManager& GetInputManager();
