#include "Runtime/Animation/Legacy/Animation.h"
#include "Runtime/Audio/AudioSource.h"
#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Bindings/Core/ComponentSearch.h"
#include "Runtime/Camera/Camera.h"
#include "Runtime/Camera/Lighting/Light.h"
#include "Runtime/Camera/Scene/Renderer.h"
#include "Runtime/Objects/Managers/TagManager.h"
#include "Runtime/Physics/Colliders/Collider.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Physics2D/Colliders/Collider2D.h"
#include "Runtime/Physics2D/Rigidbody2D.h"
#include "Runtime/Scripting/Natives.h"
#include "ScriptApi/Object/Behaviour.h"
#include "ScriptApi/Object/UlmarException.h"

namespace Api = UlmarEngine;

namespace {
using Script::AnyRef;
using Script::String;

[[noreturn]] void ThrowNotAttached() { throw Api::UlmarException("The component is not attached to any game object!"); }
inline GameObject& OwnerOf(const Api::Component* self) {
    GameObject* owner = Unwrap<Component>(self).GetGameObject();
    if (!owner) ThrowNotAttached();
    return *owner;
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

template <AnyRef (*find)(const GameObject&, ClassID), ClassID id> AnyRef GetSibling(const Api::Component* self) {
    return find(OwnerOf(self), id);
}
} // namespace

void BindComponentNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Component::InternalGetTransform",
        +[](const Api::Component* self) { return TransformOf(OwnerOf(self)); });
    binder.Bind(
        "UlmarEngine.Component::InternalGetGameObject",
        +[](const Api::Component* self) { return Wrap<Api::GameObject>(Unwrap<Component>(self).GetGameObject()); });
    binder.Bind(
        "UlmarEngine.Component::GetComponent",
        +[](const Api::Component* self, const Script::Type* type) { return FindComponentOfType(OwnerOf(self), type); });
    binder.Bind("UlmarEngine.Component::get_tag", GetTag);
    binder.Bind("UlmarEngine.Component::set_tag", SetTag);
    binder.Bind("UlmarEngine.Component::get_rigidbody", GetSibling<FindDerived, Rigidbody::kClassID>);
    binder.Bind("UlmarEngine.Component::get_rigidbody2D", GetSibling<FindExact, Rigidbody2D::kClassID>);
    binder.Bind("UlmarEngine.Component::get_camera", GetSibling<FindExact, Camera::kClassID>);
    binder.Bind("UlmarEngine.Component::get_light", GetSibling<FindExact, Light::kClassID>);
    binder.Bind("UlmarEngine.Component::get_animation", GetSibling<FindExact, Animation::kClassID>);
    binder.Bind("UlmarEngine.Component::get_renderer", GetSibling<FindDerived, Renderer::kClassID>);
    binder.Bind("UlmarEngine.Component::get_audio", GetSibling<FindDerived, AudioSource::kClassID>);
    binder.Bind("UlmarEngine.Component::get_collider", GetSibling<FindDerived, Collider::kClassID>);
    binder.Bind("UlmarEngine.Component::get_collider2D", GetSibling<FindDerived, Collider2D::kClassID>);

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
