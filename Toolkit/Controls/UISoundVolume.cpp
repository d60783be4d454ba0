/*
 * Copies the volume into the slider on the same object in Awake, then writes the slider's value
 * back whenever its handlers run.
 */
#include "Toolkit/Controls/UISoundVolume.h"
#include "Toolkit/Controls/UISlider.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

void UISoundVolume::Describe(Description<UISoundVolume>& type) {
    type.Class<ScriptBehaviour>("UISoundVolume");
    type.Method("Awake", &UISoundVolume::Awake);
    type.Method("OnChange", &UISoundVolume::OnChange);
}

void UISoundVolume::Awake() {
    const Ref<UISlider> slider = GetComponent<UISlider>();
    if (!slider) return;
    // Set before the handler is added, so that loading the volume doesn't write it back straight
    // away.
    slider->SetValue(BrixTools::soundVolume());
    EventDelegate::Add(slider->onChange, {this, &UISoundVolume::OnChange});
}

void UISoundVolume::OnChange() { BrixTools::SetSoundVolume(UIProgressBar::current->value()); }

} // namespace UlmarEngine::Brix
