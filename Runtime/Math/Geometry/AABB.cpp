#include "Runtime/Math/Geometry/AABB.h"

bool AABB::IsInside(const Vector3f& point) const {
    Vector3f min = GetMin(), max = GetMax();
    return !(point.x < min.x || point.x > max.x || point.y < min.y || point.y > max.y || point.z < min.z ||
             point.z > max.z); // NaN counts as inside
}

void AABB::Encapsulate(const Vector3f& point) {
    MinMaxAABB box(*this);
    box.Encapsulate(point);
    *this = AABB(box);
}

std::array<Vector3f, 8> AABB::GetVertices() const {
    std::array<Vector3f, 8> out;
    Vector3f min = GetMin(), max = GetMax();
    for (int i = 0; i < 8; ++i) out[i] = {(i & 1 ? max : min).x, (i & 2 ? max : min).y, (i & 4 ? max : min).z};
    return out;
}

MinMaxAABB MinMaxAABB::Combine(const MinMaxAABB& a, const MinMaxAABB& b) {
    MinMaxAABB out = a.IsEmpty() ? MinMaxAABB() : a;
    if (!b.IsEmpty()) { // a box with a negative extent has its corners swapped, so each may extend either end
        out.Encapsulate(b.min);
        out.Encapsulate(b.max);
    }
    return out;
}

std::array<Vector3f, 8> MinMaxAABB::GetVertices() const {
    std::array<Vector3f, 8> out;
    for (int i = 0; i < 8; ++i) // around the face at min.z, then around the one at max.z
        out[i] = {((i + 1) & 2 ? max : min).x, (i & 2 ? max : min).y, (i & 4 ? max : min).z};
    return out;
}
