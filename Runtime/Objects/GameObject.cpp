#include "Runtime/Objects/GameObject.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/LoadedObjectQueue.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>

template <class Kind> void GameObject::Entry::Transfer(Kind& transfer) {
    transfer.Transfer(classID, "first");
    transfer.Transfer(component, "second");
}
template <class Kind> void GameObject::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(4);
    if (!(transfer.flags & kWithoutGameObjectLinks)) transfer.Transfer(m_Component, "m_Component", kStrongReference);
    transfer.Transfer(m_Name, "m_Name");
    transfer.Transfer(m_IsActive, "m_IsActive");
    transfer.Align();
}
IMPLEMENT_TRANSFER(GameObject)

GameObject* GameObject::Create(const char* name) {
    GameObject* gameObject = CreateObjectAsleep<GameObject>();
    gameObject->m_Name = name;
    gameObject->m_ActiveCache = 1;
    Transform* transform = CreateObjectAsleep<Transform>();
    ObjectAccess::LinkComponent(*gameObject, *transform);
    transform->AwakeAfterLoad(kAwakeCreated);
    gameObject->AwakeAfterLoad(kAwakeCreated);
    return gameObject;
}

Transform* GameObject::GetTransform() const {
    return m_Component.empty() ? nullptr : static_cast<Transform*>(m_Component[0].component.Get());
}

Component* GameObject::FindComponent(ClassID id) const {
    for (const Entry& entry : m_Component)
        if (ClassRegistry::IsDerivedFrom(entry.classID, id)) return entry.component;
    return nullptr;
}

Component* GameObject::AddComponent(ClassID id) {
    if (IsDestroyed() || !ClassRegistry::IsDerivedFrom(id, Component::kClassID)) return nullptr;
    auto* component = static_cast<Component*>(CreateObjectAsleep(id));
    if (!component) return nullptr;
    if (auto* transform = DynamicCast<Transform>(component))
        ObjectAccess::ReplaceTransform(*this, *transform);
    else
        ObjectAccess::LinkComponent(*this, *component);
    component->AwakeAfterLoad(IsActiveInHierarchy() ? kAwakeActivated : kAwakeCreated);
    return component->IsDestroyed() ? nullptr : component;
}

void GameObject::SendMessage(const MessageCall& call) {
    Component* few[16];
    TempVector<Component*> many; // receivers may add and remove components: deliver to those of this moment
    size_t count = 0;
    for (const Entry& entry : m_Component) {
        if (!MessageTable::Find(call.message, entry.classID)) continue;
        if (count < 16)
            few[count++] = entry.component;
        else
            many.push_back(entry.component);
    }
    auto deliver = [&](Component* component) {
        MessageHandler handler = MessageTable::Find(call.message, component->GetClassID());
        if (handler && !component->IsDestroyed()) handler(component, call);
    };
    for (size_t i = 0; i < count; ++i) deliver(few[i]);
    for (Component* component : many) deliver(component);
}

bool GameObject::HasMessageReceiver(const MessageDefinition& message) const {
    return std::any_of(m_Component.begin(), m_Component.end(),
                       [&](const Entry& e) { return MessageTable::Find(message, e.classID); });
}

void GameObject::ComponentsChanged() {
    unsigned mask = HasMessageReceiver(kOnTransformChanged) * kHandlesTransformChanged;
    for (const Entry& entry : m_Component) mask |= entry.component->GetWantedMessagesMask();
    for (const Entry& entry : m_Component) entry.component->SetGameObjectMessagesMask(mask);
}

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
    for (; !path.empty(); path.pop_back()) path.back()->m_ActiveCache = active = active && path.back()->m_IsActive;
    return active;
}

void GameObject::SetActive(bool active) {
    if (m_IsActive == active) return;
    m_IsActive = active;
    Transform* parent = GetTransform()->GetParent();
    ObjectAccess::Activate(*this, !parent || parent->IsActive());
}

/// The whole hierarchy changes its state first; then everyone is told, unless someone told before changed it again.
void ObjectAccess::Activate(GameObject& root, bool parentIsActive) {
    TempVector<std::pair<Transform*, bool>> open{{root.GetTransform(), parentIsActive}};
    std::vector<GameObject*> changed;
    while (!open.empty()) {
        auto [transform, active] = open.back();
        open.pop_back();
        GameObject* g = transform->GetGameObject();
        active = active && g->m_IsActive;
        if (active == g->IsActiveInHierarchy()) continue;
        g->m_ActiveCache = active;
        changed.push_back(g);
        for (size_t i = transform->GetChildCount(); i--;) open.push_back({transform->GetChild(i), active});
    }
    LoadedObjectQueue queue;
    for (GameObject* g : changed)
        for (Component* component : ComponentsOf(*g)) {
            if (g->m_ActiveCache)
                queue.Add(component);
            else if (!component->IsDestroyed() && !component->IsActive())
                component->Deactivate(DeactivateMode::Inactive);
        }
    queue.AwakeAll(kAwakeActivated); // components look at IsActive themselves
}

