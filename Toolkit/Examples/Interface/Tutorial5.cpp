#include "Toolkit/Examples/Interface/Tutorial5.h"
#include "Toolkit/Controls/UIProgressBar.h"
#include "Toolkit/Tweens/UITweener.h"

namespace UlmarEngine::Brix {

void Tutorial5::Describe(Description<Tutorial5>& type) {
    type.Class<ScriptBehaviour>("Tutorial5");
    type.Method("SetDurationToCurrentProgress", &Tutorial5::SetDurationToCurrentProgress);
}

void Tutorial5::SetDurationToCurrentProgress() {
    constexpr float kSlowest = 2, kFastest = 0.5f; // seconds
    if (!UIProgressBar::current) return;
    for (const Ref<UITweener>& tween : GetComponentsInChildren<UITweener>())
        tween->duration = Mathf::Lerp(kSlowest, kFastest, UIProgressBar::current->value());
}

} // namespace UlmarEngine::Brix
