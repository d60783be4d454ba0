#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/GammaCurve.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include <ctime>

namespace {
using V3 = UlmarEngine::Vector3;
using Q = UlmarEngine::Quaternion;
using M = UlmarEngine::Matrix4x4;
using Box = UlmarEngine::Bounds;

// --- random numbers
// Seeded as the process starts: the players of a match often draw their first numbers in the same second.
Rand s_Random{uint32_t(std::time(nullptr))};

uint32_t NextRandom() { return s_Random.Next(); }
float RandomValue() { return Rand::ToFraction(NextRandom()); }
float RandomRange(float min, float max) {
    const float u = RandomValue();
    return u * min + (1 - u) * max;
}
int32_t RandomRangeInt(int32_t min, int32_t max) { // unsigned, since the difference may not fit into an int
    const uint32_t low = uint32_t(min), high = uint32_t(max);
    if (min < max) return int32_t(low + NextRandom() % (high - low));
    return min == max ? min : int32_t(low - NextRandom() % (low - high));
}

// --- rotations
constexpr float kShortestLength = 1e-5f; // of a direction or quaternion that still has a meaning

Q LookRotation(const V3& forward, const V3& upwards) {
    const Vector3f view = ToEngine(forward);
    Quaternionf rotation;
    if (LookRotationToQuaternion(view, ToEngine(upwards), rotation)) return ToScript(rotation);
    const float length = Magnitude(view);
    if (length > kShortestLength) { // parallel to upwards: take the shortest rotation from the z axis
        Matrix3x3f shortest;
        shortest.SetFromToRotation({0, 0, 1}, view / length);
        return ToScript(MatrixToQuaternion(shortest));
    }
    ReportFormatted(__FILE__, __LINE__, kReportLog, 0, "Look rotation viewing vector is zero");
    return Q::identity();
}
Q SlerpClamped(const Q& from, const Q& to, float t) {
    return ToScript(Slerp(ToEngine(from), ToEngine(to), UlmarEngine::Mathf::Clamp01(t)));
}
V3 ToEulerRad(const Q& rotation) {
    const Quaternionf q = ToEngine(rotation);
    const float length = Magnitude(q);
    return ToScript(QuaternionToEuler(length < kShortestLength ? Quaternionf() : q / length));
}

// --- matrices
/// Turns a method that fills an engine matrix into a function that returns a script matrix.
template <auto method, class... A> M Make(A... arguments) {
    Matrix4x4f made;
    (made.*method)(arguments...);
    return ToScript(made);
}
bool Invert(const M& source, M& inverse) {
    Matrix4x4f out;
    const bool hasInverse = Matrix4x4f::Invert(ToEngine(source), out);
    inverse = ToScript(out);
    return hasInverse;
}
M Inverse(const M& source) {
    M inverse;
    Invert(source, inverse);
    return inverse;
}
M Transpose(const M& source) {
    Matrix4x4f matrix = ToEngine(source);
    matrix.Transpose();
    return ToScript(matrix);
}
M TRS(const V3& position, const Q& rotation, const V3& scale) {
    return Make<&Matrix4x4f::SetTRS>(ToEngine(position), ToEngine(rotation), ToEngine(scale));
}
} // namespace

void BindMathNatives(Script::NativeBinder& binder) {
    binder.Bind(
        "UlmarEngine.Mathf::GammaToLinearSpace", +[](float value) { return GammaToLinearSpace(value); });
    binder.Bind("UlmarEngine.Random::get_value", RandomValue);
    binder.Bind("UlmarEngine.Random::Range", RandomRange);
    binder.Bind("UlmarEngine.Random::RandomRangeInt", RandomRangeInt);

    binder.Bind("UlmarEngine.Quaternion::INTERNAL_CALL_LookRotation", LookRotation);
    binder.Bind("UlmarEngine.Quaternion::INTERNAL_CALL_Slerp", SlerpClamped);
    binder.Bind(
        "UlmarEngine.Quaternion::INTERNAL_CALL_Inverse",
        +[](const Q& rotation) { return ToScript(Conjugate(ToEngine(rotation))); });
    binder.Bind("UlmarEngine.Quaternion::INTERNAL_CALL_Internal_ToEulerRad", ToEulerRad);
    binder.Bind(
        "UlmarEngine.Quaternion::INTERNAL_CALL_Internal_FromEulerRad",
        +[](const V3& euler) { return ToScript(EulerToQuaternion(ToEngine(euler))); });

    binder.Bind("UlmarEngine.Matrix4x4::INTERNAL_CALL_Inverse", Inverse);
    binder.Bind("UlmarEngine.Matrix4x4::INTERNAL_CALL_Transpose", Transpose);
    binder.Bind("UlmarEngine.Matrix4x4::INTERNAL_CALL_Invert", Invert);
    binder.Bind(
        "UlmarEngine.Matrix4x4::get_isIdentity", +[](const M& matrix) { return ToEngine(matrix).IsIdentity(1e-5f); });
    binder.Bind("UlmarEngine.Matrix4x4::INTERNAL_CALL_TRS", TRS);
    binder.Bind("UlmarEngine.Matrix4x4::Ortho", Make<&Matrix4x4f::SetOrtho, float, float, float, float, float, float>);
    binder.Bind("UlmarEngine.Matrix4x4::Perspective", Make<&Matrix4x4f::SetPerspective, float, float, float, float>);

    binder.Bind(
        "UlmarEngine.Bounds::INTERNAL_CALL_Internal_Contains",
        +[](const Box& box, const V3& point) { return ToEngine(box).IsInside(ToEngine(point)); });
    binder.Bind(
        "UlmarEngine.Bounds::INTERNAL_CALL_Internal_SqrDistance",
        +[](const Box& box, const V3& point) { return CalculateSqrDistanceToAABB(ToEngine(point), ToEngine(box)); });
    binder.Bind(
        "UlmarEngine.Bounds::INTERNAL_CALL_Internal_IntersectRay",
        +[](const UlmarEngine::Ray& ray, const Box& box, float& distance) {
            return IntersectRayAABB(ToEngine(ray), ToEngine(box), distance);
        });
}
