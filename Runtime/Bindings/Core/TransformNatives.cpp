#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Object/UlmarException.h"

namespace Api = UlmarEngine;

namespace {
using Script::Ref;

// Templates over the engine's method, for getters, setters and conversions.
template <auto method> auto Get(const Api::Transform* self) { return ToScript((Unwrap<Transform>(self).*method)()); }
template <auto method, class V> void Set(Api::Transform* self, const V& value) {
    (Unwrap<Transform>(self).*method)(ToEngine(value));
}
template <auto method> Api::Vector3 Convert(const Api::Transform* self, const Api::Vector3& value) {
    return ToScript((Unwrap<Transform>(self).*method)(ToEngine(value)));
}

Ref<Api::Transform> GetChild(const Api::Transform* self, int32_t index) {
    auto& transform = Unwrap<Transform>(self);
    if (index < 0 || size_t(index) >= transform.GetChildCount())
        throw Api::UlmarException("Transform child out of bounds");
    return Wrap<Api::Transform>(transform.GetChild(size_t(index)));
}
void SetParent(Api::Transform* self, const Ref<Api::Transform>& parent, bool worldPositionStays) {
    Unwrap<Transform>(self).SetParent(Unwrap<Transform>(parent),
                                      worldPositionStays ? SetParentMode::KeepWorldPose : SetParentMode::KeepLocalPose);
}
} // namespace

void BindTransformNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_position", Get<&Transform::GetPosition>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_position", Set<&Transform::SetPosition, Api::Vector3>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_localPosition", Get<&Transform::GetLocalPosition>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_localPosition", Set<&Transform::SetLocalPosition, Api::Vector3>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_rotation", Get<&Transform::GetRotation>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_rotation", Set<&Transform::SetRotation, Api::Quaternion>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_localRotation", Get<&Transform::GetLocalRotation>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_localRotation",
                Set<&Transform::SetLocalRotation, Api::Quaternion>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_localScale", Get<&Transform::GetLocalScale>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_localScale", Set<&Transform::SetLocalScale, Api::Vector3>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_lossyScale", Get<&Transform::GetLossyScale>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_worldToLocalMatrix", Get<&Transform::GetWorldToLocalMatrix>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_localToWorldMatrix", Get<&Transform::GetLocalToWorldMatrix>);
    binder.Bind(
        "UlmarEngine.Transform::get_hasChanged",
        +[](const Api::Transform* self) { return Unwrap<Transform>(self).HasChanged(); });
    binder.Bind(
        "UlmarEngine.Transform::set_hasChanged",
        +[](Api::Transform* self, const bool& changed) { Unwrap<Transform>(self).SetHasChanged(changed); });

    binder.Bind(
        "UlmarEngine.Transform::get_parentInternal",
        +[](const Api::Transform* self) { return Wrap<Api::Transform>(Unwrap<Transform>(self).GetParent()); });
    binder.Bind(
        "UlmarEngine.Transform::set_parentInternal",
        +[](Api::Transform* self, const Ref<Api::Transform>& parent) { SetParent(self, parent, true); });
    binder.Bind("UlmarEngine.Transform::SetParent", SetParent);
    binder.Bind(
        "UlmarEngine.Transform::get_childCount",
        +[](const Api::Transform* self) { return int32_t(Unwrap<Transform>(self).GetChildCount()); });
    binder.Bind("UlmarEngine.Transform::GetChild", GetChild);
    binder.Bind(
        "UlmarEngine.Transform::SetAsFirstSibling",
        +[](Api::Transform* self) { Unwrap<Transform>(self).SetAsFirstSibling(); });

    binder.Bind(
        "UlmarEngine.Transform::INTERNAL_CALL_RotateAroundInternal",
        +[](Api::Transform* self, const Api::Vector3& axis, float radians) {
            Unwrap<Transform>(self).RotateAroundLocalAxis(ToEngine(axis), radians);
        });
    binder.Bind("UlmarEngine.Transform::INTERNAL_CALL_TransformDirection", Convert<&Transform::TransformDirection>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_CALL_InverseTransformDirection",
                Convert<&Transform::InverseTransformDirection>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_CALL_TransformPoint", Convert<&Transform::TransformPoint>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_CALL_InverseTransformPoint",
                Convert<&Transform::InverseTransformPoint>);
}
