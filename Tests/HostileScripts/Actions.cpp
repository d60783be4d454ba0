/*
 * Builds a list of named actions that a script can carry out on objects around it, often on those
 * that are being worked with at that moment. Two tables say how to find a target and two say what
 * to do with it; Combine pairs every operation with every target of the same type. A target is
 * looked up only when its action runs, so the result depends on the scene at that time, and an
 * action without a target does nothing.
 */
#include "Tests/HostileScripts/Actions.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/GameObject.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Physics/Collider.h"

namespace UlmarEngine::Hostile {
namespace {
template <class T> struct Target {
    const char* name;
    Ref<T> (*find)(HostileScript&);
};
template <class T> struct Operation {
    const char* name;
    void (*apply)(const Ref<T>& target, HostileScript& script);
};

// Passes null through, so the tables needn't check for a missing parent, child or camera.
Ref<GameObject> Owner(const Ref<Component>& component) { return component ? component->gameObject() : nullptr; }

const Target<GameObject> kGameObjects[] = {
    {"Self", [](HostileScript& script) { return script.gameObject(); }},
    {"Parent", [](HostileScript& script) { return Owner(script.transform()->parent()); }},
    {"Child",
     [](HostileScript& script) {
         // GetChild is called only if there is a child to get.
         return Owner(script.transform()->childCount() ? script.transform()->GetChild(0) : nullptr);
     }},
    {"Other", [](HostileScript& script) { return Owner(script.other); }},
    {"CameraObject", [](HostileScript& script) { return Owner(script.viewCamera); }},
};

const Target<Component> kComponents[] = {
    {"Script", [](HostileScript& script) -> Ref<Component> { return &script; }},
    {"Twin", [](HostileScript& script) -> Ref<Component> { return script.twin; }},
    {"Sender", [](HostileScript& script) { return script.sender; }},
    {"Helper", [](HostileScript& script) { return script.helper; }},
    {"OthersComponent", [](HostileScript& script) { return script.other; }},
    {"Camera", [](HostileScript& script) { return script.viewCamera; }},
};

// There is no common way to switch a component off, so the kinds are tried in turn. A renderer is
// reached through the engine's own object behind the script's reference. Other kinds are left as
// they are.
void SetEnabled(const Ref<Component>& component, bool enabled) {
    if (!component) return;
    if (const auto behaviour = component.As<Behaviour>()) return behaviour->SetEnabled(enabled);
    if (const auto collider = component.As<Collider>()) return collider->SetEnabled(enabled);
    if (auto* renderer = DynamicCast<::Renderer>(Unwrap<::Object>(component))) renderer->SetEnabled(enabled);
}

// Combinations aren't filtered, and some are absurd on purpose: Adopt with Self asks a transform
// to become its own parent.
const Operation<GameObject> kGameObjectOperations[] = {
    {"DestroyAtOnce", [](auto& target, HostileScript&) { Object::DestroyImmediate(target); }},
    {"Destroy", [](auto& target, HostileScript&) { Object::Destroy(target); }},
    {"Deactivate", [](auto& target, HostileScript&) { target->SetActive(false); }},
    {"Reactivate",
     [](auto& target, HostileScript&) {
         target->SetActive(false);
         // Deactivating can run other scripts, so the target is checked again before it is used.
         if (target) target->SetActive(true);
     }},
    {"Unparent", [](auto& target, HostileScript&) { target->transform()->SetParent(nullptr); }},
    {"Reparent", [](auto& target, HostileScript& script) { target->transform()->SetParent(script.otherParent); }},
    {"ReparentToInactive",
     [](auto& target, HostileScript& script) { target->transform()->SetParent(script.inactiveParent); }},
    {"Adopt", [](auto& target, HostileScript& script) { target->transform()->SetParent(script.transform()); }},
    {"Instantiate", [](auto& target, HostileScript&) { Object::Instantiate(target); }},
    {"AddScriptTo", [](auto& target, HostileScript&) { target->template AddComponent<HostileScript>(); }},
};

const Operation<Component> kComponentOperations[] = {
    {"DestroyAtOnce", [](auto& target, HostileScript&) { Object::DestroyImmediate(target); }},
    {"Destroy", [](auto& target, HostileScript&) { Object::Destroy(target); }},
    {"Disable", [](auto& target, HostileScript&) { SetEnabled(target, false); }},
    {"Reenable",
     [](auto& target, HostileScript&) {
         SetEnabled(target, false);
         SetEnabled(target, true);
     }},
};

// Names are joined as in Destroy_Parent. The actions refer to the entries of the tables instead of
// copying them, so the tables must live as long as the actions, as these constants do.
void Combine(const auto& operations, const auto& targets, std::vector<Action>& actions) {
    for (const auto& operation : operations)
        for (const auto& target : targets)
            actions.push_back({std::string(operation.name) + "_" + target.name, [&](HostileScript& script) {
                                   if (const auto found = target.find(script)) operation.apply(found, script);
                               }});
}
} // namespace

const std::vector<Action>& GetActions() {
    // Built once, at the first call, always in the same order: 10 * 5 actions for game objects,
    // then 4 * 6 for components, 74 in all.
    static const std::vector<Action> s_Actions = [] {
        std::vector<Action> actions;
        Combine(kGameObjectOperations, kGameObjects, actions);
        Combine(kComponentOperations, kComponents, actions);
        return actions;
    }();
    return s_Actions;
}

} // namespace UlmarEngine::Hostile
