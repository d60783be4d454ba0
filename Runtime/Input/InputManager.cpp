#include "Runtime/Input/InputManager.h"
#include "Runtime/Core/ThreadID.h"
#include "Runtime/Settings/TimeManager.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>
#include <cassert>

template <class Kind> void InputAxis::Transfer(Kind& transfer) {
    transfer.SetVersion(3);
    transfer.Transfer(name, "m_Name");
    transfer.Transfer(descriptiveName, "descriptiveName");
    transfer.Transfer(descriptiveNegativeName, "descriptiveNegativeName");
    auto transferKey = [&](int& keyCode, const char* field) {
        transfer.TransferProperty(
            field, [&] { return std::string(NameForKeyCode(keyCode)); },
            [&](const std::string& name) { keyCode = KeyCodeForName(name); }, kBasicField);
    };
    transferKey(negativeButton, "negativeButton");
    transferKey(positiveButton, "positiveButton");
    transferKey(altNegativeButton, "altNegativeButton");
    transferKey(altPositiveButton, "altPositiveButton");
    transfer.Transfer(gravity, "gravity");
    transfer.Transfer(dead, "dead");
    transfer.Transfer(sensitivity, "sensitivity", kBasicField);
    transfer.Transfer(snap, "snap");
    transfer.Transfer(invert, "invert");
    transfer.Align();
    transfer.Transfer(type, "type", kBasicField);
    transfer.Transfer(axis, "axis");
    transfer.Transfer(joyNum, "joyNum");
}

template <class Kind> void InputManager::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(2);
    transfer.Transfer(m_Axes, "m_Axes", kBasicField);
}
IMPLEMENT_TRANSFER(InputManager)

InputManager& GetInputManager() { return *GetManagerInSlot<InputManager>(ManagerSlot::InputManager); }

void InputManager::ProcessInput() {
    assert(IsMainThread());
    for (int axis = 0; axis < kJoystickAxisCount; ++axis) {
        float& any = m_JoystickAxes[0][axis];
        any = 0;
        for (int joystick = 1; joystick < kJoystickCount; ++joystick)
            if (float value = m_JoystickAxes[joystick][axis]; std::abs(value) > std::abs(any)) any = value;
    }
    const float deltaTime = GetTimeManager().GetDeltaTime();
    for (InputAxis& axis : m_Axes) axis.Update(*this, deltaTime);
}

void InputManager::ClearFrameState() {
    m_KeysHeldAtFrameEnd = m_HeldKeys;
    ClearPauseState();
}

void InputManager::ClearPauseState() {
    m_KeysDown.reset();
    m_KeysUp = m_KeysHeldAtFrameEnd & ~m_HeldKeys;
    mouseDelta = scrollDelta = {};
    inputString.clear();
}

void InputManager::ResetInputState() {
    for (InputAxis& axis : m_Axes) axis.value = axis.rawValue = 0;
    m_HeldKeys.reset();
    m_KeysHeldAtFrameEnd.reset();
    m_KeysDown.reset();
    m_KeysUp.reset();
    std::fill_n(m_JoystickAxes[0], kJoystickCount * kJoystickAxisCount, 0.f);
    mouseDelta = scrollDelta = {};
}

void InputManager::SetKeyState(int keyCode, bool down) {
    if (keyCode <= 0 || keyCode >= kKeyCodeCount || m_HeldKeys[size_t(keyCode)] == down) return;
    (down ? m_KeysDown : m_KeysUp).set(size_t(keyCode));
    m_HeldKeys[size_t(keyCode)] = down;
}

template <class Get> static float FindFurthest(const std::vector<InputAxis>& axes, std::string_view name, Get get) {
    float furthest = 0;
    for (const InputAxis& axis : axes)
        if (axis.name == name)
            if (float value = get(axis); std::abs(value) > std::abs(furthest)) furthest = value;
    return furthest;
}

