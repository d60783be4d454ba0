#include "ScriptApi/Physics/Rigidbody.h"

namespace UlmarEngine {
namespace {
Native<void(Rigidbody*, bool)> setUseGravity{"UlmarEngine.Rigidbody::set_useGravity"};
Native<void(Rigidbody*, bool)> setRigidbodyIsKinematic{"UlmarEngine.Rigidbody::set_isKinematic"};
Native<void(Rigidbody*, const Vector3&)> setPosition{"UlmarEngine.Rigidbody::INTERNAL_set_position"};
Native<Quaternion(const Rigidbody*)> getRotation{"UlmarEngine.Rigidbody::INTERNAL_get_rotation"};
Native<void(Rigidbody*, const Quaternion&)> moveRotation{"UlmarEngine.Rigidbody::INTERNAL_CALL_MoveRotation"};
} // namespace

void Rigidbody::Describe(Description<Rigidbody>& type) {
    type.Class<Component>("UlmarEngine.Rigidbody");
    type.Property("useGravity", nullptr, &Rigidbody::SetUseGravity);
    type.Property("isKinematic", nullptr, &Rigidbody::SetIsKinematic);
    type.Property("position", nullptr, &Rigidbody::SetPosition);
    type.Property("rotation", &Rigidbody::rotation);
    type.Method("MoveRotation", &Rigidbody::MoveRotation);
}

void Rigidbody::SetUseGravity(bool useGravity) { setUseGravity(this, useGravity); }
void Rigidbody::SetIsKinematic(bool isKinematic) { setRigidbodyIsKinematic(this, isKinematic); }
void Rigidbody::SetPosition(const Vector3& position) { setPosition(this, position); }
Quaternion Rigidbody::rotation() const { return getRotation(this); }
void Rigidbody::MoveRotation(const Quaternion& rot) { moveRotation(this, rot); }

} // namespace UlmarEngine
