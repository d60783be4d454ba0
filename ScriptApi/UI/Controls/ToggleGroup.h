#pragma once
#include "ScriptApi/UI/Controls/Toggle.h"
#include <ranges>

namespace UlmarEngine::UI {

/// Lets at most one of its enabled toggles be on. Each toggle refers to its group, and may be anywhere in the
/// hierarchy.
class ToggleGroup : public EventSystems::UIBehaviour {
public:
    static void Describe(Description<ToggleGroup>& type);

    bool allowSwitchOff() const { return m_AllowSwitchOff; } ///< if true, all toggles may be off at once
    void SetAllowSwitchOff(bool allow) { m_AllowSwitchOff = allow; }

    bool AnyTogglesOn() const { return m_Toggles.FindIndex(IsOn) >= 0; }
    /// Returns a lazy view, which is evaluated while it is iterated.
    auto ActiveToggles() const { return m_Toggles | std::views::filter(IsOn); }
    void SetAllTogglesOff(); ///< even without allowSwitchOff

    // Called by the toggles
    void RegisterToggle(const Ref<Toggle>& toggle);
    void UnregisterToggle(const Ref<Toggle>& toggle) { m_Toggles.Remove(toggle); }
    void NotifyToggleOn(const Ref<Toggle>& toggle); ///< throws an ArgumentException for an unregistered toggle

private:
    friend class Toggle;
    void NoteChoice(const Ref<Toggle>& toggle) { m_LastChoice = toggle; } ///< it was turned on, perhaps while disabled
    void RestoreLastChoice();

    static bool IsOn(const Ref<Toggle>& toggle) { return toggle && toggle->isOn(); }
    void ValidateToggleIsInGroup(const Ref<Toggle>& toggle);
    void SwitchOffAllBut(const Ref<Toggle>& spared);

    bool m_AllowSwitchOff = false;
    List<Ref<Toggle>> m_Toggles;
    Ref<Toggle> m_LastChoice;
};

} // namespace UlmarEngine::UI
