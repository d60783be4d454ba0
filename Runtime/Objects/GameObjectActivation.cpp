#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/LoadedObjectQueue.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"

bool GameObject::UpdateActiveInHierarchy() const {
    TempVector<const GameObject*> path; // climbs to the first that knows, without recursion: hierarchies may be deep
    bool active = true;
    for (const GameObject* g = this; g;) {
        if (g->m_ActiveCache >= 0) {
            active = g->m_ActiveCache;
            break;
        }
        path.push_back(g);
        Transform* parent = g->GetTransform() ? g->GetTransform()->GetParent() : nullptr;
        g = parent ? parent->GetGameObject() : nullptr;
    }
    for (; !path.empty(); path.pop_back())
        path.back()->m_ActiveCache = active = active && path.back()->m_IsActive && !path.back()->IsPersistent();
    return active;
}

void GameObject::SetActive(bool active) {
    if (m_IsActive == active) return;
    m_IsActive = active;
    const Transform* parent = GetTransform()->GetParent();
    ObjectAccess::Activate(*this, !parent || parent->IsActive());
}

/// The whole hierarchy changes its state first; then everyone is told, unless someone told before changed it again.
void ObjectAccess::Activate(GameObject& root, bool parentIsActive) {
    TempVector<std::pair<Transform*, bool>> open{{root.GetTransform(), parentIsActive}};
    TempVector<GameObject*> changed;
    TempVector<Component*> toldOff;
    LoadedObjectQueue toWake;
    while (!open.empty()) {
        auto [transform, active] = open.back();
        open.pop_back();
        GameObject* g = transform->GetGameObject();
        active = active && g->m_IsActive && !g->IsPersistent();
        if (active == g->IsActiveInHierarchy()) continue;
        g->m_ActiveCache = active;
        g->m_IsChangingActivity = true;
        ActiveGameObjects::Update(*g);
        changed.push_back(g);
        for (auto& entry : g->m_Component) {
            if (active)
                toWake.Add(entry.component);
            else
                toldOff.push_back(entry.component);
        }
        for (size_t i = transform->GetChildCount(); i--;) open.push_back({transform->GetChild(i), active});
    }
    for (Component* component : toldOff)
        if (!component->IsDestroyed() && !component->IsActive()) component->Deactivate(DeactivateMode::Inactive);
    toWake.AwakeAll(kAwakeActivated); // components look at IsActive themselves
    for (GameObject* g : changed) g->m_IsChangingActivity = false;
}

void ObjectAccess::DestroyHierarchy(GameObject& root) {
    if (root.m_IsBeingDestroyed) return;
    const TempVector<GameObject*> all = HierarchyOf(root);
    TempVector<Component*> active, components;
    for (GameObject* g : all) {
        for (auto& entry : g->m_Component) {
            components.push_back(entry.component);
            if (g->IsActiveInHierarchy()) active.push_back(entry.component);
        }
        g->m_IsBeingDestroyed = true;
    }
    for (GameObject* g : all) {
        g->m_ActiveCache = 0;
        ActiveGameObjects::Update(*g);
    }
    for (Component* component : active) component->Deactivate(DeactivateMode::GameObjectDestroyed);
    for (Component* component : components) component->WillBeDestroyed();
    if (root.GetTransform()) LeaveParent(*root.GetTransform());
    for (Component* component : components) DeleteSingleObject(component);
    for (GameObject* g : all) DeleteSingleObject(g);
}
