#include "Runtime/Bindings/Core/ComponentSearch.h"
#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Bindings/Core/IsAssignable.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/ScriptBehaviour.h"

namespace Api = UlmarEngine;
using Script::Type;

namespace {
/// Decides which components match a type that a script searches for.
class ComponentMatch {
public:
    explicit ComponentMatch(const Type& type) : m_Type(type), m_ClassID(FindEngineClassIDOfScriptClass(type)) {}
    bool operator()(const GameObject::ComponentEntry& entry) const {
        if (m_ClassID == ScriptBehaviour::kClassID || m_ClassID < 0) { // a script class, or an interface
            if (entry.classID != ScriptBehaviour::kClassID) return m_Type.isInterface && Implements(entry.classID);
            const Type* script = static_cast<ScriptBehaviour*>(entry.component.Get())->GetScriptClass();
            return script && IsAssignable(m_Type, *script);
        }
        if (m_ClassID == Camera::kClassID || m_ClassID == Animation::kClassID) return entry.classID == m_ClassID;
        return ClassRegistry::IsDerivedFrom(entry.classID, m_ClassID);
    }

private:
    bool Implements(ClassID engineClass) const {
        const Type* type = GetScriptClassOfEngineClass(engineClass);
        return type && IsAssignable(m_Type, *type);
    }

    const Type& m_Type;
    const ClassID m_ClassID;
};

const Type& CheckNotNull(const Type* type) {
    if (!type) throw Api::ArgumentException("Type cannot be null.");
    return *type;
}
} // namespace

Api::Ref<Api::Component> FindComponentOfType(const GameObject& gameObject, const Type* type) {
    const ComponentMatch matches(CheckNotNull(type));
    for (auto& entry : gameObject.GetComponents())
        if (matches(entry)) return Wrap<Api::Component>(entry.component);
    return nullptr;
}

void FindComponentsOfType(const Api::GameObject* self, const Type* type, bool recursive, bool includeInactive,
                          bool reverse, void* list, void (*add)(void* list, const Script::AnyRef& component)) {
    const ComponentMatch matches(CheckNotNull(type));
    auto addMatches = [&](GameObject& gameObject) {
        if (!includeInactive && !gameObject.IsActiveInHierarchy()) return;
        for (auto& entry : gameObject.GetComponents())
            if (matches(entry))
                if (auto* half = GetManagedWrapperForObject(entry.component)) add(list, half);
    };
    auto& start = Unwrap<GameObject>(self);
    if (!recursive) return addMatches(start);
    if (reverse) {
        for (Transform* level = start.GetTransform(); level; level = level->GetParent())
            addMatches(*level->GetGameObject());
        return;
    }
    TempVector<Transform*> open{start.GetTransform()}; // a stack, for a depth-first walk
    while (!open.empty()) {
        Transform* transform = open.back();
        open.pop_back();
        addMatches(*transform->GetGameObject());
        for (size_t i = transform->GetChildCount(); i > 0; --i) open.push_back(transform->GetChild(i - 1));
    }
}
