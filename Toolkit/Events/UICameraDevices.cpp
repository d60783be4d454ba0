// Reads fingers, the mouse, keys and axes, and processes each pointer in turn as the current one.
#include "ScriptApi/Input/Input.h"
#include "Toolkit/Events/EventMessages.h"
#include "Toolkit/Utilities/BrixTools.h"
#include "Toolkit/Utilities/RealTime.h"

namespace UlmarEngine::Brix {

using namespace EventMessages;

static constexpr int kSingleTouchID = 1;
static constexpr float kLeastSqrMouseMovement = 0.001f; ///< square pixels
static constexpr float kRestingRaycastInterval = 0.02f; ///< seconds
static constexpr float kAxisThreshold = 0.75f, kReleasedAxis = 0.5f;
static constexpr float kAxisRepeatInterval = 0.25f; ///< seconds

void UICamera::KeepPressedCamera(MouseOrTouch& touch, bool pressed) {
    if (pressed)
        touch.pressedCam = currentCamera;
    else if (touch.pressed)
        currentCamera = touch.pressedCam;
}

// ---- Fingers

static UICamera::Touch ReadTouch(int index) {
    if (UICamera::GetInputTouch != nullptr) return UICamera::GetInputTouch(index);
    const Touch touch = Input::GetTouch(index);
    return {touch.fingerId(), touch.phase(), touch.position(), touch.tapCount()};
}

void UICamera::ProcessTouches() {
    const int count = GetInputTouchCount != nullptr ? GetInputTouchCount() : Input::touchCount();
    for (int i = 0; i < count && (i == 0 || allowMultiTouch); ++i) ProcessFinger(ReadTouch(i));

    // Fingers also press an emulated mouse button, whose release may come a frame late.
    const bool hadTouches = std::exchange(mUsingTouchEvents, count > 0);
    if (count <= 0 && !hadTouches && useMouse) ProcessMouse();
}

void UICamera::ProcessFinger(const Touch& finger) {
    const int id = allowMultiTouch ? finger.fingerId : kSingleTouchID;
    const Ref<MouseOrTouch> touch = GetTouch(id, true);
    currentTouchID = id;
    currentTouch = touch;
    const bool pressed = std::exchange(touch->touchBegan, false) || finger.phase == TouchPhase::Began;
    const bool released = finger.phase == TouchPhase::Ended || finger.phase == TouchPhase::Canceled;
    // The pointer may be left from a finger that lifted while no event camera was enabled.
    if (pressed) touch->pressTime = RealTime::time();
    touch->delta = finger.position - std::exchange(touch->pos, finger.position);

    SetCurrentKey(KeyCode::None);
    Raycast(touch);
    KeepPressedCamera(*touch, pressed);
    if (finger.tapCount > 1) {
        touch->clickTime = RealTime::time();
        touch->clicked = touch->current;
    }
    ProcessTouch(pressed, released);

    if (released) RemoveTouch(id);
    touch->last = nullptr;
    currentTouch = nullptr;
}

void UICamera::ProcessFakeTouches() {
    constexpr int kListedID = -1; // the mouse button's ID, which no finger has
    const bool down = Input::GetMouseButtonDown(0), up = Input::GetMouseButtonUp(0);
    if (!down && !up && !Input::GetMouseButton(0)) return;

    const Ref<MouseOrTouch> touch = mMouse[0];
    currentTouchID = kSingleTouchID;
    currentTouch = touch;
    touch->touchBegan = down;
    if (down) {
        touch->pressTime = RealTime::time();
        RemoveTouch(kListedID);
        activeTouches.Add(touch);
        mTouchIDs.Add(kListedID);
    }
    const Vector2 position = Input::mousePosition();
    touch->delta = position - std::exchange(touch->pos, position);

    Raycast(touch);
    KeepPressedCamera(*touch, down);
    SetCurrentKey(KeyCode::None);
    ProcessTouch(down, up);

    if (up) RemoveTouch(kListedID);
    touch->last = nullptr;
    currentTouch = nullptr;
}

// ---- The mouse

static KeyCode KeyOfButton(int button) { return KeyCode(int(KeyCode::Mouse0) + button); }

void UICamera::ProcessMouse() {
    bool justPressed = false, isHeld = false;
    for (int button = 0; button < kMouseButtonCount; ++button) {
        const bool down = Input::GetMouseButtonDown(button);
        if (!down && !Input::GetMouseButton(button)) continue;
        SetCurrentKey(KeyOfButton(button));
        justPressed |= down;
        isHeld = true;
    }
    bool hasMoved = false;
    if (currentScheme() == ControlScheme::Touch || !ReadMouseMovement(hasMoved)) return;

    const Ref<MouseOrTouch> mouse = mMouse[0];
    if (isHeld || hasMoved || mNextRaycast < RealTime::time()) RaycastMouse();
    const bool highlightChanged = mouse->last != mouse->current, wasPressed = bool(mouse->pressed);
    if (!wasPressed) SetHoveredObject(mouse->current);
    currentTouchID = -1;
    if (highlightChanged) SetCurrentKey(KeyCode::Mouse0);

    if (hasMoved && !isHeld && (highlightChanged || !stickyTooltip)) PutOffTooltip();
    if (hasMoved && onMouseMove != nullptr) {
        onMouseMove(mouse->delta);
        currentTouch = nullptr;
    }
    if (highlightChanged && (justPressed || (wasPressed && !isHeld))) SetHoveredObject(nullptr);

    ProcessMouseButtons();

    if (highlightChanged && !isHeld) {
        UseMouseButton(0);
        mTooltipTime = RealTime::time() + tooltipDelay;
        SetCurrentKey(KeyCode::Mouse0);
        SetHoveredObject(mouse->current);
    }
    currentTouch = nullptr;
    for (const Ref<MouseOrTouch>& button : mMouse) button->last = mouse->current;
}

/// Returns false while another control scheme is in use and the mouse has not moved.
bool UICamera::ReadMouseMovement(bool& hasMoved) {
    MouseOrTouch& mouse = *mMouse[0];
    currentTouch = mMouse[0];
    mLastPos = Input::mousePosition();
    mouse.delta = mLastPos - std::exchange(mouse.pos, mLastPos);
    if (mouse.ignoreDelta > 0) {
        --mouse.ignoreDelta;
        mouse.delta = Vector2::zero();
    }

    hasMoved = mouse.delta.sqrMagnitude() > kLeastSqrMouseMovement;
    if (currentScheme() != ControlScheme::Mouse) {
        if (!hasMoved) return false;
        SetCurrentKey(KeyCode::Mouse0);
    }
    for (const Ref<MouseOrTouch>& button : mMouse) {
        button->pos = mouse.pos;
        button->delta = mouse.delta;
    }
    return true;
}

void UICamera::RaycastMouse() {
    mNextRaycast = RealTime::time() + kRestingRaycastInterval;
    Raycast(mMouse[0]);
    for (const Ref<MouseOrTouch>& button : mMouse) button->current = mMouse[0]->current;
}

/// Hides a tooltip that is shown already.
void UICamera::PutOffTooltip() {
    if (mTooltipTime != 0)
        mTooltipTime = RealTime::time() + tooltipDelay;
    else
        HideTooltip();
}

void UICamera::ProcessMouseButtons() {
    for (int button = 0; button < kMouseButtonCount; ++button) {
        const bool down = Input::GetMouseButtonDown(button), up = Input::GetMouseButtonUp(button);
        UseMouseButton(button);
        SetCurrentKey(KeyOfButton(button));
        KeepPressedCamera(*mMouse[button], down);
        if (down) mMouse[button]->pressTime = RealTime::time();
        ProcessTouch(down, up);
    }
}

// ---- Keys and axes

static bool IsTypedKeyHeld(KeyCode key) { return key < KeyCode::Mouse0 && UICamera::GetKey(key); }

void UICamera::ProcessOthers() {
    currentTouchID = kNoTouchID;
    currentTouch = controller;

    const bool submitDown = ReadSubmitKey(GetKeyDown), submitUp = ReadSubmitKey(GetKeyUp);
    if (submitDown) controller->pressTime = RealTime::time();
    // The mouse may have taken over during the press, which ends all the same.
    if ((submitDown || submitUp) && (currentScheme() == ControlScheme::Controller || controller->pressed)) {
        controller->current = controllerNavigationObject();
        ProcessTouch(submitDown, submitUp);
        controller->last = controller->current;
    }

    // Typed letters may also move axes. Only a pad may leave an input field that way.
    const bool isTyping = inputHasFocus() && std::ranges::any_of(BrixTools::keys, IsTypedKeyHeld);
    KeyCode navigationKey = KeyCode::None;
    if (useController && !isTyping) {
        if (!disableController() && !inputHasFocus() && currentScheme() == ControlScheme::Controller)
            controller->current = controllerNavigationObject();
        navigationKey = ProcessNavigation();
        ProcessPan();
    }
    ProcessKeys(navigationKey);
    currentTouch = nullptr;
}

bool UICamera::ReadSubmitKey(const GetKeyStateFunc& query) {
    for (KeyCode key : {submitKey0, submitKey1}) {
        if (key == KeyCode::None || !query(key)) continue;
        SetCurrentKey(key);
        return true;
    }
    const bool takesKeypad = submitKey0 == KeyCode::Return || submitKey1 == KeyCode::Return;
    if (!takesKeypad || !query(KeyCode::KeypadEnter)) return false;
    SetCurrentKey(submitKey0);
    return true;
}

/// Returns the object that the controller hovers over.
Ref<GameObject> UICamera::TakeOverWithController() {
    HideTooltip();
    SetCurrentScheme(ControlScheme::Controller);
    controller->current = controllerNavigationObject();
    if (controller->current) SetHoveredObject(controller->current); // a finger may have ended the hover
    return controller->current;
}

/// Returns the arrow key that was sent, or None.
KeyCode UICamera::ProcessNavigation() {
    KeyCode key = KeyCode::None;
    if (const int vertical = GetDirection(verticalAxisName))
        key = vertical > 0 ? KeyCode::UpArrow : KeyCode::DownArrow;
    else if (const int horizontal = GetDirection(horizontalAxisName))
        key = horizontal > 0 ? KeyCode::RightArrow : KeyCode::LeftArrow;
    if (key == KeyCode::None || !TakeOverWithController()) return KeyCode::None;
    Raise(onNavigate, kOnNavigate, controller->current, key);
    return key;
}

void UICamera::ProcessPan() {
    const Vector2 axes{ReadAxis(horizontalPanAxisName), ReadAxis(verticalPanAxisName)};
    if ((axes.x != 0 || axes.y != 0) && TakeOverWithController())
        Raise(onPan, kOnPan, controller->current, axes * RealTime::deltaTime());
}

void UICamera::ProcessKeys(KeyCode navigationKey) {
    const bool isAnyKeyDown = GetAnyKeyDown != nullptr ? GetAnyKeyDown() : Input::anyKeyDown();
    if (!isAnyKeyDown || !useMouse) return;
    for (KeyCode key : BrixTools::keys) {
        if (key == navigationKey || !GetKeyDown(key)) continue;
        if ((key < KeyCode::Mouse0 && !useKeyboard) || (key >= KeyCode::JoystickButton0 && !useController)) continue;
        SetCurrentKey(key);
        Raise(onKey, kOnKey, controller->current, key);
    }
}

static int FindDirection(std::initializer_list<std::pair<KeyCode, int>> keys) {
    for (const auto& [key, direction] : keys) {
        if (!UICamera::GetKeyDown(key)) continue;
        UICamera::SetCurrentKey(key);
        return direction;
    }
    return 0;
}

int UICamera::GetDirection(KeyCode up, KeyCode down) { return FindDirection({{up, 1}, {down, -1}}); }

int UICamera::GetDirection(KeyCode up0, KeyCode up1, KeyCode down0, KeyCode down1) {
    return FindDirection({{up0, 1}, {up1, 1}, {down0, -1}, {down1, -1}});
}

/// Keys move a smoothed axis so slowly that a short press would do nothing, and a long one would go on moving the next
/// slider after its end.
float UICamera::ReadAxis(const String& name) {
    if (String::IsNullOrEmpty(name)) return 0;
    return GetAxis == mEngineAxis ? Input::GetAxisRaw(name) : GetAxis(name);
}

int UICamera::GetDirection(const String& axis) {
    const float value = ReadAxis(axis);
    if (mSteeringAxis == axis && Mathf::Abs(value) < kReleasedAxis) mNextEvent = 0; // the next press counts at once

    const float now = RealTime::time();
    if (!(Mathf::Abs(value) > kAxisThreshold) || !(mNextEvent < now)) return 0;
    SetCurrentKey(KeyCode::JoystickButton0);
    mNextEvent = now + kAxisRepeatInterval;
    mSteeringAxis = axis;
    return value > 0 ? 1 : -1;
}

} // namespace UlmarEngine::Brix