void GameObject::AwakeAfterLoad(AwakeMode) { ComponentsChanged(); }

void ObjectAccess::RepairLinks(std::span<Object* const> objects) {
    auto marked = [](Object* object) { return bool(object->m_IsMarked); };
    std::vector<Transform*> transforms;
    std::vector<Object*> lost;
    for (Object* object : objects) {
        auto* g = DynamicCast<GameObject>(object);
        if (!g) continue;
        int transformCount = 0;
        std::erase_if(g->m_Component, [&](GameObject::Entry& entry) {
            Component* component = entry.component;
            if (!component || component->GetClassID() != entry.classID || component->GetGameObject() != g ||
                marked(component))
                return true;
            if (ClassRegistry::IsDerivedFrom(entry.classID, Transform::kClassID) && ++transformCount > 1) return true;
            component->m_IsMarked = 1;
            return false;
        });
        auto isTransform = [](auto& entry) { return ClassRegistry::IsDerivedFrom(entry.classID, Transform::kClassID); };
        if (transformCount) {
            if (!isTransform(g->m_Component[0]))
                std::rotate(g->m_Component.begin(),
                            std::find_if(g->m_Component.begin(), g->m_Component.end(), isTransform),
                            g->m_Component.end());
        } else {
            ReportError("The game object '%s' has no Transform", g->GetName());
            auto* transform = CreateObjectAsleep<Transform>();
            transform->m_GameObject = g;
            transform->m_IsMarked = 1;
            g->m_Component.insert(g->m_Component.begin(), {Transform::kClassID, transform});
        }
        transforms.push_back(g->GetTransform());
    }
    for (Object* object : objects)
        if (auto* component = DynamicCast<Component>(object); component && !marked(component))
            lost.push_back(component);
    // The mark now changes its meaning: set = no parent lists it yet.
    for (Transform* t : transforms)
        std::erase_if(t->m_Children, [&](auto& child) {
            if (!child || !marked(child) || child->m_Father != t) return true;
            child->m_IsMarked = 0;
            return false;
        });
    std::vector<Transform*> open;
    for (Transform* t : transforms)
        if (marked(t)) {
            t->m_Father = nullptr;
            open.push_back(t);
        } // a root
    auto unmarkHierarchy = [&] {
        for (; !open.empty();) {
            Transform* t = open.back();
            open.pop_back();
            t->m_IsWorldValid = true; // reached
            for (auto& child : t->m_Children) open.push_back(child);
        }
    };
    unmarkHierarchy();
    for (Transform* t : transforms)
        if (!t->m_IsWorldValid) {
            LeaveParent(*t);
            open.push_back(t);
            unmarkHierarchy();
        } // cuts a ring
    for (Transform* t : transforms) t->m_IsWorldValid = false;
    for (Transform* t : transforms) t->m_IsMarked = 0;
    for (Object* object : objects) object->m_IsMarked = 0;
    for (Object* object : lost) {
        static_cast<Component*>(object)->m_GameObject = nullptr;
        Kill(*object);
    }
    if (!lost.empty()) ReportError("%zu components belong to no game object", lost.size());
}

std::vector<GameObject*> ObjectAccess::HierarchyOf(GameObject& root) {
    std::vector<GameObject*> all{&root};
    for (size_t i = 0; i < all.size(); ++i)
        if (Transform* transform = all[i]->GetTransform())
            for (size_t c = 0; c < transform->GetChildCount(); ++c)
                all.push_back(transform->GetChild(c)->GetGameObject());
    return all;
}

std::vector<Component*> ObjectAccess::ComponentsOf(GameObject& gameObject) {
    std::vector<Component*> components;
    for (auto& entry : gameObject.m_Component) components.push_back(entry.component);
    return components;
}

void ObjectAccess::LinkComponent(GameObject& gameObject, Component& component) {
    component.m_GameObject = &gameObject;
    gameObject.m_Component.push_back({component.GetClassID(), &component});
    gameObject.ComponentsChanged();
}

void ObjectAccess::UnlinkComponent(Component& component) {
    GameObject* gameObject = component.m_GameObject;
    if (!gameObject) return;
    std::erase_if(gameObject->m_Component, [&](auto& entry) { return entry.component.Get() == &component; });
    gameObject->ComponentsChanged();
}

void ObjectAccess::DestroyHierarchy(GameObject& root) {
    std::vector<GameObject*> all = HierarchyOf(root);
    std::vector<Component*> active;
    for (GameObject* g : all) {
        if (g->IsActiveInHierarchy())
            for (Component* component : ComponentsOf(*g)) active.push_back(component);
        g->m_ActiveCache = 0;
    }
    for (Component* component : active)
        if (!component->IsDestroyed()) component->Deactivate(DeactivateMode::GameObjectDestroyed);
    if (root.IsDestroyed()) return; // a receiver was faster
    if (root.GetTransform()) LeaveParent(*root.GetTransform());
    for (GameObject* g : all) {
        for (Component* component : ComponentsOf(*g)) Kill(*component);
        Kill(*g);
    }
}
