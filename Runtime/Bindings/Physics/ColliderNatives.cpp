#include "Runtime/Bindings/Physics/BindPhysics.h"
#include "Runtime/Meshes/Mesh.h"
#include "Runtime/Physics/Colliders/BoxCollider.h"
#include "Runtime/Physics/Colliders/CapsuleCollider.h"
#include "Runtime/Physics/Colliders/MeshCollider.h"
#include "Runtime/Physics/Colliders/SphereCollider.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/BoxCollider.h"
#include "ScriptApi/Physics/CapsuleCollider.h"
#include "ScriptApi/Physics/MeshCollider.h"
#include "ScriptApi/Physics/Rigidbody.h"
#include "ScriptApi/Physics/SphereCollider.h"

namespace Api = UlmarEngine;

namespace {
/// Natives for the properties of one class, as templates over the engine's getter or setter.
template <class Self, class Engine> struct Properties {
    template <auto method> static auto Get(const Self* self) { return (Unwrap<Engine>(self).*method)(); }
    template <auto method, class Value> static void Set(Self* self, Value value) {
        (Unwrap<Engine>(self).*method)(value);
    }
    template <auto method> static Api::Vector3 GetVector(const Self* self) { return ToScript(Get<method>(self)); }
    template <auto method> static void SetVector(Self* self, const Api::Vector3& value) {
        Set<method>(self, ToEngine(value));
    }
};
using Any = Properties<Api::Collider, Collider>;
using Box = Properties<Api::BoxCollider, BoxCollider>;
using Ball = Properties<Api::SphereCollider, SphereCollider>;
using Capsule = Properties<Api::CapsuleCollider, CapsuleCollider>;
using OfMesh = Properties<Api::MeshCollider, MeshCollider>;

Script::Ref<Api::Rigidbody> GetAttachedRigidbody(const Api::Collider* self) {
    return Wrap<Api::Rigidbody>(Unwrap<Collider>(self).GetRigidbody());
}
Script::Ref<Api::Mesh> GetSharedMesh(const Api::MeshCollider* self) {
    return Wrap<Api::Mesh>(Unwrap<MeshCollider>(self).GetSharedMesh());
}
void SetSharedMesh(Api::MeshCollider* self, const Script::Ref<Api::Mesh>& mesh) {
    Unwrap<MeshCollider>(self).SetSharedMesh(Unwrap<Mesh>(mesh));
}
} // namespace

void BindColliderNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Collider::get_enabled", Any::Get<&Collider::IsEnabled>);
    binder.Bind("UlmarEngine.Collider::set_enabled", Any::Set<&Collider::SetEnabled, bool>);
    binder.Bind("UlmarEngine.Collider::get_attachedRigidbody", GetAttachedRigidbody);
    binder.Bind("UlmarEngine.Collider::get_isTrigger", Any::Get<&Collider::IsTrigger>);
    binder.Bind("UlmarEngine.Collider::set_isTrigger", Any::Set<&Collider::SetIsTrigger, bool>);

    binder.Bind("UlmarEngine.BoxCollider::INTERNAL_get_center", Box::GetVector<&BoxCollider::GetCenter>);
    binder.Bind("UlmarEngine.BoxCollider::INTERNAL_set_center", Box::SetVector<&BoxCollider::SetCenter>);
    binder.Bind("UlmarEngine.BoxCollider::INTERNAL_get_size", Box::GetVector<&BoxCollider::GetSize>);
    binder.Bind("UlmarEngine.BoxCollider::INTERNAL_set_size", Box::SetVector<&BoxCollider::SetSize>);

    binder.Bind("UlmarEngine.SphereCollider::INTERNAL_get_center", Ball::GetVector<&SphereCollider::GetCenter>);
    binder.Bind("UlmarEngine.SphereCollider::INTERNAL_set_center", Ball::SetVector<&SphereCollider::SetCenter>);
    binder.Bind("UlmarEngine.SphereCollider::get_radius", Ball::Get<&SphereCollider::GetRadius>);
    binder.Bind("UlmarEngine.SphereCollider::set_radius", Ball::Set<&SphereCollider::SetRadius, float>);

    binder.Bind("UlmarEngine.CapsuleCollider::INTERNAL_get_center", Capsule::GetVector<&CapsuleCollider::GetCenter>);
    binder.Bind("UlmarEngine.CapsuleCollider::INTERNAL_set_center", Capsule::SetVector<&CapsuleCollider::SetCenter>);
    binder.Bind("UlmarEngine.CapsuleCollider::get_radius", Capsule::Get<&CapsuleCollider::GetRadius>);
    binder.Bind("UlmarEngine.CapsuleCollider::set_radius", Capsule::Set<&CapsuleCollider::SetRadius, float>);
    binder.Bind("UlmarEngine.CapsuleCollider::get_height", Capsule::Get<&CapsuleCollider::GetHeight>);
    binder.Bind("UlmarEngine.CapsuleCollider::set_height", Capsule::Set<&CapsuleCollider::SetHeight, float>);
    binder.Bind("UlmarEngine.CapsuleCollider::get_direction", Capsule::Get<&CapsuleCollider::GetDirection>);
    binder.Bind("UlmarEngine.CapsuleCollider::set_direction", Capsule::Set<&CapsuleCollider::SetDirection, int32_t>);

    binder.Bind("UlmarEngine.MeshCollider::get_sharedMesh", GetSharedMesh);
    binder.Bind("UlmarEngine.MeshCollider::set_sharedMesh", SetSharedMesh);
    binder.Bind("UlmarEngine.MeshCollider::get_convex", OfMesh::Get<&MeshCollider::IsConvex>);
    binder.Bind("UlmarEngine.MeshCollider::set_convex", OfMesh::Set<&MeshCollider::SetConvex, bool>);
}
