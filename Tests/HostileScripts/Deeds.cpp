/*
 * Pairs verbs with victims to make a table of named deeds that a script can commit in the middle
 * of a message. There are two kinds of pairs, one for game objects and one for components, and
 * Combine crosses each verb of a kind with each victim of that kind. A deed looks its victim up
 * from the doer only when it is committed, so it acts on the state of that moment.
 */
#include "Tests/HostileScripts/Deeds.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine::Hostile {
namespace {
// The finder is a plain function pointer, so the lambdas in the tables can't capture; whatever
// they need has to be reached through the doer.
template <class T> struct Victim {
    const char* name;
    Ref<T> (*find)(Rogue&);
};
template <class T> struct Verb {
    const char* name;
    void (*apply)(const Ref<T>& victim, Rogue& doer);
};

// Passes null through, so that a finder may hand over a missing parent or child and Combine then
// skips the verb.
Ref<GameObject> Owner(const Ref<Component>& component) { return component ? component->gameObject() : nullptr; }

const Victim<GameObject> kGameObjects[] = {
    {"Self", [](Rogue& doer) { return doer.gameObject(); }},
    {"Parent", [](Rogue& doer) { return Owner(doer.transform()->parent()); }},
    {"Child",
     [](Rogue& doer) { return Owner(doer.transform()->childCount() ? doer.transform()->GetChild(0) : nullptr); }},
    {"Other", [](Rogue& doer) { return Owner(doer.other); }},
    {"Eye", [](Rogue& doer) { return Owner(doer.eye); }},
};

const Victim<Component> kComponents[] = {
    {"Script", [](Rogue& doer) -> Ref<Component> { return &doer; }},
    {"Twin", [](Rogue& doer) -> Ref<Component> { return doer.twin; }},
    {"Sender", [](Rogue& doer) { return doer.sender; }},
    {"Helper", [](Rogue& doer) { return doer.helper; }},
    {"OthersComponent", [](Rogue& doer) { return doer.other; }},
    {"Camera", [](Rogue& doer) { return doer.eye; }},
};

// Behaviours and colliders switch through the script API, renderers through the engine's own
// object. A component of another kind is left as it is.
void SetEnabled(const Ref<Component>& component, bool enabled) {
    if (!component) return;
    if (const auto behaviour = component.As<Behaviour>()) return behaviour->SetEnabled(enabled);
    if (const auto collider = component.As<Collider>()) return collider->SetEnabled(enabled);
    if (auto* renderer = DynamicCast<::Renderer>(Unwrap<::Object>(component))) renderer->SetEnabled(enabled);
}

const Verb<GameObject> kVerbsForGameObjects[] = {
    {"DestroyAtOnce", [](auto& victim, Rogue&) { Object::DestroyImmediate(victim); }},
    {"Destroy", [](auto& victim, Rogue&) { Object::Destroy(victim); }},
    {"Deactivate", [](auto& victim, Rogue&) { victim->SetActive(false); }},
    {"Reactivate",
     [](auto& victim, Rogue&) {
         // Deactivation sends OnDisable, and a handler of that may destroy the victim, so the Ref
         // is tested again before the second call.
         victim->SetActive(false);
         if (victim) victim->SetActive(true);
     }},
    {"Unparent", [](auto& victim, Rogue&) { victim->transform()->SetParent(nullptr); }},
    {"Reparent", [](auto& victim, Rogue& doer) { victim->transform()->SetParent(doer.shelter); }},
    {"ReparentToInactive", [](auto& victim, Rogue& doer) { victim->transform()->SetParent(doer.cellar); }},
    {"Adopt", [](auto& victim, Rogue& doer) { victim->transform()->SetParent(doer.transform()); }},
    {"Instantiate", [](auto& victim, Rogue&) { Object::Instantiate(victim); }},
    {"AddScriptTo", [](auto& victim, Rogue&) { victim->template AddComponent<Rogue>(); }},
};

const Verb<Component> kVerbsForComponents[] = {
    {"DestroyAtOnce", [](auto& victim, Rogue&) { Object::DestroyImmediate(victim); }},
    {"Destroy", [](auto& victim, Rogue&) { Object::Destroy(victim); }},
    {"Disable", [](auto& victim, Rogue&) { SetEnabled(victim, false); }},
    {"Reenable",
     [](auto& victim, Rogue&) {
         SetEnabled(victim, false);
         // SetEnabled does its own null check, which covers a victim that was destroyed while it
         // was being disabled.
         SetEnabled(victim, true);
     }},
};

// The deeds keep references to the table entries, so both tables must have static storage. Ten
// verbs for five game objects give 50 deeds, four verbs for six components 24, which makes 74.
void Combine(const auto& verbs, const auto& victims, std::vector<Deed>& deeds) {
    for (const auto& verb : verbs)
        for (const auto& victim : victims)
            deeds.push_back({std::string(verb.name) + "_" + victim.name, [&](Rogue& doer) {
                                 if (const auto found = victim.find(doer)) verb.apply(found, doer);
                             }});
}
} // namespace

const std::vector<Deed>& GetDeeds() {
    // Built on the first call, so a caller that runs during static initialization gets the full
    // list too.
    static const std::vector<Deed> s_Deeds = [] {
        std::vector<Deed> deeds;
        Combine(kVerbsForGameObjects, kGameObjects, deeds);
        Combine(kVerbsForComponents, kComponents, deeds);
        return deeds;
    }();
    return s_Deeds;
}

} // namespace UlmarEngine::Hostile
