#pragma once
#include "ScriptApi/EventSystems/PointerInputModule.h"

namespace UlmarEngine::EventSystems {

/// Input module for a touch screen: every finger is a pointer. Without a touch screen, the left mouse button stands in
/// for a finger.
class TouchInputModule : public PointerInputModule {
public:
    static void Describe(Description<TouchInputModule>& type);

    /// Whether the module may be used without a touch screen.
    bool allowActivationOnStandalone() const { return m_AllowActivationOnStandalone; }
    void SetAllowActivationOnStandalone(bool allow) { m_AllowActivationOnStandalone = allow; }

    void UpdateModule() override;
    bool IsModuleSupported() const override;
    bool ShouldActivateModule() const override;
    void DeactivateModule() override { ClearSelection(); }
    void Process() override;
    String ToString() const override;

private:
    static bool UseFakeInput();
    void FakeTouches();
    void ProcessTouchEvents();
    void ProcessTouchPress(const Ref<PointerEventData>& pointerEvent, bool pressed, bool released);

    Vector2 m_LastMousePosition, m_MousePosition;
    bool m_AllowActivationOnStandalone = false;
};

} // namespace UlmarEngine::EventSystems
