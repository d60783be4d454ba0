#pragma once
#include "ScriptApi/EventSystems/PointerInputModule.h"

namespace UlmarEngine::EventSystems {

/// Input module for a mouse with a keyboard or a game pad. Keys and pad move the selection, submit and cancel.
class StandaloneInputModule : public PointerInputModule {
public:
    static void Describe(Description<StandaloneInputModule>& type);

    enum class InputMode { Mouse, Buttons };
    [[deprecated(
        "Mode is no longer needed on input module as it handles both mouse and keyboard simultaneously.")]] InputMode
    inputMode() const {
        return InputMode::Mouse;
    }

    // Names of the game's input axes.
    String horizontalAxis() const { return m_HorizontalAxis; }
    void SetHorizontalAxis(const String& name) { m_HorizontalAxis = name; }
    String verticalAxis() const { return m_VerticalAxis; }
    void SetVerticalAxis(const String& name) { m_VerticalAxis = name; }
    String submitButton() const { return m_SubmitButton; }
    void SetSubmitButton(const String& name) { m_SubmitButton = name; }
    String cancelButton() const { return m_CancelButton; }
    void SetCancelButton(const String& name) { m_CancelButton = name; }

    /// Moves per second while a direction is held.
    float inputActionsPerSecond() const { return m_InputActionsPerSecond; }
    void SetInputActionsPerSecond(float rate) { m_InputActionsPerSecond = rate; }
    /// Whether the module may be used without a mouse.
    bool allowActivationOnMobileDevice() const { return m_AllowActivationOnMobileDevice; }
    void SetAllowActivationOnMobileDevice(bool allow) { m_AllowActivationOnMobileDevice = allow; }

    void UpdateModule() override;
    bool IsModuleSupported() const override;
    bool ShouldActivateModule() const override;
    void ActivateModule() override;
    void DeactivateModule() override { ClearSelection(); }
    void Process() override;

private:
    // Each returns true if a handler used the event.
    bool SendUpdateEventToSelectedObject();
    bool SendMoveEventToSelectedObject();
    bool SendSubmitEventToSelectedObject();
    bool AllowMoveEventProcessing(float time) const;
    Vector2 GetRawMoveVector() const;

    void ProcessMouseEvent();
    static bool UseMouse(bool pressed, bool released, const PointerEventData& pointerData);
    void ProcessMousePress(const MouseButtonEventData& data);

    float m_NextAction = 0; // unscaled time in seconds, after which a held direction moves again
    Vector2 m_LastMousePosition, m_MousePosition;
    String m_HorizontalAxis = "Horizontal", m_VerticalAxis = "Vertical";
    String m_SubmitButton = "Submit", m_CancelButton = "Cancel";
    float m_InputActionsPerSecond = 10;
    bool m_AllowActivationOnMobileDevice = false;
};

} // namespace UlmarEngine::EventSystems
