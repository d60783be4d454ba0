#include "Runtime/Objects/ComponentEnding.h"
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/Loading/LoadedObjectQueue.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/ObjectModelSteps.h"
#include "Runtime/Objects/Transform.h"
#include <utility>

static bool s_AllSleep;
void SetAllAsleep(bool asleep) { s_AllSleep = asleep; }

bool GameObject::UpdateActiveInHierarchy() const {
    TempVector<const GameObject*> path; // no recursion: hierarchies may be deep
    bool active = !s_AllSleep;
    for (const GameObject* g = this; g;) {
        if (g->m_ActiveCache >= 0) {
            active = g->m_ActiveCache;
            break;
        }
        path.push_back(g);
        Transform* parent = g->GetTransform() ? g->GetTransform()->GetParent() : nullptr;
        g = parent ? parent->GetGameObject() : nullptr;
    }
    for (; !path.empty(); path.pop_back()) {
        const GameObject& g = *path.back();
        active = active && g.m_IsActive && !g.IsPersistent();
        g.m_ActiveCache = active;
    }
    return active;
}

void GameObject::SetActive(bool active) {
    if (m_IsActive == active) return;
    m_IsActive = active;
    ObjectAccess::UpdateActivity(*this);
}

/// Changes the state of the whole hierarchy first, then tells its components, except those that an earlier receiver has
/// switched back.
void ObjectAccess::UpdateActivity(GameObject& root) {
    const Transform* parent = root.GetTransform()->GetParent();
    const bool parentIsActive = parent ? parent->IsActive() : !s_AllSleep;
    TempVector<std::pair<Transform*, bool>> open{{root.GetTransform(), parentIsActive}};
    TempVector<GameObject*> changed;
    TempVector<Component*> toldOff;
    LoadedObjectQueue toWake;
    while (!open.empty()) {
        auto [transform, active] = open.back();
        open.pop_back();
        GameObject* g = transform->GetGameObject();
        active = active && g->m_IsActive && !g->IsPersistent();
        if (active == g->IsActiveInHierarchy() || g->m_IsBeingDestroyed) continue;
        g->m_ActiveCache = active;
        ActiveGameObjects::Update(*g);
        if (!std::exchange(g->m_IsChangingActivity, true)) changed.push_back(g); // else an outer call clears it
        for (auto& entry : g->m_Component) {
            if (!active)
                toldOff.push_back(entry.component);
            else if (!ComponentEnding::IsUnderWay(*entry.component))
                toWake.Add(entry.component);
        }
        for (size_t i = transform->GetChildCount(); i--;) open.push_back({transform->GetChild(i), active});
    }
    for (Component* component : toldOff)
        if (!component->IsDestroyed() && !component->IsActive()) component->Deactivate(DeactivateMode::Inactive);
    toWake.AwakeAll(kAwakeActivated); // AwakeAfterLoad itself checks IsActive
    for (GameObject* g : changed) g->m_IsChangingActivity = false;
}

/// Scripts run meanwhile. If one destroys an ancestor, that inner call also destroys this hierarchy.
void ObjectAccess::DestroyHierarchy(GameObject& root) {
    if (root.m_IsBeingDestroyed) return;
    const TempVector<GameObject*> all = HierarchyOf(root);
    TempVector<Component*> active, components;
    for (GameObject* g : all) {
        // While a game object is being deactivated, some of its components haven't been told yet.
        const bool mayHaveActive = g->IsActiveInHierarchy() || g->m_IsChangingActivity;
        for (auto& entry : g->m_Component) {
            components.push_back(entry.component);
            if (mayHaveActive) active.push_back(entry.component);
        }
        g->m_IsBeingDestroyed = true;
        g->m_IsChangingActivity = mayHaveActive;
    }
    for (GameObject* g : all) {
        g->m_ActiveCache = 0;
        ActiveGameObjects::Update(*g);
    }
    for (Component* component : active)
        if (!component->IsDestroyed()) component->Deactivate(DeactivateMode::GameObjectDestroyed);
    for (GameObject* g : all) g->m_IsChangingActivity = false;
    for (Component* component : components)
        if (!component->IsDestroyed()) component->WillBeDestroyed();
    if (root.IsDestroyed()) return;
    if (root.GetTransform()) LeaveParent(*root.GetTransform());
    for (Component* component : components) DeleteSingleObject(component);
    for (GameObject* g : all) DeleteSingleObject(g);
}
