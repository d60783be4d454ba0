#include "ScriptApi/Physics/SphereCollider.h"

namespace UlmarEngine {
namespace {
Native<Vector3(const SphereCollider*)> getSphereColliderCenter{"UlmarEngine.SphereCollider::INTERNAL_get_center"};
Native<void(SphereCollider*, const Vector3&)> setSphereColliderCenter{
    "UlmarEngine.SphereCollider::INTERNAL_set_center"};
Native<float(const SphereCollider*)> getSphereColliderRadius{"UlmarEngine.SphereCollider::get_radius"};
Native<void(SphereCollider*, float)> setSphereColliderRadius{"UlmarEngine.SphereCollider::set_radius"};
} // namespace

void SphereCollider::Describe(Description<SphereCollider>& type) {
    type.Class<Collider>("UlmarEngine.SphereCollider");
    type.Property("center", &SphereCollider::center, &SphereCollider::SetCenter);
    type.Property("radius", &SphereCollider::radius, &SphereCollider::SetRadius);
}

Vector3 SphereCollider::center() const { return getSphereColliderCenter(this); }
void SphereCollider::SetCenter(const Vector3& center) { setSphereColliderCenter(this, center); }
float SphereCollider::radius() const { return getSphereColliderRadius(this); }
void SphereCollider::SetRadius(float radius) { setSphereColliderRadius(this, radius); }

} // namespace UlmarEngine
