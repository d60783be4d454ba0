/*
 * Sends the trigger flag of a 2D collider to the engine and asks it for the attached body, through
 * functions that are bound by name.
 */
#include "ScriptApi/Physics/Collider2D.h"
#include "ScriptApi/Physics/Rigidbody2D.h"

namespace UlmarEngine {
namespace {
Native<void(Collider2D*, bool)> setCollider2DIsTrigger{"UlmarEngine.Collider2D::set_isTrigger"};
Native<Ref<Rigidbody2D>(const Collider2D*)> getCollider2DAttachedRigidbody{
    "UlmarEngine.Collider2D::get_attachedRigidbody"};
} // namespace

void Collider2D::Describe(Description<Collider2D>& type) {
    type.Class<Behaviour>("UlmarEngine.Collider2D");
    // Can only be set by name, while attachedRigidbody below can only be read.
    type.Property("isTrigger", nullptr, &Collider2D::SetIsTrigger);
    type.Property("attachedRigidbody", &Collider2D::attachedRigidbody);
}
void Collider2D::SetIsTrigger(bool isTrigger) { setCollider2DIsTrigger(this, isTrigger); }
Ref<Rigidbody2D> Collider2D::attachedRigidbody() const { return getCollider2DAttachedRigidbody(this); }

} // namespace UlmarEngine
