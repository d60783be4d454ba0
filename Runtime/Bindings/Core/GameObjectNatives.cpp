#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Bindings/Core/ComponentSearch.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Objects/FindGameObjects.h"
#include "Runtime/Objects/ObjectDestruction.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptBehaviour.h"
#include "Runtime/Scripting/ScriptCalls.h"

namespace Api = UlmarEngine;

namespace {
using Script::Ref;
using Script::String;
using Script::Type;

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
} // namespace

void BindGameObjectNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.GameObject::Internal_CreateGameObject", CreateGameObject);
    binder.Bind("UlmarEngine.GameObject::Internal_AddComponentWithType", AddComponent);
    binder.Bind(
        "UlmarEngine.GameObject::GetComponent", +[](const Api::GameObject* self, const Type* type) {
            return FindComponentOfType(Unwrap<GameObject>(self), type);
        });
    binder.Bind("UlmarEngine.GameObject::GetComponentsForListInternal", FindComponentsOfType);
    binder.Bind(
        "UlmarEngine.GameObject::get_transform",
        +[](const Api::GameObject* self) { return TransformOf(Unwrap<GameObject>(self)); });
    binder.Bind(
        "UlmarEngine.GameObject::get_light",
        +[](const Api::GameObject* self) { return FindExact(Unwrap<GameObject>(self), Light::kClassID); });
    binder.Bind(
        "UlmarEngine.GameObject::get_renderer",
        +[](const Api::GameObject* self) { return FindDerived(Unwrap<GameObject>(self), Renderer::kClassID); });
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
}
