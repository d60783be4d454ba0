/*
 * Reads and writes the centre, radius, height and axis of a capsule through engine functions that
 * are bound by name, and registers all four as properties. The values live in the engine, where
 * radius and height affect each other, so the order in which they are set matters.
 */
#include "ScriptApi/Physics/CapsuleCollider.h"

namespace UlmarEngine {
namespace {
Native<Vector3(const CapsuleCollider*)> getCapsuleColliderCenter{"UlmarEngine.CapsuleCollider::INTERNAL_get_center"};
Native<void(CapsuleCollider*, const Vector3&)> setCapsuleColliderCenter{
    "UlmarEngine.CapsuleCollider::INTERNAL_set_center"};
Native<float(const CapsuleCollider*)> getCapsuleColliderRadius{"UlmarEngine.CapsuleCollider::get_radius"};
Native<void(CapsuleCollider*, float)> setCapsuleColliderRadius{"UlmarEngine.CapsuleCollider::set_radius"};
Native<float(const CapsuleCollider*)> getHeight{"UlmarEngine.CapsuleCollider::get_height"};
Native<void(CapsuleCollider*, float)> setHeight{"UlmarEngine.CapsuleCollider::set_height"};
Native<int32_t(const CapsuleCollider*)> getDirection{"UlmarEngine.CapsuleCollider::get_direction"};
Native<void(CapsuleCollider*, int32_t)> setDirection{"UlmarEngine.CapsuleCollider::set_direction"};
} // namespace

void CapsuleCollider::Describe(Description<CapsuleCollider>& type) {
    type.Class<Collider>("UlmarEngine.CapsuleCollider");
    type.Property("center", &CapsuleCollider::center, &CapsuleCollider::SetCenter);
    type.Property("radius", &CapsuleCollider::radius, &CapsuleCollider::SetRadius);
    type.Property("height", &CapsuleCollider::height, &CapsuleCollider::SetHeight);
    type.Property("direction", &CapsuleCollider::direction, &CapsuleCollider::SetDirection);
}

Vector3 CapsuleCollider::center() const { return getCapsuleColliderCenter(this); }
void CapsuleCollider::SetCenter(const Vector3& center) { setCapsuleColliderCenter(this, center); }
float CapsuleCollider::radius() const { return getCapsuleColliderRadius(this); }
// Changes the total height, too. With radius 0.5 and height 2, the cylinder between the ends is 1
// long; a radius of 1 keeps that length, which makes the height 3. A height that was set before is
// therefore lost.
void CapsuleCollider::SetRadius(float radius) { setCapsuleColliderRadius(this, radius); }
float CapsuleCollider::height() const { return getHeight(this); }
void CapsuleCollider::SetHeight(float height) { setHeight(this, height); }
int32_t CapsuleCollider::direction() const { return getDirection(this); }
// The number is passed on as it is, so the caller has to keep it within 0 to 2.
void CapsuleCollider::SetDirection(int32_t axis) { setDirection(this, axis); }

} // namespace UlmarEngine
