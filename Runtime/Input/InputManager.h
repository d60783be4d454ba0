#pragma once
#include "Runtime/Input/InputAxis.h"
#include "Runtime/Input/KeyCodes.h"
#include "Runtime/Math/Vector2.h"
#include "Runtime/Objects/Managers/GameManager.h"
#include <bitset>

/// The state of keys, mouse and joysticks, and the game's axes that they drive. The shell and the touches write it
/// before a frame, and scripts read it during the frame. Main thread only.
class InputManager : public GlobalGameManager {
    ENGINE_CLASS(InputManager, GlobalGameManager, 13)
public:
    // Called by the player.
    void ProcessInput();    // updates the axes, early in a frame
    void ClearFrameState(); // forgets at the frame's end what was pressed, released, moved and typed in it
    void ClearPauseState(); // the same during a pause, but keeps the releases of keys that the last frame saw held
    void ResetInputState(); // releases everything

    // Keys by their codes (KeyCodes.h). Code 0 and unknown codes are never pressed.
    void SetKeyState(int keyCode, bool down);
    bool IsKeyHeld(int keyCode) const { return Has(m_HeldKeys, keyCode) || Has(m_KeysDown, keyCode); }
    bool IsKeyDown(int keyCode) const { return Has(m_KeysDown, keyCode); } // pressed since the last frame
    bool IsKeyUp(int keyCode) const { return Has(m_KeysUp, keyCode); }     // released since the last frame
    bool AnyKeyDown() const { return m_KeysDown.any(); }

    // Axes by name. Of several with the same name, the value furthest from 0 counts. 0 for an unknown name.
    float GetAxisValue(std::string_view name) const;
    float GetAxisRawValue(std::string_view name) const; // without the smoothing of buttons: -1, 0 or 1
    bool GetButtonDownByName(std::string_view name) const;
    const std::vector<InputAxis>& GetAxes() const { return m_Axes; }

    // Joystick 0 has the values furthest from 0 of all others.
    static constexpr int kJoystickAxisCount = 20;
    float GetJoystickAxisValue(int joystick, int axis) const; // 0 if there is no such axis
    void SetJoystickAxisValue(int joystick, int axis, float value);

    Vector2f mousePosition;           // in pixels from the lower left
    Vector2f mouseDelta, scrollDelta; // since the last frame
    bool mouseEmulation = true;       // touches press mouse buttons
    std::string inputString;          // typed since the last frame

    // The state of an input method, for scripts with text fields of their own.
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
    Keys m_KeysHeldAtFrameEnd;
    float m_JoystickAxes[kJoystickCount][kJoystickAxisCount] = {};
};
InputManager& GetInputManager();
