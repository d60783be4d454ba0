/*
 * Passes the state that all 3D colliders share to engine functions that are bound by name: whether
 * they are enabled, whether they are triggers, and which rigid body they belong to. Derived
 * colliders build on this description through type.Class<Collider>.
 */
#include "ScriptApi/Physics/Collider.h"
#include "ScriptApi/Physics/Rigidbody.h"

namespace UlmarEngine {
namespace {
Native<bool(const Collider*)> getEnabled{"UlmarEngine.Collider::get_enabled"};
Native<void(Collider*, bool)> setEnabled{"UlmarEngine.Collider::set_enabled"};
Native<Ref<Rigidbody>(const Collider*)> getColliderAttachedRigidbody{"UlmarEngine.Collider::get_attachedRigidbody"};
Native<bool(const Collider*)> getIsTrigger{"UlmarEngine.Collider::get_isTrigger"};
Native<void(Collider*, bool)> setColliderIsTrigger{"UlmarEngine.Collider::set_isTrigger"};
} // namespace

void Collider::Describe(Description<Collider>& type) {
    // The base is Component and not Behaviour, so the enabled property is declared and bound here.
    type.Class<Component>("UlmarEngine.Collider");
    type.Property("enabled", &Collider::enabled, &Collider::SetEnabled);
    // Registered without a setter, as the body follows from the hierarchy.
    type.Property("attachedRigidbody", &Collider::attachedRigidbody);
    type.Property("isTrigger", &Collider::isTrigger, &Collider::SetIsTrigger);
}

bool Collider::enabled() const { return getEnabled(this); }
void Collider::SetEnabled(bool enabled) { setEnabled(this, enabled); }
Ref<Rigidbody> Collider::attachedRigidbody() const { return getColliderAttachedRigidbody(this); }
bool Collider::isTrigger() const { return getIsTrigger(this); }
void Collider::SetIsTrigger(bool isTrigger) { setColliderIsTrigger(this, isTrigger); }

} // namespace UlmarEngine
