#pragma once
#include "Runtime/Math/VectorOperators.h"

/// A point, a direction or a scale.
struct Vector3f {
    static constexpr const char* kTypeName = "Vector3f";
    float x = 0, y = 0, z = 0;

    constexpr float& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
    constexpr float operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }
    bool operator==(const Vector3f&) const = default;

    static constexpr Vector3f Build(auto f) { return {f(&Vector3f::x), f(&Vector3f::y), f(&Vector3f::z)}; }
    template <class Kind> void Transfer(Kind& t) {
        t.AddMetaFlags(kShownOnOneLine);
        t.Transfer(x, "x");
        t.Transfer(y, "y");
        t.Transfer(z, "z");
    }
};

constexpr float Dot(const Vector3f& a, const Vector3f& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
constexpr Vector3f Cross(const Vector3f& a, const Vector3f& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
