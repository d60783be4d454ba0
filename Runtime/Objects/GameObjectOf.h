#pragma once
#include "Runtime/Objects/Transform.h"

/// The game object itself, or that of a component. Null for an asset, and for null.
inline GameObject* GameObjectOf(Object* object) {
    auto* component = DynamicCast<Component>(object);
    return component ? component->GetGameObject() : DynamicCast<GameObject>(object);
}

/// The game object at the top of the hierarchy that the object is in. Null for an asset, and for null.
inline GameObject* RootGameObjectOf(Object* object) {
    GameObject* gameObject = GameObjectOf(object);
    if (!gameObject) return nullptr;
    Transform* top = gameObject->GetTransform();
    while (top->GetParent()) top = top->GetParent();
    return top->GetGameObject();
}
