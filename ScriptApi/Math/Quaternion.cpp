/*
 * Registers the four components and forwards conversions, interpolation and inversion to engine
 * functions bound by name. Angles cross that border in radians, so Euler converts on the way in
 * and eulerAngles on the way out.
 */
#include "ScriptApi/Math/Quaternion.h"
#include "ScriptApi/Math/Degrees.h"

namespace UlmarEngine {
namespace {
Native<Vector3(const Quaternion&)> toEulerRad{"UlmarEngine.Quaternion::INTERNAL_CALL_Internal_ToEulerRad"};
Native<Quaternion(const Vector3&)> fromEulerRad{"UlmarEngine.Quaternion::INTERNAL_CALL_Internal_FromEulerRad"};
Native<Quaternion(const Vector3&, const Vector3&)> lookRotation{"UlmarEngine.Quaternion::INTERNAL_CALL_LookRotation"};
Native<Quaternion(const Quaternion&, const Quaternion&, float)> slerp{"UlmarEngine.Quaternion::INTERNAL_CALL_Slerp"};
Native<Quaternion(const Quaternion&)> inverseQuaternion{"UlmarEngine.Quaternion::INTERNAL_CALL_Inverse"};
} // namespace

void Quaternion::Describe(Description<Quaternion>& type) {
    type.Struct("UlmarEngine.Quaternion");
    type.Field("x", &Quaternion::x);
    type.Field("y", &Quaternion::y);
    type.Field("z", &Quaternion::z);
    type.Field("w", &Quaternion::w);
}

Quaternion Quaternion::Euler(const Vector3& euler) { return fromEulerRad(euler * kRadiansPerDegree); }
Vector3 Quaternion::eulerAngles() const { return toEulerRad(*this) * kDegreesPerRadian; }
// The up direction is fixed, so a roll about forward can't be asked for here.
Quaternion Quaternion::LookRotation(const Vector3& forward) { return lookRotation(forward, Vector3::up()); }
// Passes t on as it is; the clamping is left to the engine function.
Quaternion Quaternion::Slerp(const Quaternion& from, const Quaternion& to, float t) { return slerp(from, to, t); }
Quaternion Quaternion::Inverse(const Quaternion& rotation) { return inverseQuaternion(rotation); }

} // namespace UlmarEngine
