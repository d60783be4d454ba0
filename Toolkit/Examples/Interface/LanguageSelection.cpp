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

void LanguageSelection::OnPicked() { Localization::SetLanguage(UIPopupList::current->value()); }

void LanguageSelection::Refresh() {
    if (!mList || Localization::knownLanguages().empty()) return;
    mList->Clear();
    for (const String& language : Localization::knownLanguages()) mList->AddItem(language);
    mList->SetValue(Localization::language());
}

} // namespace UlmarEngine::Brix
