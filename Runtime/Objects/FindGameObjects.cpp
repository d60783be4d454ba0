#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/Transform.h"
#include <utility>

void ActiveGameObjects::Remove(GameObject& g) {
    const bool tagged = g.m_IsListedAsTagged;
    (g.m_PreviousActive ? g.m_PreviousActive->m_NextActive : s_First[tagged]) = g.m_NextActive;
    (g.m_NextActive ? g.m_NextActive->m_PreviousActive : s_Last[tagged]) = g.m_PreviousActive;
    g.m_PreviousActive = g.m_NextActive = nullptr;
    g.m_IsListedAsActive = false;
}

void ActiveGameObjects::Update(GameObject& g) {
    const bool active = g.IsActiveInHierarchy(), tagged = g.m_Tag != 0;
    if (g.m_IsListedAsActive && active && g.m_IsListedAsTagged == tagged) return;
    if (g.m_IsListedAsActive) Remove(g);
    if (!active) return;
    g.m_PreviousActive = std::exchange(s_Last[tagged], &g);
    (g.m_PreviousActive ? g.m_PreviousActive->m_NextActive : s_First[tagged]) = &g;
    g.m_IsListedAsActive = true, g.m_IsListedAsTagged = tagged;
}

TempVector<GameObject*> FindGameObjectsWithTag(int tag) {
    TempVector<GameObject*> found;
    for (GameObject* g = ActiveGameObjects::GetFirst(tag != 0); g; g = ActiveGameObjects::GetNext(*g))
        if (g->GetTag() == tag) found.push_back(g);
    return found;
}

Transform* GameObjectFindByPath(std::string_view path) {
    const bool onlyRoots = path.starts_with('/');
    if (onlyRoots) path.remove_prefix(1);
    if (path.empty()) return nullptr;
    for (bool tagged : {true, false})
        for (GameObject* g = ActiveGameObjects::GetFirst(tagged); g; g = ActiveGameObjects::GetNext(*g)) {
            // A name may itself contain "/".
            const std::string_view name = g->GetSharedName().View();
            if (name.empty() || !path.starts_with(name)) continue;
            std::string_view rest = path.substr(name.size());
            if (!rest.empty() && !rest.starts_with('/')) continue;
            Transform* transform = g->GetTransform();
            if (!transform || (onlyRoots && transform->GetParent())) continue;
            if (!rest.empty()) transform = transform->FindDescendantByPath(rest.substr(1));
            if (transform && transform->IsActive()) return transform;
        }
    return nullptr;
}
