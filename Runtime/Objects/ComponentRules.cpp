#include "Runtime/Objects/ComponentRules.h"
#include "Runtime/Objects/Transform.h"
#include <algorithm>

namespace {
struct Pair {
    ClassID one, other;
};
std::vector<Pair> s_Required, s_Apart;
std::vector<ClassID> s_OnlyOne;

std::string NameOf(ComponentType type) {
    return type.script && IScripting::installed ? IScripting::installed->GetTypeName(*type.script)
                                                : ClassRegistry::ClassIDToName(type.classID);
}

std::vector<ComponentType> RequiredBy(ComponentType type) {
    std::vector<ComponentType> required;
    for (auto [component, needed] : s_Required)
        if (ClassRegistry::IsDerivedFrom(type.classID, component) && ClassRegistry::FindClassInfo(needed))
            required.push_back({needed});
    if (type.script && IScripting::installed)
        for (ComponentType each : IScripting::installed->GetRequiredComponents(*type.script)) required.push_back(each);
    return required;
}

/// The component that is there already and won't share the game object with the new one.
const Component* FindRival(const GameObject& gameObject, ComponentType type) {
    auto is = [&](ClassID id) { return ClassRegistry::IsDerivedFrom(type.classID, id); };
    if (is(Transform::kClassID)) {
        bool replaces = type.classID != Transform::kClassID && gameObject.GetTransform() &&
                        gameObject.GetTransform()->GetClassID() == Transform::kClassID;
        return replaces ? nullptr : gameObject.GetTransform();
    }
    for (ClassID id : s_OnlyOne)
        if (is(id))
            if (const Component* rival = gameObject.FindComponentDerivedFrom(id)) return rival;
    for (auto [one, other] : s_Apart) {
        const Component* rival = is(one)     ? gameObject.FindComponentDerivedFrom(other)
                                 : is(other) ? gameObject.FindComponentDerivedFrom(one)
                                             : nullptr;
        if (rival) return rival;
    }
    const Script::Type* onlyOne = type.script && IScripting::installed
                                      ? IScripting::installed->GetTypeDisallowingMultiple(*type.script)
                                      : nullptr;
    return onlyOne ? gameObject.FindComponentOfClassOrScript({type.classID, onlyOne}) : nullptr;
}
} // namespace

namespace ComponentRules {
void Require(ClassID component, ClassID required) { s_Required.push_back({component, required}); }
void AllowOnlyOne(ClassID component) { s_OnlyOne.push_back(component); }
void KeepApart(ClassID one, ClassID other) { s_Apart.push_back({one, other}); }
void Clear() { s_Required = {}, s_Apart = {}, s_OnlyOne = {}; }

std::string FindObjection(const GameObject& gameObject, ComponentType type, std::vector<ComponentType>& toAdd) {
    const std::string refusal = "Can't add component '" + NameOf(type) + "' to '" + gameObject.GetName() + "' because ";
    if (gameObject.IsDestroyed() || gameObject.IsBeingDestroyed())
        return refusal + "the game object is being destroyed.";
    toAdd = {type};
    for (size_t i = 0; i < toAdd.size(); ++i) {
        const ComponentType next = toAdd[i];
        const ClassInfo* info = ClassRegistry::FindClassInfo(next.classID);
        if (!info || !info->construct || !ClassRegistry::IsDerivedFrom(next.classID, Component::kClassID))
            return refusal + (i ? "it requires a '" + NameOf(next) + "'. Add one of its kinds first."
                                : "there is no such component.");
        if (const Component* rival = FindRival(gameObject, next))
            return refusal + "it conflicts with the existing '" + rival->GetClassName() + "'.";
        for (ComponentType required : RequiredBy(next))
            if (!gameObject.FindComponentOfClassOrScript(required) &&
                std::find(toAdd.begin(), toAdd.end(), required) == toAdd.end())
                toAdd.push_back(required);
    }
    std::reverse(toAdd.begin(), toAdd.end());
    return "";
}

std::string FindDependent(const Component& component) {
    const GameObject* gameObject = component.GetGameObject();
    if (!gameObject) return "";
    const std::string refusal =
        std::string("Can't remove ") + component.GetClassName() + " from '" + component.GetName() + "' because ";
    if (gameObject->GetTransform() == &component)
        return refusal + "every game object has a Transform. Destroy the game object instead.";
    auto satisfies = [](const Component& candidate, ComponentType required) {
        return required.script ? IScripting::installed->IsScriptOfType(candidate, *required.script)
                               : ClassRegistry::IsDerivedFrom(candidate.GetClassID(), required.classID);
    };
    for (auto& dependent : gameObject->GetComponents()) {
        ComponentType type{dependent.classID};
        if (IScripting::installed) type.script = IScripting::installed->GetScriptType(*dependent.component);
        if (dependent.component == &component) continue;
        for (ComponentType required : RequiredBy(type)) {
            if (!satisfies(component, required)) continue;
            auto others = gameObject->GetComponents();
            if (std::none_of(others.begin(), others.end(), [&](auto& other) {
                    return other.component != &component && satisfies(*other.component, required);
                }))
                return refusal + NameOf(type) + " depends on it.";
        }
    }
    return "";
}
} // namespace ComponentRules
