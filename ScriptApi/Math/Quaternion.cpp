#include "ScriptApi/Math/Quaternion.h"

namespace UlmarEngine {
namespace {
Native<Vector3(const Quaternion&)> toEulerRad{"UlmarEngine.Quaternion::INTERNAL_CALL_Internal_ToEulerRad"};
Native<Quaternion(const Vector3&)> fromEulerRad{"UlmarEngine.Quaternion::INTERNAL_CALL_Internal_FromEulerRad"};
} // namespace

void Quaternion::Describe(Description<Quaternion>& type) {
    type.Struct("UlmarEngine.Quaternion");
    type.Field("x", &Quaternion::x);
    type.Field("y", &Quaternion::y);
    type.Field("z", &Quaternion::z);
    type.Field("w", &Quaternion::w);
}

Quaternion Quaternion::Euler(const Vector3& degrees) { return fromEulerRad(degrees * 0.0174532924f); }
Vector3 Quaternion::eulerAngles() const { return toEulerRad(*this) * 57.2957802f; }

Vector3 operator*(const Quaternion& q, const Vector3& p) {
    float tx = q.x + q.x, ty = q.y + q.y, tz = q.z + q.z;
    float xx = q.x * tx, yy = q.y * ty, zz = q.z * tz, xy = q.x * ty, xz = q.x * tz, yz = q.y * tz;
    float wx = q.w * tx, wy = q.w * ty, wz = q.w * tz;
    return {((1 - (yy + zz)) * p.x + (xy - wz) * p.y) + (xz + wy) * p.z,
            ((xy + wz) * p.x + (1 - (xx + zz)) * p.y) + (yz - wx) * p.z,
            ((xz - wy) * p.x + (yz + wx) * p.y) + (1 - (xx + yy)) * p.z};
}

} // namespace UlmarEngine
