#pragma once
#include "Runtime/Math/Vector3.h"

struct Vector4f {
    static constexpr const char* kTypeName = "Vector4f";
    float x = 0, y = 0, z = 0, w = 0;

    constexpr Vector3f GetXYZ() const { return {x, y, z}; }
    constexpr float& operator[](int i) { return i == 0 ? x : i == 1 ? y : i == 2 ? z : w; }
    constexpr float operator[](int i) const { return i == 0 ? x : i == 1 ? y : i == 2 ? z : w; }
    bool operator==(const Vector4f&) const = default;

    static constexpr Vector4f Build(auto f) {
        return {f(&Vector4f::x), f(&Vector4f::y), f(&Vector4f::z), f(&Vector4f::w)};
    }
    template <class Kind> void Transfer(Kind& t) {
        t.AddMetaFlags(kShownOnOneLine);
        t.Transfer(x, "x");
        t.Transfer(y, "y");
        t.Transfer(z, "z");
        t.Transfer(w, "w");
    }
};

constexpr float Dot(const Vector4f& a, const Vector4f& b) { return a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w; }