float InputManager::GetAxisValue(std::string_view name) const {
    return FindFurthest(m_Axes, name, [](const InputAxis& axis) { return axis.value; });
}
float InputManager::GetAxisRawValue(std::string_view name) const {
    return FindFurthest(m_Axes, name, [](const InputAxis& axis) {
        return axis.type == AxisKind::Buttons ? axis.rawValue : axis.value;
    });
}
bool InputManager::GetButtonDownByName(std::string_view name) const {
    return std::any_of(m_Axes.begin(), m_Axes.end(), [&](const InputAxis& axis) {
        return axis.type == AxisKind::Buttons && axis.name == name &&
               (IsKeyDown(axis.positiveButton) || IsKeyDown(axis.negativeButton) || IsKeyDown(axis.altPositiveButton) ||
                IsKeyDown(axis.altNegativeButton));
    });
}

static bool IsJoystickAxis(int joystick, int axis) {
    return joystick >= 0 && joystick < kJoystickCount && axis >= 0 && axis < InputManager::kJoystickAxisCount;
}
float InputManager::GetJoystickAxisValue(int joystick, int axis) const {
    return IsJoystickAxis(joystick, axis) ? m_JoystickAxes[joystick][axis] : 0;
}
void InputManager::SetJoystickAxisValue(int joystick, int axis, float value) {
    if (IsJoystickAxis(joystick, axis)) m_JoystickAxes[joystick][axis] = value;
}

// ---- default axes, for a game without its own

void InputManager::ResetToDefaults() {
    Super::ResetToDefaults();
    m_Axes.clear();
    compositionString.clear();
    AddDefaultAxes();
}

void InputManager::AddDefaultAxes() {
    auto addDirection = [&](const char* name, const char* positive, const char* negative, const char* altPositive,
                            const char* altNegative) {
        m_Axes.push_back({.name = name,
                          .positiveButton = KeyCodeForName(positive),
                          .negativeButton = KeyCodeForName(negative),
                          .altPositiveButton = KeyCodeForName(altPositive),
                          .altNegativeButton = KeyCodeForName(altNegative),
                          .gravity = 3,
                          .sensitivity = 3,
                          .snap = true});
    };
    auto addButton = [&](const char* name, const char* key, const char* altKey = "") {
        m_Axes.push_back({.name = name,
                          .positiveButton = KeyCodeForName(key),
                          .altPositiveButton = KeyCodeForName(altKey),
                          .gravity = 1000,
                          .sensitivity = 1000});
    };
    auto addMouse = [&](const char* name, int axis) {
        m_Axes.push_back({.name = name, .type = AxisKind::MouseDelta, .axis = axis, .dead = 0});
    };
    auto addJoystick = [&](const char* name, int axis, bool invert) {
        m_Axes.push_back({.name = name,
                          .type = AxisKind::Joystick,
                          .axis = axis,
                          .dead = 0.19f,
                          .sensitivity = 1,
                          .invert = invert});
    };

    addDirection("Horizontal", "right", "left", "d", "a");
    addDirection("Vertical", "up", "down", "w", "s");
    addButton("Fire1", "left ctrl", "mouse 0");
    addButton("Fire2", "left alt", "mouse 1");
    addButton("Fire3", "left cmd", "mouse 2");
    addButton("Jump", "space");
    addMouse("Mouse X", 0);
    addMouse("Mouse Y", 1);
    addMouse("Mouse ScrollWheel", 2);
    addJoystick("Horizontal", 0, false);
    addJoystick("Vertical", 1, true); // a joystick's y axis points down
    addButton("Fire1", "joystick button 0");
    addButton("Fire2", "joystick button 1");
    addButton("Fire3", "joystick button 2");
    addButton("Jump", "joystick button 3");
    addButton("Submit", "return", "joystick button 0");
    addButton("Submit", "enter", "space");
    addButton("Cancel", "escape", "joystick button 1");
}
