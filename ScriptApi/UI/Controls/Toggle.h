#pragma once
#include "ScriptApi/Events/UlmarEvent.h"
#include "ScriptApi/UI/Controls/Selectable.h"

namespace UlmarEngine::UI {

class ToggleGroup;

/// A check box; in a ToggleGroup, a radio button.
class Toggle : public Selectable,
               public EventSystems::IPointerClickHandler,
               public EventSystems::ISubmitHandler,
               public ICanvasElement {
public:
    static void Describe(Description<Toggle>& type);
    enum class ToggleTransition { None, Fade };
    class ToggleEvent : public Events::UlmarEvent<bool> {
    public:
        static void Describe(Description<ToggleEvent>& type);
    };

    ToggleTransition toggleTransition = ToggleTransition::Fade;
    Ref<Graphic> graphic; ///< the check mark, which is faded in and out
    Ref<ToggleEvent> onValueChanged = New<ToggleEvent>();

    bool isOn() const { return m_IsOn; }
    /// Has no effect if its group needs a toggle that is on, and this is the last.
    void SetIsOn(bool isOn) { Set(isOn, true); }
    Ref<ToggleGroup> group() const { return m_Group; }
    void SetGroup(const Ref<ToggleGroup>& group);

    void OnPointerClick(const Ref<PointerEventData>& eventData) override;
    void OnSubmit(const Ref<BaseEventData>&) override { InternalToggle(); }

    void Rebuild(CanvasUpdate) override {}
    Ref<Transform> transform() const override { return UIBehaviour::transform(); }
    bool IsDestroyed() const override { return UIBehaviour::IsDestroyed(); }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Start() override { PlayEffect(true); }
    void OnDidApplyAnimationProperties() override;

private:
    friend class ToggleGroup;
    void Set(bool value, bool sendCallback);
    void SetToggleGroup(const Ref<ToggleGroup>& newGroup, bool setMemberValue);
    void PlayEffect(bool instant);
    void InternalToggle();

    Ref<ToggleGroup> m_Group;
    bool m_IsOn = false;
    bool m_IsTelling = false; ///< its listeners are running
};

} // namespace UlmarEngine::UI
