#include "ScriptApi/Math/Bounds.h"
#include "ScriptCore/Format.h"

namespace UlmarEngine {
namespace {
Native<bool(const Bounds&, const Vector3&)> contains{"UlmarEngine.Bounds::INTERNAL_CALL_Internal_Contains"};
Native<float(const Bounds&, const Vector3&)> sqrDistance{"UlmarEngine.Bounds::INTERNAL_CALL_Internal_SqrDistance"};
Native<bool(const Ray&, const Bounds&, float&)> intersectRay{"UlmarEngine.Bounds::INTERNAL_CALL_Internal_IntersectRay"};
} // namespace

void Bounds::Describe(Description<Bounds>& type) {
    type.Struct("UlmarEngine.Bounds");
    type.Field("m_Center", &Bounds::center);
    type.Field("m_Extents", &Bounds::extents);
}

void Bounds::Encapsulate(const Bounds& bounds) {
    Encapsulate(bounds.min());
    Encapsulate(bounds.max());
}

bool Bounds::Intersects(const Bounds& bounds) const {
    const Vector3 low = min(), high = max(), otherLow = bounds.min(), otherHigh = bounds.max();
    return low.x <= otherHigh.x && high.x >= otherLow.x && low.y <= otherHigh.y && high.y >= otherLow.y &&
           low.z <= otherHigh.z && high.z >= otherLow.z;
}
bool Bounds::Contains(const Vector3& point) const { return contains(*this, point); }
float Bounds::SqrDistance(const Vector3& point) const { return sqrDistance(*this, point); }
bool Bounds::IntersectRay(const Ray& ray) const {
    float distance;
    return IntersectRay(ray, distance);
}
bool Bounds::IntersectRay(const Ray& ray, float& distance) const { return intersectRay(ray, *this, distance); }

String Bounds::ToString(std::string_view format) const {
    return Format("(center: {0}, extents: {1})", center.ToString(format), extents.ToString(format));
}

} // namespace UlmarEngine
