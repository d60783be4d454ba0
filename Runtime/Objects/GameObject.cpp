#include "Runtime/Objects/GameObject.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/ComponentRules.h"
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/ObjectAccess.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Transfer/Transfer.h"
#include <algorithm>

template <class Kind> void GameObject::ComponentEntry::Transfer(Kind& transfer) {
    transfer.Transfer(classID, "first");
    transfer.Transfer(component, "second");
}

template <class Kind> void GameObject::Transfer(Kind& transfer) {
    Super::Transfer(transfer);
    transfer.SetVersion(4);
    if (!(transfer.flags & kWithoutGameObjectLinks)) transfer.Transfer(m_Component, "m_Component", kStrongReference);
    transfer.TransferProperty(
        "m_Layer", [&] { return uint32_t(m_Layer); }, [&](uint32_t layer) { m_Layer = layer & 31; });
    transfer.Transfer(m_Name, "m_Name");
    transfer.Transfer(m_Tag, "m_Tag");
    transfer.Transfer(m_IsActive, "m_IsActive");
}
IMPLEMENT_TRANSFER(GameObject)

GameObject* GameObject::Create(const char* name) {
    GameObject* gameObject = CreateObjectAsleep<GameObject>();
    gameObject->SetName(name);
    Transform* transform = CreateObjectAsleep<Transform>();
    ObjectAccess::LinkComponent(*gameObject, *transform);
    transform->AwakeAfterLoad(kAwakeCreated);
    gameObject->AwakeAfterLoad(kAwakeCreated);
    return gameObject;
}

GameObject* NewGameObjectWithHideFlags(const char* name, bool activate, unsigned hideFlags,
                                       const std::vector<const char*>& componentClasses) {
    GameObject* gameObject = GameObject::Create(name);
    gameObject->SetActive(false); // so that its components wake together, at the end
    gameObject->SetHideFlags(hideFlags);
    for (const char* componentClass : componentClasses)
        gameObject->AddComponent(ClassRegistry::NameToClassID(componentClass));
    gameObject->SetActive(activate);
    return gameObject;
}

void GameObject::AwakeAfterLoad(AwakeMode mode) {
    Super::AwakeAfterLoad(mode);
    UpdateMessagesMask();
    ActiveGameObjects::Update(*this);
}

void GameObject::ReleaseMainThreadResources() {
    m_ActiveCache = 0;
    ActiveGameObjects::Update(*this); // takes it out of the list
}

void GameObject::SetHideFlags(unsigned flags) {
    Super::SetHideFlags(flags);
    for (const ComponentEntry& entry : m_Component) entry.component->SetHideFlags(flags);
}

void GameObject::SetLayer(int layer) {
    if (layer < 0 || layer >= 32)
        return ReportErrorAbout(GetInstanceID(),
                                "A game object can only be in one layer. The layer needs to be in the range [0...31]");
    m_Layer = uint8_t(layer);
    SendMessage(kOnLayersChanged());
}

void GameObject::SetTag(int tag) {
    m_Tag = uint16_t(tag);
    ActiveGameObjects::Update(*this);
    SendMessage(kOnLayersChanged());
}

Transform* GameObject::GetTransform() const {
    return m_Component.empty() ? nullptr : static_cast<Transform*>(m_Component[0].component.Get());
}

// ---- finding components

Component* GameObject::FindComponentOfExactClass(ClassID id) const {
    for (const ComponentEntry& entry : m_Component)
        if (entry.classID == id) return entry.component;
    return nullptr;
}

Component* GameObject::FindComponentDerivedFrom(ClassID id) const {
    for (const ComponentEntry& entry : m_Component)
        if (ClassRegistry::IsDerivedFrom(entry.classID, id)) return entry.component;
    return nullptr;
}

Component* GameObject::FindComponentOfClassOrScript(ComponentType type) const {
    for (const ComponentEntry& entry : m_Component)
        if (entry.component->IsOfType(type)) return entry.component;
    return nullptr;
}

Component* GameObject::FindComponentInParents(ClassID id) const {
    for (const GameObject* gameObject = this; gameObject;) {
        if (Component* found = gameObject->FindComponentOfExactClass(id)) return found;
        Transform* transform = gameObject->GetTransform();
        Transform* parent = transform ? transform->GetParent() : nullptr;
        gameObject = parent ? parent->GetGameObject() : nullptr;
    }
    return nullptr;
}

