/*
 * Links one control to one entry in PlayerPrefs. Awake finds the control, OnEnable subscribes a
 * Save method to its onChange and then loads the stored value, and OnDisable unsubscribes. The
 * Save methods read the static current of the control's class, so they work only while its
 * handlers run. A set of child toggles has no subscription: its choice is read once, in OnDisable.
 */
#include "Toolkit/Controls/UISavedOption.h"
#include "ScriptApi/Services/PlayerPrefs.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Events/EventDelegate.h"

namespace UlmarEngine::Brix {

void UISavedOption::Describe(Description<UISavedOption>& type) {
    type.Class<ScriptBehaviour>("UISavedOption");
    type.Field("keyName", &UISavedOption::keyName);
    type.Method("Awake", &UISavedOption::Awake);
    type.Method("OnEnable", &UISavedOption::OnEnable);
    type.Method("OnDisable", &UISavedOption::OnDisable);
    type.Method("SaveSelection", &UISavedOption::SaveSelection);
    type.Method("SaveState", &UISavedOption::SaveState);
    type.Method("SaveProgress", &UISavedOption::SaveProgress);
}

String UISavedOption::key() const {
    // Objects with equal names and no keyName share one entry.
    return String::IsNullOrEmpty(keyName) ? FixedTexts::kSavedOptionPrefix + name() : keyName;
}

void UISavedOption::Awake() {
    // A component that is absent leaves its reference null, and these references choose the branch
    // in OnEnable and OnDisable.
    mList = GetComponent<UIPopupList>();
    mCheck = GetComponent<UIToggle>();
    mSlider = GetComponent<UIProgressBar>();
}

void UISavedOption::OnEnable() {
    if (mList) {
        EventDelegate::Add(mList->onChange, {this, &UISavedOption::SaveSelection});
        if (const String stored = PlayerPrefs::GetString(key()); !String::IsNullOrEmpty(stored))
            mList->SetValue(stored);
    } else if (mCheck) {
        EventDelegate::Add(mCheck->onChange, {this, &UISavedOption::SaveState});
        // Without a stored entry the toggle keeps its starting state. If it hasn't started yet,
        // SetValue only records the state for its Start.
        mCheck->SetValue(PlayerPrefs::GetInt(key(), mCheck->startsActive) != 0);
    } else if (mSlider) {
        EventDelegate::Add(mSlider->onChange, {this, &UISavedOption::SaveProgress});
        // The bar's own value is the default, so a missing entry changes nothing.
        mSlider->SetValue(PlayerPrefs::GetFloat(key(), mSlider->value()));
    } else {
        const String chosen = PlayerPrefs::GetString(key());
        if (String::IsNullOrEmpty(chosen)) return; // nothing has been saved yet, so the scene's choice stays
        // Inactive children are included. A started toggle in a group may ignore the false, but
        // the chosen one turns off the enabled others itself.
        for (const Ref<UIToggle>& toggle : GetComponentsInChildren<UIToggle>(true))
            if (toggle) toggle->SetValue(toggle->name() == chosen);
    }
}

void UISavedOption::OnDisable() {
    if (mCheck) {
        EventDelegate::Remove(mCheck->onChange, {this, &UISavedOption::SaveState});
    } else if (mList) {
        EventDelegate::Remove(mList->onChange, {this, &UISavedOption::SaveSelection});
    } else if (mSlider) {
        EventDelegate::Remove(mSlider->onChange, {this, &UISavedOption::SaveProgress});
    } else {
        const Array<Ref<UIToggle>> toggles = GetComponentsInChildren<UIToggle>(true);
        const int chosen = toggles.FindIndex([](const Ref<UIToggle>& toggle) { return toggle->value(); });
        // If no toggle is on, the index is -1 and the name stored earlier remains.
        if (chosen >= 0) PlayerPrefs::SetString(key(), toggles[chosen]->name());
    }
}

void UISavedOption::SaveSelection() { PlayerPrefs::SetString(key(), UIPopupList::current->value()); }
// The state is stored as 0 or 1, and OnEnable reads anything but 0 as on.
void UISavedOption::SaveState() { PlayerPrefs::SetInt(key(), UIToggle::current->value()); }
void UISavedOption::SaveProgress() { PlayerPrefs::SetFloat(key(), UIProgressBar::current->value()); }

} // namespace UlmarEngine::Brix
