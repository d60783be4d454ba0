#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Objects/Transform.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Object/Transform.h"
#include "ScriptApi/Object/UlmarException.h"

namespace {
using Script::Ref;
using Self = UlmarEngine::Transform;

// Templates over the engine's method, for getters, setters and conversions.
template <auto method> auto Get(const Self* self) { return ToScript((Unwrap<Transform>(self).*method)()); }
template <auto method, class V> void Set(Self* self, const V& value) {
    (Unwrap<Transform>(self).*method)(ToEngine(value));
}
template <auto method> UlmarEngine::Vector3 Convert(const Self* self, const UlmarEngine::Vector3& value) {
    return ToScript((Unwrap<Transform>(self).*method)(ToEngine(value)));
}

Ref<Self> GetChild(const Self* self, int32_t index) {
    auto& transform = Unwrap<Transform>(self);
    if (index < 0 || size_t(index) >= transform.GetChildCount())
        throw UlmarEngine::UlmarException("Transform child out of bounds");
    return Wrap<Self>(transform.GetChild(size_t(index)));
}
void SetParent(Self* self, const Ref<Self>& parent, bool worldPositionStays) {
    Unwrap<Transform>(self).SetParent(Unwrap<Transform>(parent),
                                      worldPositionStays ? SetParentMode::KeepWorldPose : SetParentMode::KeepLocalPose);
}
} // namespace

void BindTransformNatives(Script::NativeBinder& binder) {
    using V3 = UlmarEngine::Vector3;
    using Q = UlmarEngine::Quaternion;
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_position", Get<&Transform::GetPosition>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_position", Set<&Transform::SetPosition, V3>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_localPosition", Get<&Transform::GetLocalPosition>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_localPosition", Set<&Transform::SetLocalPosition, V3>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_rotation", Get<&Transform::GetRotation>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_rotation", Set<&Transform::SetRotation, Q>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_localRotation", Get<&Transform::GetLocalRotation>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_localRotation", Set<&Transform::SetLocalRotation, Q>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_localScale", Get<&Transform::GetLocalScale>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_set_localScale", Set<&Transform::SetLocalScale, V3>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_lossyScale", Get<&Transform::GetLossyScale>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_worldToLocalMatrix", Get<&Transform::GetWorldToLocalMatrix>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_get_localToWorldMatrix", Get<&Transform::GetLocalToWorldMatrix>);
    binder.Bind(
        "UlmarEngine.Transform::get_hasChanged",
        +[](const Self* self) { return Unwrap<Transform>(self).HasChanged(); });
    binder.Bind(
        "UlmarEngine.Transform::set_hasChanged",
        +[](Self* self, const bool& changed) { Unwrap<Transform>(self).SetHasChanged(changed); });

    binder.Bind(
        "UlmarEngine.Transform::get_parentInternal",
        +[](const Self* self) { return Wrap<Self>(Unwrap<Transform>(self).GetParent()); });
    binder.Bind(
        "UlmarEngine.Transform::set_parentInternal",
        +[](Self* self, const Ref<Self>& parent) { SetParent(self, parent, true); });
    binder.Bind("UlmarEngine.Transform::SetParent", SetParent);
    binder.Bind(
        "UlmarEngine.Transform::get_childCount",
        +[](const Self* self) { return int32_t(Unwrap<Transform>(self).GetChildCount()); });
    binder.Bind("UlmarEngine.Transform::GetChild", GetChild);
    binder.Bind(
        "UlmarEngine.Transform::SetAsFirstSibling", +[](Self* self) { Unwrap<Transform>(self).SetAsFirstSibling(); });

    binder.Bind(
        "UlmarEngine.Transform::INTERNAL_CALL_RotateAroundInternal", +[](Self* self, const V3& axis, float radians) {
            Unwrap<Transform>(self).RotateAroundLocalAxis(ToEngine(axis), radians);
        });
    binder.Bind("UlmarEngine.Transform::INTERNAL_CALL_TransformDirection", Convert<&Transform::TransformDirection>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_CALL_InverseTransformDirection",
                Convert<&Transform::InverseTransformDirection>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_CALL_TransformPoint", Convert<&Transform::TransformPoint>);
    binder.Bind("UlmarEngine.Transform::INTERNAL_CALL_InverseTransformPoint",
                Convert<&Transform::InverseTransformPoint>);
}
