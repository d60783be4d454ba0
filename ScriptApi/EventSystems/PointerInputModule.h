#pragma once
#include "ScriptApi/EventSystems/BaseInputModule.h"
#include "ScriptApi/Input/Touch.h"
#include "ScriptCore/Dictionary.h"
#include <array>

namespace UlmarEngine::EventSystems {

/// Base of the modules for mouse and touch. It keeps the data of each pointer, and sends a pointer's events in this
/// order: down, begin drag, drag, up, click or drop, end drag.
class PointerInputModule : public BaseInputModule {
public:
    static void Describe(Description<PointerInputModule>& type);
    static constexpr int32_t kMouseLeftId = -1, kMouseRightId = -2, kMouseMiddleId = -3, kFakeTouchesId = -4;

    bool IsPointerOverGameObject(int32_t pointerId) const override;
    String ToString() const override;

protected:
    using InputButton = PointerEventData::InputButton;
    using FramePressState = PointerEventData::FramePressState;

    struct MouseButtonEventData {
        FramePressState buttonState = FramePressState::Pressed;
        Ref<PointerEventData> buttonData;

        bool PressedThisFrame() const {
            return buttonState == FramePressState::Pressed || buttonState == FramePressState::PressedAndReleased;
        }
        bool ReleasedThisFrame() const {
            return buttonState == FramePressState::Released || buttonState == FramePressState::PressedAndReleased;
        }
    };
    struct ButtonState {
        InputButton button = InputButton::Left;
        MouseButtonEventData eventData;
    };
    class MouseState {
    public:
        bool AnyPressesThisFrame() const;
        bool AnyReleasesThisFrame() const;
        ButtonState& GetButtonState(InputButton button); ///< adds a button that isn't tracked yet
        void SetButtonState(InputButton button, FramePressState stateForMouseButton, const Ref<PointerEventData>& data);

    private:
        List<ButtonState> m_TrackedButtons;
    };

    // Data of the pointers
    bool GetPointerData(int32_t id, Ref<PointerEventData>& data, bool create); ///< returns true if it was created
    Ref<PointerEventData> GetLastPointerEventData(int32_t id) const;           ///< null if there is none
    void RemovePointerData(const Ref<PointerEventData>& data);
    /// Both update the pointers to this frame's input, and raycast from their new position.
    Ref<PointerEventData> GetTouchPointerEventData(const Touch& input, bool& pressed, bool& released);
    virtual MouseState& GetMousePointerEventData();
    static void CopyFromTo(const PointerEventData& from, PointerEventData& to);
    static FramePressState StateForMouseButton(int32_t buttonId);

    // Steps of a press
    /// Resets the press's state, and deselects an object that wasn't pressed.
    void BeginPress(const Ref<PointerEventData>& pointer);
    void SendPress(const Ref<PointerEventData>& pointer);
    virtual void ProcessMove(const Ref<PointerEventData>& pointerEvent);
    virtual void ProcessDrag(const Ref<PointerEventData>& pointerEvent);
    void SendRelease(const Ref<PointerEventData>& pointer);
    static bool ShouldStartDrag(const Vector2& pressPos, const Vector2& currentPos, float threshold,
                                bool useDragThreshold);

    void ClearSelection(); ///< sends exit events for all pointers, removes them, and deselects
    void DeselectIfSelectionChanged(const Ref<GameObject>& currentOverGo, const Ref<BaseEventData>& pointerEvent);

    Dictionary<int32_t, Ref<PointerEventData>> m_PointerData;

private:
    void UpdateCurrentRaycast(const Ref<PointerEventData>& pointer);

    MouseState m_MouseState;
};

} // namespace UlmarEngine::EventSystems
