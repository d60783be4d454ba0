#pragma once
#include "ScriptApi/Events/UlmarEvent.h"
#include "ScriptApi/UI/Controls/Selectable.h"

namespace UlmarEngine::UI {

/// A button that calls its listeners on a left click, a tap or the submit button.
class Button : public Selectable, public EventSystems::IPointerClickHandler, public EventSystems::ISubmitHandler {
public:
    static void Describe(Description<Button>& type);

    class ButtonClickedEvent : public Events::UlmarEvent<> {
    public:
        static void Describe(Description<ButtonClickedEvent>& type);
    };
    Ref<ButtonClickedEvent> onClick() const { return m_OnClick; }
    void SetOnClick(const Ref<ButtonClickedEvent>& event) { m_OnClick = event; }

    void OnPointerClick(const Ref<PointerEventData>& eventData) override;
    /// Shows the pressed state for the duration of one fade.
    void OnSubmit(const Ref<BaseEventData>& eventData) override;

private:
    void Press();
    Coroutine OnFinishSubmit();

    Ref<ButtonClickedEvent> m_OnClick = New<ButtonClickedEvent>();
};

} // namespace UlmarEngine::UI
