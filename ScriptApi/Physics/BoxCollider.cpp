/*
 * Reads and writes the centre and size of a box through engine functions that are bound by name,
 * and registers both as properties. The class keeps no copy, so each read asks the engine.
 */
#include "ScriptApi/Physics/BoxCollider.h"

namespace UlmarEngine {
namespace {
Native<Vector3(const BoxCollider*)> getBoxColliderCenter{"UlmarEngine.BoxCollider::INTERNAL_get_center"};
Native<void(BoxCollider*, const Vector3&)> setBoxColliderCenter{"UlmarEngine.BoxCollider::INTERNAL_set_center"};
Native<Vector3(const BoxCollider*)> getSize{"UlmarEngine.BoxCollider::INTERNAL_get_size"};
Native<void(BoxCollider*, const Vector3&)> setBoxColliderSize{"UlmarEngine.BoxCollider::INTERNAL_set_size"};
} // namespace

void BoxCollider::Describe(Description<BoxCollider>& type) {
    type.Class<Collider>("UlmarEngine.BoxCollider");
    type.Property("center", &BoxCollider::center, &BoxCollider::SetCenter);
    type.Property("size", &BoxCollider::size, &BoxCollider::SetSize);
}

Vector3 BoxCollider::center() const { return getBoxColliderCenter(this); }
void BoxCollider::SetCenter(const Vector3& center) { setBoxColliderCenter(this, center); }
Vector3 BoxCollider::size() const { return getSize(this); }
// Replaces all three axes at once. To change one, read size(), edit the returned copy and pass the
// whole vector back.
void BoxCollider::SetSize(const Vector3& size) { setBoxColliderSize(this, size); }

} // namespace UlmarEngine
