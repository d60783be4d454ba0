#include "Toolkit/Examples/Interface/LanguageSelection.h"
#include "Toolkit/Controls/UIPopupList.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Localization/Localization.h"

namespace UlmarEngine::Brix {

void LanguageSelection::Describe(Description<LanguageSelection>& type) {
    type.Class<ScriptBehaviour>("LanguageSelection");
    type.Method("Awake", &LanguageSelection::Awake);
    type.Method("Start", &LanguageSelection::Start);
    type.Method("Refresh", &LanguageSelection::Refresh);
    type.Method("OnPicked", &LanguageSelection::OnPicked);
}

void LanguageSelection::Awake() {
    mList = GetComponent<UIPopupList>();
    Refresh();
}

void LanguageSelection::Start() {
    if (mList) EventDelegate::Add(mList->onChange, {this, &LanguageSelection::OnPicked});
}

void LanguageSelection::OnPicked() {
    const String value = mList->value();
    if (mList->isLocalized && value == mShown && !UIPopupList::isOpen()) {
        // A localised list also calls when the language has changed elsewhere. It follows then.
        mList->SetValue(mShown = Localization::language());
        return;
    }
    mShown = value;
    Localization::SetLanguage(value);
}

void LanguageSelection::Refresh() {
    if (!mList || Localization::knownLanguages().empty()) return;
    mList->Clear();
    for (const String& language : Localization::knownLanguages()) mList->AddItem(language);
    mList->SetValue(mShown = Localization::language());
}

} // namespace UlmarEngine::Brix
