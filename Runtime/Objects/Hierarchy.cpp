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

size_t ObjectAccess::RepairLinks(std::span<Object* const> objects) {
    TempVector<Transform*> transforms;
    TempVector<Component*> lost;
    for (Object* object : objects) { // marks the components that their game object lists
        auto* g = DynamicCast<GameObject>(object);
        if (!g) continue;
        g->SetMarked(true); // game objects outside this set are complete already
        std::erase_if(g->m_Component, [&](GameObject::ComponentEntry& entry) {
            Component* component = entry.component;
            if (!component || component->GetClassID() != entry.classID || component->GetGameObject() != g ||
                component->IsMarked())
                return true;
            component->SetMarked(true);
            return false;
        });
    }
    for (Object* object : objects) {
        auto* component = DynamicCast<Component>(object);
        if (!component || component->IsMarked()) continue;
        GameObject* g = component->m_GameObject;
        if (g && g->IsMarked())
            g->m_Component.push_back({component->GetClassID(), component});
        else if (g || component->GetClassID() != KnownClasses::kScriptBehaviour) // as an asset it has no game object
            lost.push_back(component);
    }
    for (Object* object : objects) {
        object->SetMarked(false);
        auto* g = DynamicCast<GameObject>(object);
        if (!g) continue;
        if (g->m_Component.empty() || !IsTransform(g->m_Component[0]) ||
            std::count_if(g->m_Component.begin(), g->m_Component.end(), IsTransform) != 1)
            EnsureSingleTransformFirst(*g);
        transforms.push_back(g->GetTransform());
    }

    for (Transform* t : transforms) t->SetMarked(true); // a marked one is listed by no parent so far
    for (Transform* t : transforms)
        t->m_Children.erase_if([&](auto& child) {
            if (!child || !child->IsMarked() || child->m_Father != t) return true;
            child->SetMarked(false);
            return false;
        });
    TempVector<Transform*> open;
    for (Transform* t : transforms)
        if (t->IsMarked()) { // a root
            t->m_Father = nullptr;
            open.push_back(t);
        }
    auto reachAll = [&] { // from here on, marked means reachable from a root
        while (!open.empty()) {
            Transform* t = open.back();
            open.pop_back();
            t->SetMarked(true);
            for (auto& child : t->m_Children) open.push_back(child);
        }
    };
    reachAll();
    for (Transform* t : transforms)
        if (!t->IsMarked()) { // part of a cycle, which is cut here
            LeaveParent(*t);
            open.push_back(t);
            reachAll();
        }
    for (Transform* t : transforms) t->SetMarked(false);

    for (Component* component : lost) DeleteSingleObject(component);
    return lost.size();
}