template <class F> static void Collect(const GameObject& root, F matches, Vector<Component*>& found) {
    TempVector<const GameObject*> open{&root};
    while (!open.empty()) {
        const GameObject* gameObject = open.back();
        open.pop_back();
        for (auto& entry : gameObject->GetComponents())
            if (matches(*gameObject, entry.classID)) found.push_back(entry.component);
        if (Transform* transform = gameObject->GetTransform())
            for (size_t i = transform->GetChildCount(); i--;) open.push_back(transform->GetChild(i)->GetGameObject());
    }
}
void GameObject::CollectComponentsInHierarchy(bool includeInactive, ClassID id, Vector<Component*>& found) const {
    Collect(
        *this,
        [=](const GameObject& gameObject, ClassID each) {
            return ClassRegistry::IsDerivedFrom(each, id) && (includeInactive || gameObject.IsActiveInHierarchy());
        },
        found);
}
void GameObject::CollectExactComponentsInHierarchy(ClassID id, Vector<Component*>& found) const {
    Collect(
        *this, [=](const GameObject&, ClassID each) { return each == id; }, found);
}

// ---- adding components

static Component* AddOneComponent(GameObject& gameObject, ComponentType type) {
    auto* component = static_cast<Component*>(CreateObjectAsleep(type.classID));
    component->Object::SetHideFlags(gameObject.GetHideFlags());
    if (type.script && IScripting::installed) IScripting::installed->SetScriptType(*component, *type.script);
    ObjectAccess::LinkComponent(gameObject, *component);
    component->ResetFromContext();
    component->AwakeAfterLoad(gameObject.IsActiveInHierarchy() ? kAwakeActivated : kAwakeCreated);
    if (!component->IsDestroyed()) gameObject.SendMessage(kOnDidAddComponent(component));
    return component->IsDestroyed() ? nullptr : component;
}

Component* GameObject::AddComponentWithChecks(ComponentType type, std::string& error) {
    std::vector<ComponentType> toAdd;
    error = ComponentRules::FindObjection(*this, type, toAdd);
    Component* added = nullptr;
    if (error.empty())
        for (ComponentType each : toAdd) {
            if (IsDestroyed()) return nullptr; // a component destroyed the game object while waking
            added = AddOneComponent(*this, each);
        }
    return added;
}

Component* GameObject::AddComponent(ClassID id) {
    std::string error;
    Component* component = AddComponentWithChecks({id}, error);
    if (!error.empty()) ReportErrorAbout(GetInstanceID(), "%s", error.c_str());
    return component;
}

// ---- messages

void GameObject::SendMessage(const MessageCall& call) {
    struct Receiver {
        Component* component;
        MessageHandler handler;
    };
    // All are collected first, since receivers may add and remove components.
    constexpr size_t kFew = 16;
    Receiver few[kFew];
    TempVector<Receiver> many;
    size_t count = 0;
    for (const ComponentEntry& entry : m_Component) {
        MessageHandler handler = MessageDispatchTables::Find(call.message, entry.classID);
        if (!handler) continue;
        if (count < kFew)
            few[count++] = {entry.component, handler};
        else
            many.push_back({entry.component, handler});
    }
    auto deliver = [&](const Receiver& receiver) {
        if (!receiver.component->IsDestroyed()) receiver.handler(receiver.component, call);
    };
    std::for_each(few, few + count, deliver);
    std::for_each(many.begin(), many.end(), deliver);
}

bool GameObject::HasMessageReceiver(const MessageDefinition& message) const {
    return std::any_of(m_Component.begin(), m_Component.end(), [&](const ComponentEntry& entry) {
        return MessageDispatchTables::IsHandledBy(message, *entry.component);
    });
}

void GameObject::UpdateMessagesMask() {
    m_MessagesMask = 0;
    if (HasMessageReceiver(kOnTransformChanged)) m_MessagesMask = kWantsOnTransformChanged;
    for (const ComponentEntry& entry : m_Component) m_MessagesMask |= entry.component->GetWantedMessagesMask();
    for (const ComponentEntry& entry : m_Component) entry.component->SetGameObjectMessagesMask(m_MessagesMask);
}
