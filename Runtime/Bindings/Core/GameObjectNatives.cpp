#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Bindings/Core/IsAssignable.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptCalls.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/Behaviour.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Object/UlmarException.h"

namespace Api = UlmarEngine;

namespace {
using Script::AnyRef;
using Script::Ref;
using Script::String;
using Script::Type;

[[noreturn]] void ThrowNotAttached() { throw Api::UlmarException("The component is not attached to any game object!"); }
inline GameObject& OwnerOf(const Api::Component* self) {
    GameObject* owner = Unwrap<Component>(self).GetGameObject();
    if (!owner) ThrowNotAttached();
    return *owner;
}

/// The transform is always the first component. Scripts ask for it so often that this avoids a call of GetTransform.
inline Ref<Api::Transform> TransformOf(const GameObject& gameObject) {
    const auto components = gameObject.GetComponents();
    return Wrap<Api::Transform>(components.empty() ? nullptr : components[0].component.Get());
}

// ---- finding components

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

Ref<Api::Component> FindComponent(const GameObject& gameObject, const Type* type) {
    if (!type) throw Api::ArgumentException("Type cannot be null.");
    const ComponentMatch matches(*type);
    for (auto& entry : gameObject.GetComponents())
        if (matches(entry)) return Wrap<Api::Component>(entry.component);
    return nullptr;
}
AnyRef FindDerived(const GameObject& gameObject, ClassID id) {
    return Wrap<Api::Component>(gameObject.FindComponentDerivedFrom(id));
}
AnyRef FindExact(const GameObject& gameObject, ClassID id) {
    return Wrap<Api::Component>(gameObject.FindComponentOfExactClass(id));
}

void FindComponents(const Api::GameObject* self, const Type* type, bool recursive, bool includeInactive, bool reverse,
                    void* list, void (*add)(void* list, const AnyRef& component)) {
    if (!type) throw Api::ArgumentException("Type cannot be null.");
    const ComponentMatch matches(*type);
    auto addMatches = [&](GameObject& gameObject) {
        if (!includeInactive && !gameObject.IsActiveInHierarchy()) return;
        for (auto& entry : gameObject.GetComponents())
            if (matches(entry))
                if (auto* half = GetManagedWrapperForObject(entry.component)) add(list, half);
    };
    if (!recursive) return addMatches(Unwrap<GameObject>(self));
    TempVector<GameObject*> open{&Unwrap<GameObject>(self)};
    while (!open.empty()) {
        GameObject* gameObject = open.back();
        open.pop_back();
        addMatches(*gameObject);
        Transform* transform = gameObject->GetTransform();
        if (!reverse)
            for (size_t i = transform->GetChildCount(); i--;) open.push_back(transform->GetChild(i)->GetGameObject());
        else if (transform->GetParent())
            open.push_back(transform->GetParent()->GetGameObject());
    }
}

// ---- game objects

void CreateGameObject(Api::GameObject* self, const String& name) {
    BindScriptHalf(*GameObject::Create(name == nullptr ? "New Game Object" : name.Utf8().c_str()), *self);
}

Ref<Api::Component> AddComponent(Api::GameObject* self, const Type* type) {
    auto& gameObject = Unwrap<GameObject>(self);
    if (!type) return nullptr;
    // The engine has one class for script components and data objects.
    const bool isComponent = Script::TypeOf<Api::Component>().IsAssignableFrom(*type);
    const ClassID id = isComponent ? FindEngineClassIDOfScriptClass(*type) : -1;
    const bool isEngineClass = id >= 0 && id != ScriptBehaviour::kClassID;
    std::string error;
    Component* component = gameObject.AddComponentWithChecks({id, isEngineClass ? nullptr : type}, error);
    if (!error.empty()) ReportErrorAbout(gameObject.GetInstanceID(), "%s", error.c_str());
    return Wrap<Api::Component>(component);
}

String GetTag(const Api::Component* self) {
    std::string_view tag = GetTagManager().NameOfTag(OwnerOf(self).GetTag());
    if (tag.empty()) throw Api::UlmarException("GameObject has undefined tag!");
    return tag;
}
void SetTag(Api::Component* self, const String& name) {
    GameObject& owner = OwnerOf(self);
    const int tag = GetTagManager().TagFromName(name.Utf8());
    if (tag < 0) throw Api::UlmarException("Tag: " + name + " is not defined!");
    owner.SetTag(tag);
}

template <AnyRef (*find)(const GameObject&, ClassID), ClassID id> AnyRef OnOwner(const Api::Component* self) {
    return find(OwnerOf(self), id);
}
template <AnyRef (*find)(const GameObject&, ClassID), ClassID id> AnyRef OnSelf(const Api::GameObject* self) {
    return find(Unwrap<GameObject>(self), id);
}
} // namespace

void BindGameObjectNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.GameObject::Internal_CreateGameObject", CreateGameObject);
    binder.Bind("UlmarEngine.GameObject::Internal_AddComponentWithType", AddComponent);
    binder.Bind(
        "UlmarEngine.GameObject::GetComponent",
        +[](const Api::GameObject* self, const Type* type) { return FindComponent(Unwrap<GameObject>(self), type); });
    binder.Bind("UlmarEngine.GameObject::GetComponentsForListInternal", FindComponents);
    binder.Bind(
        "UlmarEngine.GameObject::get_transform",
        +[](const Api::GameObject* self) { return TransformOf(Unwrap<GameObject>(self)); });
    binder.Bind("UlmarEngine.GameObject::get_light", OnSelf<FindExact, Light::kClassID>);
    binder.Bind("UlmarEngine.GameObject::get_renderer", OnSelf<FindDerived, Renderer::kClassID>);
    binder.Bind(
        "UlmarEngine.GameObject::get_layer",
        +[](const Api::GameObject* self) -> int32_t { return Unwrap<GameObject>(self).GetLayer(); });
    binder.Bind(
        "UlmarEngine.GameObject::set_layer",
        +[](Api::GameObject* self, int32_t layer) { Unwrap<GameObject>(self).SetLayer(layer); });
    binder.Bind(
        "UlmarEngine.GameObject::SetActive",
        +[](Api::GameObject* self, bool active) { Unwrap<GameObject>(self).SetActive(active); });
    binder.Bind(
        "UlmarEngine.GameObject::get_activeSelf",
        +[](const Api::GameObject* self) { return Unwrap<GameObject>(self).IsActiveSelf(); });
    binder.Bind(
        "UlmarEngine.GameObject::get_activeInHierarchy",
        +[](const Api::GameObject* self) { return Unwrap<GameObject>(self).IsActiveInHierarchy(); });
    binder.Bind(
        "UlmarEngine.GameObject::IsDueToBeDestroyed",
        +[](const Api::GameObject* self) { return IsDueToBeDestroyed(Unwrap<GameObject>(self)); });
    binder.Bind(
        "UlmarEngine.GameObject::SendMessage",
        +[](const Api::GameObject* self, const String& name, const Script::Value& value) {
            SendScriptMessage(Unwrap<GameObject>(self), name, value);
        });
    binder.Bind(
        "UlmarEngine.GameObject::BroadcastMessage",
        +[](const Api::GameObject* self, const String& name, const Script::Value& value) {
            BroadcastScriptMessage(Unwrap<GameObject>(self), name, value);
        });
    binder.Bind(
        "UlmarEngine.GameObject::Find", +[](const String& name) {
            Transform* found = GameObjectFindByPath(name.Utf8());
            return Wrap<Api::GameObject>(found ? found->GetGameObject() : nullptr);
        });

    binder.Bind(
        "UlmarEngine.Component::InternalGetTransform",
        +[](const Api::Component* self) { return TransformOf(OwnerOf(self)); });
    binder.Bind(
        "UlmarEngine.Component::InternalGetGameObject",
        +[](const Api::Component* self) { return Wrap<Api::GameObject>(Unwrap<Component>(self).GetGameObject()); });
    binder.Bind(
        "UlmarEngine.Component::GetComponent",
        +[](const Api::Component* self, const Type* type) { return FindComponent(OwnerOf(self), type); });
    binder.Bind("UlmarEngine.Component::get_tag", GetTag);
    binder.Bind("UlmarEngine.Component::set_tag", SetTag);
    binder.Bind("UlmarEngine.Component::get_rigidbody", OnOwner<FindDerived, Rigidbody::kClassID>);
    binder.Bind("UlmarEngine.Component::get_rigidbody2D", OnOwner<FindExact, Rigidbody2D::kClassID>);
    binder.Bind("UlmarEngine.Component::get_camera", OnOwner<FindExact, Camera::kClassID>);
    binder.Bind("UlmarEngine.Component::get_light", OnOwner<FindExact, Light::kClassID>);
    binder.Bind("UlmarEngine.Component::get_animation", OnOwner<FindExact, Animation::kClassID>);
    binder.Bind("UlmarEngine.Component::get_renderer", OnOwner<FindDerived, Renderer::kClassID>);
    binder.Bind("UlmarEngine.Component::get_audio", OnOwner<FindDerived, AudioSource::kClassID>);
    binder.Bind("UlmarEngine.Component::get_collider", OnOwner<FindDerived, Collider::kClassID>);
    binder.Bind("UlmarEngine.Component::get_collider2D", OnOwner<FindDerived, Collider2D::kClassID>);

    binder.Bind(
        "UlmarEngine.Behaviour::get_enabled",
        +[](const Api::Behaviour* self) { return Unwrap<Behaviour>(self).IsEnabled(); });
    binder.Bind(
        "UlmarEngine.Behaviour::set_enabled",
        +[](Api::Behaviour* self, bool enabled) { Unwrap<Behaviour>(self).SetEnabled(enabled); });
    binder.Bind(
        "UlmarEngine.Behaviour::get_isActiveAndEnabled",
        +[](const Api::Behaviour* self) { return Unwrap<Behaviour>(self).IsActiveAndEnabled(); });
}
