#include "Runtime/Core/Report.h"
#include "Runtime/Objects/KnownClasses.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include <algorithm>
#include <utility>

TempVector<GameObject*> ObjectAccess::HierarchyOf(GameObject& root) {
    TempVector<GameObject*> all{&root};
    for (size_t i = 0; i < all.size(); ++i)
        if (Transform* transform = all[i]->GetTransform())
            for (size_t c = 0; c < transform->GetChildCount(); ++c)
                all.push_back(transform->GetChild(c)->GetGameObject());
    return all;
}

TempVector<Object*> ObjectAccess::ObjectsOf(GameObject& root) {
    TempVector<Object*> all;
    for (GameObject* g : HierarchyOf(root)) {
        all.push_back(g);
        for (auto& entry : g->m_Component) all.push_back(entry.component);
    }
    return all;
}

static bool IsTransform(const GameObject::ComponentEntry& entry) {
    return ClassRegistry::IsDerivedFrom(entry.classID, Transform::kClassID);
}

void ObjectAccess::LinkComponent(GameObject& gameObject, Component& component) {
    component.m_GameObject = &gameObject;
    gameObject.m_Component.push_back({component.GetClassID(), &component});
    if (IsTransform(gameObject.m_Component.back())) EnsureSingleTransformFirst(gameObject);
    gameObject.UpdateMessagesMask();
}

void ObjectAccess::UnlinkComponent(Component& component) {
    GameObject* gameObject = component.m_GameObject;
    if (!gameObject) return;
    std::erase_if(gameObject->m_Component, [&](auto& entry) { return entry.component.Get() == &component; });
    gameObject->UpdateMessagesMask();
}

void ObjectAccess::LeaveParent(Transform& transform) {
    Transform* father = std::exchange(transform.m_Father, nullptr);
    if (!father) return;
    auto& siblings = father->m_Children;
    const size_t count = siblings.size();
    for (size_t i = 0; i < count; ++i) // from both ends, where most removals happen
        for (size_t place : {i, count - 1 - i})
            if (siblings[place] == &transform) return siblings.erase(place);
}

/// Leaves exactly one transform, as the first component. Of several, one of a derived class stays and takes over the
/// children and parents of the others.
void ObjectAccess::EnsureSingleTransformFirst(GameObject& gameObject) {
    auto& components = gameObject.m_Component;
    auto first = std::stable_partition(components.begin(), components.end(), IsTransform);
    const size_t count = size_t(first - components.begin());
    if (count == 0) {
        auto* transform = CreateObjectAsleep<Transform>();
        transform->m_GameObject = &gameObject;
        components.insert(components.begin(), {Transform::kClassID, transform});
    } else if (count > 1) {
        std::stable_partition(components.begin(), first, [](auto& e) { return e.classID != Transform::kClassID; });
        TempVector<Transform*> others;
        for (size_t i = 1; i < count; ++i) others.push_back(static_cast<Transform*>(components[i].component.Get()));
        components.erase(components.begin() + 1, components.begin() + ptrdiff_t(count));
        for (Transform* other : others) {
            gameObject.GetTransform()->TakePlaceOf(*other);
            DeleteSingleObject(other);
        }
    }
}

/// Leaves those components in the list that belong there, and marks them.
void ObjectAccess::DropForeignComponents(GameObject& gameObject) {
    std::erase_if(gameObject.m_Component, [&](const GameObject::ComponentEntry& entry) {
        Component* component = entry.component;
        const bool isOwn =
            component && component->GetClassID() == entry.classID && component->GetGameObject() == &gameObject;
        if (!isOwn || component->IsMarked()) return true; // marked: listed twice
        component->SetMarked(true);
        return false;
    });
}

/// Lists the unmarked components at the game object that they name. Returns those that have none of the marked ones.
TempVector<Component*> ObjectAccess::ListMissingComponents(std::span<Object* const> objects) {
    TempVector<Component*> lost;
    for (Object* object : objects) {
        auto* component = DynamicCast<Component>(object);
        if (!component || component->IsMarked()) continue;
        GameObject* owner = component->m_GameObject;
        if (owner && owner->IsMarked())
            owner->m_Component.push_back({component->GetClassID(), component});
        else if (owner || component->GetClassID() != KnownClasses::kScriptBehaviour) // as an asset it has none
            lost.push_back(component);
    }
    return lost;
}

/// Leaves each transform in the list of its parent, once, and in no other. Roots are marked afterwards.
void ObjectAccess::DropForeignChildren(std::span<Transform* const> transforms) {
    for (Transform* transform : transforms) transform->SetMarked(true); // not listed by its parent so far
    for (Transform* transform : transforms)
        transform->m_Children.erase_if([&](auto& child) {
            if (!child || !child->IsMarked() || child->m_Father != transform) return true;
            child->SetMarked(false);
            return false;
        });
}

/// Takes the roots marked, and ends with all transforms unmarked.
void ObjectAccess::CutCycles(std::span<Transform* const> transforms) {
    TempVector<Transform*> open;
    for (Transform* transform : transforms)
        if (transform->IsMarked()) {
            transform->m_Father = nullptr;
            open.push_back(transform);
        }
    auto markReachable = [&] {
        while (!open.empty()) {
            Transform* transform = open.back();
            open.pop_back();
            transform->SetMarked(true);
            for (auto& child : transform->m_Children) open.push_back(child);
        }
    };
    markReachable();
    for (Transform* transform : transforms)
        if (!transform->IsMarked()) { // part of a cycle
            LeaveParent(*transform);
            open.push_back(transform);
            markReachable();
        }
    for (Transform* transform : transforms) transform->SetMarked(false);
}

size_t ObjectAccess::RepairLinks(std::span<Object* const> objects) {
    TempVector<GameObject*> gameObjects;
    for (Object* object : objects)
        if (auto* gameObject = DynamicCast<GameObject>(object)) gameObjects.push_back(gameObject);

    for (GameObject* gameObject : gameObjects) {
        gameObject->SetMarked(true); // those outside this set are complete already
        DropForeignComponents(*gameObject);
    }
    const TempVector<Component*> lost = ListMissingComponents(objects);
    for (Object* object : objects) object->SetMarked(false);

    TempVector<Transform*> transforms;
    for (GameObject* gameObject : gameObjects) {
        const auto& components = gameObject->m_Component;
        if (components.empty() || !IsTransform(components[0]) || std::ranges::count_if(components, IsTransform) != 1)
            EnsureSingleTransformFirst(*gameObject);
        transforms.push_back(gameObject->GetTransform());
    }
    DropForeignChildren(transforms);
    CutCycles(transforms);

    for (Component* component : lost) DeleteSingleObject(component);
    return lost.size();
}
