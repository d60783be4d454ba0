#pragma once
#include "Runtime/Objects/Component.h"
#include "Runtime/Objects/GameObject.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/Transform.h"

// How scripts find components, for the natives of game objects and of components. Main thread only.

/// The first component that is of the type, or null. Throws ArgumentException if the type is null.
UlmarEngine::Ref<UlmarEngine::Component> FindComponentOfType(const GameObject& gameObject, const Script::Type* type);

/// Adds all components of the type to the caller's list: those of the game object alone, with those of its descendants
/// (recursive), or with those of its ancestors (recursive and reverse).
void FindComponentsOfType(const UlmarEngine::GameObject* self, const Script::Type* type, bool recursive,
                          bool includeInactive, bool reverse, void* list,
                          void (*add)(void* list, const Script::AnyRef& component));

// For getters such as get_renderer: the first component of an engine class, or null.
inline Script::AnyRef FindDerived(const GameObject& gameObject, ClassID id) {
    return Wrap<UlmarEngine::Component>(gameObject.FindComponentDerivedFrom(id));
}
inline Script::AnyRef FindExact(const GameObject& gameObject, ClassID id) {
    return Wrap<UlmarEngine::Component>(gameObject.FindComponentOfExactClass(id));
}

/// The transform is always the first component. Scripts ask for it so often that this avoids a call of GetTransform.
inline UlmarEngine::Ref<UlmarEngine::Transform> TransformOf(const GameObject& gameObject) {
    const auto components = gameObject.GetComponents();
    return Wrap<UlmarEngine::Transform>(components.empty() ? nullptr : components[0].component.Get());
}
