#include "Toolkit/Controls/ToggleFollower.h"
#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

static void Switch(const Ref<GameObject>& go, bool state) { BrixTools::SetActive(go, state); }

static void Switch(const Ref<ScriptBehaviour>& component, bool state) {
    if (component) component->SetEnabled(state);
}

template <class Target> void ToggleFollower<Target>::Awake() {
    List<Ref<Target>>& followers = inverse ? deactivate : activate;
    if (target && activate.empty() && deactivate.empty())
        followers.Add(target);
    else
        target = nullptr;
    if (const Ref<UIToggle> toggle = GetComponent<UIToggle>())
        EventDelegate::Add(toggle->onChange, {this, &ToggleFollower::Toggle});
}

template <class Target> void ToggleFollower<Target>::Toggle() {
    if (!enabled() || !UIToggle::current) return;
    const bool isOn = UIToggle::current->value();
    // By index, since the objects that are activated may change the lists.
    for (int i = 0; i < activate.Count(); ++i) Switch(Ref(activate[i]), isOn);
    for (int i = 0; i < deactivate.Count(); ++i) Switch(Ref(deactivate[i]), !isOn);
}

template class ToggleFollower<GameObject>;
template class ToggleFollower<ScriptBehaviour>;

} // namespace UlmarEngine::Brix
