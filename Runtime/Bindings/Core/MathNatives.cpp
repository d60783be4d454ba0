#include "Runtime/Bindings/Core/BindCore.h"
#include "Runtime/Core/Report.h"
#include "Runtime/Math/GammaCurve.h"
#include "Runtime/Math/Geometry/Intersection.h"
#include "Runtime/Math/Rand.h"
#include "Runtime/Math/Rotations.h"
#include "Runtime/Scripting/MathConversion.h"
#include "Runtime/Scripting/Natives.h"
#include <ctime>

namespace Api = UlmarEngine;

namespace {
// --- random numbers
/// Seeded with the second in which the process starts. A seed taken at the first draw would often be the same for all
/// players of a match, who draw as it begins.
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
constexpr float kLeastLength = 1e-5f; // a shorter direction or quaternion counts as zero

Api::Quaternion LookRotation(const Api::Vector3& forward, const Api::Vector3& upwards) {
    const Vector3f view = ToEngine(forward);
    Quaternionf rotation;
    if (LookRotationToQuaternion(view, ToEngine(upwards), rotation)) return ToScript(rotation);
    const float length = Magnitude(view);
    if (length > kLeastLength) { // the view is parallel to upwards, so any roll will do: take the shortest rotation
        Matrix3x3f shortest;
        shortest.SetFromToRotation({0, 0, 1}, view / length);
        return ToScript(MatrixToQuaternion(shortest));
    }
    ReportFormatted(__FILE__, __LINE__, kReportLog, 0, "Look rotation viewing vector is zero");
    return Api::Quaternion::identity();
}
Api::Quaternion SlerpClamped(const Api::Quaternion& from, const Api::Quaternion& to, float t) {
    return ToScript(Slerp(ToEngine(from), ToEngine(to), Api::Mathf::Clamp01(t)));
}
Api::Vector3 ToEulerRad(const Api::Quaternion& rotation) {
    const Quaternionf q = ToEngine(rotation);
    const float length = Magnitude(q);
    return ToScript(QuaternionToEuler(length < kLeastLength ? Quaternionf() : q / length));
}

// --- matrices
constexpr float kIdentityTolerance = 1e-5f; // for each element

/// Turns a method that fills an engine matrix into a function that returns a script matrix.
template <auto method, class... A> Api::Matrix4x4 Make(A... arguments) {
    Matrix4x4f made;
    (made.*method)(arguments...);
    return ToScript(made);
}
bool Invert(const Api::Matrix4x4& source, Api::Matrix4x4& inverse) {
    Matrix4x4f out;
    const bool hasInverse = Matrix4x4f::Invert(ToEngine(source), out);
    inverse = ToScript(out);
    return hasInverse;
}
Api::Matrix4x4 Inverse(const Api::Matrix4x4& source) {
    Api::Matrix4x4 inverse;
    Invert(source, inverse);
    return inverse;
}
Api::Matrix4x4 Transpose(const Api::Matrix4x4& source) {
    Matrix4x4f matrix = ToEngine(source);
    matrix.Transpose();
    return ToScript(matrix);
}
Api::Matrix4x4 TRS(const Api::Vector3& position, const Api::Quaternion& rotation, const Api::Vector3& scale) {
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
        +[](const Api::Quaternion& rotation) { return ToScript(Conjugate(ToEngine(rotation))); });
    binder.Bind("UlmarEngine.Quaternion::INTERNAL_CALL_Internal_ToEulerRad", ToEulerRad);
    binder.Bind(
        "UlmarEngine.Quaternion::INTERNAL_CALL_Internal_FromEulerRad",
        +[](const Api::Vector3& euler) { return ToScript(EulerToQuaternion(ToEngine(euler))); });

    binder.Bind("UlmarEngine.Matrix4x4::INTERNAL_CALL_Inverse", Inverse);
    binder.Bind("UlmarEngine.Matrix4x4::INTERNAL_CALL_Transpose", Transpose);
    binder.Bind("UlmarEngine.Matrix4x4::INTERNAL_CALL_Invert", Invert);
    binder.Bind(
        "UlmarEngine.Matrix4x4::get_isIdentity",
        +[](const Api::Matrix4x4& matrix) { return ToEngine(matrix).IsIdentity(kIdentityTolerance); });
    binder.Bind("UlmarEngine.Matrix4x4::INTERNAL_CALL_TRS", TRS);
    binder.Bind("UlmarEngine.Matrix4x4::Ortho", Make<&Matrix4x4f::SetOrtho, float, float, float, float, float, float>);
    binder.Bind("UlmarEngine.Matrix4x4::Perspective", Make<&Matrix4x4f::SetPerspective, float, float, float, float>);

    binder.Bind(
        "UlmarEngine.Bounds::INTERNAL_CALL_Internal_Contains",
        +[](const Api::Bounds& box, const Api::Vector3& point) { return ToEngine(box).IsInside(ToEngine(point)); });
    binder.Bind(
        "UlmarEngine.Bounds::INTERNAL_CALL_Internal_SqrDistance",
        +[](const Api::Bounds& box, const Api::Vector3& point) {
            return CalculateSqrDistanceToAABB(ToEngine(point), ToEngine(box));
        });
    binder.Bind(
        "UlmarEngine.Bounds::INTERNAL_CALL_Internal_IntersectRay",
        +[](const Api::Ray& ray, const Api::Bounds& box, float& distance) {
            return IntersectRayAABB(ToEngine(ray), ToEngine(box), distance);
        });
}
