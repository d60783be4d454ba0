#include "Toolkit/Controls/UIToggle.h"
#include "Toolkit/Controls/UIToggledComponents.h"
#include "Toolkit/Controls/UIToggledObjects.h"
#include "Toolkit/Events/EventDelegate.h"
#include "Toolkit/Utilities/BrixTools.h"

namespace UlmarEngine::Brix {

static void Switch(const Ref<GameObject>& go, bool state) { BrixTools::SetActive(go, state); }

static void Switch(const Ref<ScriptBehaviour>& component, bool state) {
    if (component) component->SetEnabled(state);
}

template <class Target> template <class T>
void ToggleFollower<Target>::DescribeFollower(Description<T>& type, const char* name) {
    type.template Class<ScriptBehaviour>(name);
    type.template Field<List<Ref<Target>>>("activate", &ToggleFollower::activate);
    type.template Field<List<Ref<Target>>>("deactivate", &ToggleFollower::deactivate);
    type.template Field<Ref<Target>>("target", &ToggleFollower::target, SerializeField());
    type.template Field<bool>("inverse", &ToggleFollower::inverse, SerializeField());
    type.template Method<void()>("Awake", &ToggleFollower::Awake);
    type.template Method<void()>("Toggle", &ToggleFollower::Toggle);
}

template <class Target> void ToggleFollower<Target>::Awake() {
    if (target && activate.empty() && deactivate.empty())
        (inverse ? deactivate : activate).Add(target);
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

void UIToggledComponents::Describe(Description<UIToggledComponents>& type) {
    DescribeFollower(type, "UIToggledComponents");
}
void UIToggledObjects::Describe(Description<UIToggledObjects>& type) { DescribeFollower(type, "UIToggledObjects"); }

} // namespace UlmarEngine::Brix
