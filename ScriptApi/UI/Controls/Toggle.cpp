/*
 * Switches a check box on and off, fades its mark and tells listeners, while a group keeps its
 * registered toggles to one choice. Clicks, submits and scripts all end in Set(), which stores the
 * value, lets the group switch the others off through their own Set(), and then calls the
 * listeners. Toggles are registered while enabled, so a choice made while hidden is just noted,
 * and is settled on enabling.
 */
#include "ScriptApi/UI/Controls/ToggleGroup.h"
#include "ScriptApi/UI/Utilities/ListPool.h"
#include "ScriptCore/Format.h"
#include "ScriptCore/ScopedFlag.h"

namespace UlmarEngine::UI {

static constexpr float kFadeSeconds = 0.1f;

void Toggle::Describe(Description<Toggle>& type) {
    type.Class<Selectable>("UlmarEngine.UI.Toggle");
    EventSystems::Implements<IPointerClickHandler, ISubmitHandler, ICanvasElement>(type);
    type.Field("toggleTransition", &Toggle::toggleTransition);
    type.Field("graphic", &Toggle::graphic);
    type.Field("m_Group", &Toggle::m_Group, SerializeField());
    type.Field("onValueChanged", &Toggle::onValueChanged);
    type.Field("m_IsOn", &Toggle::m_IsOn, SerializeField());
    type.Property("isOn", &Toggle::isOn, &Toggle::SetIsOn);
    type.Property("group", &Toggle::group, &Toggle::SetGroup);
    type.Method("OnSubmit", &Toggle::OnSubmit);
}
void Toggle::ToggleEvent::Describe(Description<ToggleEvent>& type) {
    type.Class<UlmarEvent>("UlmarEngine.UI.Toggle+ToggleEvent", Serializable());
}

void Toggle::OnEnable() {
    Selectable::OnEnable();
    // The group is the same as before, so this registers the toggle without declaring it the new
    // choice. RestoreLastChoice() decides between toggles that are both on.
    SetToggleGroup(m_Group, false);
    if (m_Group && m_IsOn) m_Group->RestoreLastChoice();
    PlayEffect(true);
}
void Toggle::OnDisable() {
    // m_Group is kept for the next OnEnable(). Being inactive, the toggle leaves SetToggleGroup()
    // before it could register again.
    SetToggleGroup(nullptr, false);
    Selectable::OnDisable();
}

void Toggle::SetGroup(const Ref<ToggleGroup>& group) {
    SetToggleGroup(group, true);
    PlayEffect(true);
}

void Toggle::SetToggleGroup(const Ref<ToggleGroup>& newGroup, bool setMemberValue) {
    const Ref<ToggleGroup> oldGroup = m_Group;
    if (oldGroup) oldGroup->UnregisterToggle(this);
    if (setMemberValue) m_Group = newGroup;
    if (!m_Group || !IsActive()) return;
    m_Group->RegisterToggle(this);
    // A toggle that joins a different group while on takes over as its choice.
    if (newGroup && newGroup != oldGroup && m_IsOn) m_Group->NotifyToggleOn(this);
}

void Toggle::Set(bool value, bool sendCallback) {
    if (m_Group && value) m_Group->NoteChoice(this); // while hidden, the one that is still on may be chosen again
    if (value == m_IsOn) return;
    // Stored before the group is notified: the toggles it switches off look for another one that
    // is on, and would turn themselves back on if they found none.
    m_IsOn = value;
    bool isBackOn = false;
    if (m_Group && IsActive() && (m_IsOn || (!m_Group->AnyTogglesOn() && !m_Group->allowSwitchOff()))) {
        // Either it was turned on, or it was the last one on and has to stay so. With A alone on
        // and no switching off allowed, A.Set(false) ends with m_IsOn true and isBackOn true, and
        // listeners are told true.
        isBackOn = !std::exchange(m_IsOn, true);
        m_Group->NotifyToggleOn(this);
    }
    PlayEffect(toggleTransition == ToggleTransition::None);
    // A listener that refuses the choice by turning it off would otherwise do so again and again.
    if (!sendCallback || (isBackOn && m_IsTelling)) return;
    const Ref<Toggle> self(this); // a listener may let go of it
    const ScopedFlag telling(m_IsTelling);
    // The extra Ref keeps the event alive if a listener replaces onValueChanged.
    Ref(onValueChanged)->Invoke(m_IsOn);
}

void Toggle::PlayEffect(bool instant) {
    if (graphic) graphic->CrossFadeAlpha(m_IsOn ? 1 : 0, instant ? 0 : kFadeSeconds, true);
}

// Animated fields are written past Set(), so the mark is brought in line here. The group and the
// listeners aren't told.
void Toggle::OnDidApplyAnimationProperties() {
    Selectable::OnDidApplyAnimationProperties();
    PlayEffect(true);
}

void Toggle::InternalToggle() {
    if (TakesInput()) SetIsOn(!m_IsOn);
}
void Toggle::OnPointerClick(const Ref<PointerEventData>& eventData) {
    if (eventData->IsLeftButton()) InternalToggle();
}

// ---- the group

void ToggleGroup::Describe(Description<ToggleGroup>& type) {
    type.Class<UIBehaviour>("UlmarEngine.UI.ToggleGroup");
    type.Field("m_AllowSwitchOff", &ToggleGroup::m_AllowSwitchOff, SerializeField());
    type.Property("allowSwitchOff", &ToggleGroup::allowSwitchOff, &ToggleGroup::SetAllowSwitchOff);
    type.Method("SetAllTogglesOff", &ToggleGroup::SetAllTogglesOff);
    type.Method("RegisterToggle", &ToggleGroup::RegisterToggle);
    type.Method("UnregisterToggle", &ToggleGroup::UnregisterToggle);
    type.Method("NotifyToggleOn", &ToggleGroup::NotifyToggleOn);
}

void ToggleGroup::RegisterToggle(const Ref<Toggle>& toggle) {
    if (!m_Toggles.Contains(toggle)) m_Toggles.Add(toggle);
}

void ToggleGroup::ValidateToggleIsInGroup(const Ref<Toggle>& toggle) {
    if (!toggle || !m_Toggles.Contains(toggle))
        throw ArgumentException(Format("The toggle {0} is not registered with the group {1}.", toggle, this));
}

void ToggleGroup::SwitchOffAllBut(const Ref<Toggle>& spared) {
    for (const Ref<Toggle>& toggle : PooledList(m_Toggles)) // a copy, as listeners may add and remove toggles
        if (toggle != spared && IsOn(toggle) && m_Toggles.Contains(toggle)) toggle->SetIsOn(false);
}

void ToggleGroup::NotifyToggleOn(const Ref<Toggle>& toggle) {
    ValidateToggleIsInGroup(toggle);
    SwitchOffAllBut(toggle);
}

/// A script may choose a tab while the window is closed. Once that opens, the choice before it is still on.
void ToggleGroup::RestoreLastChoice() {
    // Toggles are enabled one by one. If A was on and B was chosen while hidden, enabling A first
    // does nothing, as B isn't registered yet; enabling B then turns A off.
    if (!IsOn(m_LastChoice) || !m_Toggles.Contains(m_LastChoice)) return;
    SwitchOffAllBut(m_LastChoice);
    for (const Ref<Toggle>& toggle : PooledList(m_Toggles))
        if (toggle) toggle->PlayEffect(true); // the window opens without a fade
}

void ToggleGroup::SetAllTogglesOff() {
    // Without this, the last toggle to be turned off would find no other one on, and turn itself
    // back on in Set().
    const ScopedFlag allowing(m_AllowSwitchOff);
    SwitchOffAllBut(nullptr);
}

} // namespace UlmarEngine::UI
