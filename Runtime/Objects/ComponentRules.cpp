#include "Runtime/Objects/ComponentRules.h"
#include "Runtime/Objects/Transform.h"
#include <algorithm>

namespace {
struct Requirement {
    ClassID component, required;
};
std::vector<Requirement> s_Required;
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

ComponentType TypeOf(const Component& component) {
    return {component.GetClassID(), IScripting::installed ? IScripting::installed->GetScriptType(component) : nullptr};
}

/// The existing component that rules out a new one of this type, or null.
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
    const Script::Type* onlyOne = type.script && IScripting::installed
                                      ? IScripting::installed->GetTypeDisallowingMultiple(*type.script)
                                      : nullptr;
    return onlyOne ? gameObject.FindComponentOfClassOrScript({type.classID, onlyOne}) : nullptr;
}
} // namespace

namespace ComponentRules {
void Require(ClassID component, ClassID required) { s_Required.push_back({component, required}); }
void AllowOnlyOne(ClassID component) { s_OnlyOne.push_back(component); }
void Clear() { s_Required.clear(), s_OnlyOne.clear(); }

std::string FindObjection(const GameObject& gameObject, ComponentType type, std::vector<ComponentType>& toAdd) {
    auto refuse = [&](const std::string& reason) {
        return "Can't add component '" + NameOf(type) + "' to '" + gameObject.GetName() + "' because " + reason;
    };
    if (gameObject.IsDestroyed() || gameObject.IsBeingDestroyed()) return refuse("the game object is being destroyed.");
    toAdd = {type};
    for (size_t i = 0; i < toAdd.size(); ++i) {
        const ComponentType next = toAdd[i];
        const ClassInfo* info = ClassRegistry::FindClassInfo(next.classID);
        if (!info || !info->construct || !ClassRegistry::IsDerivedFrom(next.classID, Component::kClassID))
            return refuse(i ? "it requires a '" + NameOf(next) + "'. Add one of its kinds first."
                            : "there is no such component.");
        if (const Component* rival = FindRival(gameObject, next))
            return refuse("'" + NameOf(next) + "' conflicts with the existing '" + NameOf(TypeOf(*rival)) + "'.");
        for (ComponentType required : RequiredBy(next))
            if (!gameObject.FindComponentOfClassOrScript(required) &&
                std::find(toAdd.begin(), toAdd.end(), required) == toAdd.end())
                toAdd.push_back(required);
    }
    std::reverse(toAdd.begin(), toAdd.end());
    return "";
}

std::string FindDependent(const Component& component) {
    const GameObject& gameObject = *component.GetGameObject();
    auto refuse = [&](const std::string& reason) {
        return "Can't remove '" + NameOf(TypeOf(component)) + "' from '" + gameObject.GetName() + "' because " + reason;
    };
    if (gameObject.GetTransform() == &component)
        return refuse("every game object has a Transform. Destroy the game object instead.");
    for (const auto& dependent : gameObject.GetComponents()) {
        if (dependent.component == &component) continue;
        const ComponentType type = TypeOf(*dependent.component);
        for (ComponentType required : RequiredBy(type)) {
            auto satisfies = [&](const auto& entry) { return entry.component->IsOfType(required); };
            auto all = gameObject.GetComponents();
            if (component.IsOfType(required) && std::count_if(all.begin(), all.end(), satisfies) == 1)
                return refuse("'" + NameOf(type) + "' depends on it.");
        }
    }
    return "";
}
} // namespace ComponentRules
