#include "Runtime/Bindings/Physics/BindPhysics.h"
#include "Runtime/Physics/Rigidbody.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include "Runtime/Scripting/ScriptHalf.h"
#include "ScriptApi/Physics/Rigidbody.h"

namespace Api = UlmarEngine;

namespace {
using Self = Api::Rigidbody;
using Api::Quaternion;
using Api::Vector3;

void SetUseGravity(Self* self, bool useGravity) { Unwrap<Rigidbody>(self).SetUseGravity(useGravity); }
void SetIsKinematic(Self* self, bool isKinematic) { Unwrap<Rigidbody>(self).SetIsKinematic(isKinematic); }
void SetPosition(Self* self, const Vector3& position) { Unwrap<Rigidbody>(self).SetPosition(ToEngine(position)); }
Quaternion GetRotation(const Self* self) { return ToScript(Unwrap<Rigidbody>(self).GetRotation()); }
void MoveRotation(Self* self, const Quaternion& rotation) { Unwrap<Rigidbody>(self).MoveRotation(ToEngine(rotation)); }
} // namespace

void BindRigidbodyNatives(Script::NativeBinder& binder) {
    binder.Bind("UlmarEngine.Rigidbody::set_useGravity", SetUseGravity);
    binder.Bind("UlmarEngine.Rigidbody::set_isKinematic", SetIsKinematic);
    binder.Bind("UlmarEngine.Rigidbody::INTERNAL_set_position", SetPosition);
    binder.Bind("UlmarEngine.Rigidbody::INTERNAL_get_rotation", GetRotation);
    binder.Bind("UlmarEngine.Rigidbody::INTERNAL_CALL_MoveRotation", MoveRotation);
}
