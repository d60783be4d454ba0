#include "ScriptApi/Physics/SphereCollider.h"

namespace UlmarEngine {
namespace {
Native<Vector3(const SphereCollider*)> getCenter{"UlmarEngine.SphereCollider::INTERNAL_get_center"};
Native<void(SphereCollider*, const Vector3&)> setCenter{"UlmarEngine.SphereCollider::INTERNAL_set_center"};
Native<float(const SphereCollider*)> getRadius{"UlmarEngine.SphereCollider::get_radius"};
Native<void(SphereCollider*, float)> setRadius{"UlmarEngine.SphereCollider::set_radius"};
} // namespace

void SphereCollider::Describe(Description<SphereCollider>& type) {
    type.Class<Collider>("UlmarEngine.SphereCollider");
    type.Property("center", &SphereCollider::center, &SphereCollider::SetCenter);
    type.Property("radius", &SphereCollider::radius, &SphereCollider::SetRadius);
}

Vector3 SphereCollider::center() const { return getCenter(this); }
void SphereCollider::SetCenter(const Vector3& center) { setCenter(this, center); }
float SphereCollider::radius() const { return getRadius(this); }
void SphereCollider::SetRadius(float radius) { setRadius(this, radius); }

} // namespace UlmarEngine
